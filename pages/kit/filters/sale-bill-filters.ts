import type { SelectOption } from '../fields/select';

// Sale reports are narrowed to cash or credit bills and to registered or unregistered customers. An empty
// value stands for all.

export interface SaleBillFilters {
  readonly pay: string;
  readonly gst: string;
}

export const saleBillFilterDefaults: SaleBillFilters = { pay: '', gst: '' };

export const PAYMENT_OPTIONS: readonly SelectOption[] = [
  { value: '', label: '* All' },
  { value: 'cash', label: 'Cash' },
  { value: 'credit', label: 'Credit' },
];

export const REGISTRATION_OPTIONS: readonly SelectOption[] = [
  { value: '', label: '* All' },
  { value: 'registered', label: 'Registered' },
  { value: 'unregistered', label: 'Unregistered' },
];

export function parseSaleBillFilters(search: Readonly<Record<string, unknown>>): SaleBillFilters {
  return { pay: known(PAYMENT_OPTIONS, search.pay), gst: known(REGISTRATION_OPTIONS, search.gst) };
}

/** What the engine is asked for by these choices. */
export function saleBillFilterParams({ pay, gst }: SaleBillFilters): Record<string, string> {
  return { ...(pay && { payment_mode: pay }), ...(gst && { registration: gst }) };
}

/** What print and export say about the choice. */
export function saleBillFilterNotes({ pay, gst }: SaleBillFilters): string[] {
  const notes = [];
  if (pay) notes.push(`${labelOf(PAYMENT_OPTIONS, pay)} bills`);
  if (gst) notes.push(`${labelOf(REGISTRATION_OPTIONS, gst)} customers`);
  return notes;
}

function known(options: readonly SelectOption[], value: unknown): string {
  return options.find(option => option.value === value)?.value ?? '';
}

function labelOf(options: readonly SelectOption[], value: string): string {
  return options.find(option => option.value === value)?.label ?? value;
}
