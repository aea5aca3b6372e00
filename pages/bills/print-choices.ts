import { queryOptions } from '@tanstack/react-query';
import type { BillLayout } from '@zarvo/native-contract/books/print-views/print-views';
import type { PrinterInfo } from '@zarvo/native-contract/bridge';
import { isRecord } from '@zarvo/values/record';
import { readEntry, type StoredForm, useStoredState } from '~/kit/grid/stored-state';
import { hostBridge } from '~/runtime/host/bridges';

// How this computer prints. All its tabs share this, and the books never hear of it.

const PRINTERS_STALE_MS = 60_000;

/** Without `ask`, every print goes to the named printer at once; the empty name is the default printer. */
export interface PrinterChoice {
  ask: boolean;
  name: string;
}

/** The papers for a bill that takes half a page. */
export const HALF_PAGE_PAPERS = [
  { value: 'a4', label: '2 per A4' },
  { value: 'a5', label: 'A5 sheet' },
] as const;
export type HalfPagePaper = (typeof HALF_PAGE_PAPERS)[number]['value'];

export const BILL_LAYOUTS = [
  { value: '', label: 'Usual layout' },
  { value: 'full', label: 'Full page' },
  { value: 'half', label: 'Half page' },
] as const;
export const BILL_COPIES = [1, 2, 3] as const;

export interface BillPrintChoice {
  layout: (typeof BILL_LAYOUTS)[number]['value'];
  copies: (typeof BILL_COPIES)[number];
}

const PRINTER = 'zarvo-printer';
const HALF_PAGE_PAPER = 'zarvo-half-page-paper';
const BILL_PRINT = 'zarvo-bill-print';

const printerForm: StoredForm<PrinterChoice> = {
  parse: text => {
    const { ask, name } = readFields(text);
    return { ask: ask === true, name: typeof name === 'string' ? name : '' };
  },
  format: choice => JSON.stringify(choice),
};

const halfPagePaperForm: StoredForm<HalfPagePaper> = {
  parse: text => (text === 'a5' ? 'a5' : 'a4'),
  format: paper => paper,
};

const billPrintForm: StoredForm<BillPrintChoice> = {
  parse: text => {
    const { layout, copies } = readFields(text);
    return {
      layout: BILL_LAYOUTS.find(({ value }) => value === layout)?.value ?? '',
      copies: BILL_COPIES.find(count => count === copies) ?? 2,
    };
  },
  format: choice => JSON.stringify(choice),
};

function readFields(text: string | null): Record<string, unknown> {
  const stored: unknown = JSON.parse(text ?? '{}');
  return isRecord(stored) ? stored : {};
}

export const loadPrinterChoice = () => readEntry(PRINTER, printerForm);
export const halfPagePaper = () => readEntry(HALF_PAGE_PAPER, halfPagePaperForm);
export const loadBillPrintChoice = () => readEntry(BILL_PRINT, billPrintForm);

// For the screens that change these choices: they are read when the screen opens, and kept with every change.
export const usePrinterChoice = () => useStoredState(PRINTER, printerForm);
export const useHalfPagePaper = () => useStoredState(HALF_PAGE_PAPER, halfPagePaperForm);
export const useBillPrintChoice = () => useStoredState(BILL_PRINT, billPrintForm);

/** Whether the page lists the printers. Phones and browsers ask for the printer themselves. */
export function hasPrinterList(): boolean {
  return hostBridge()?.printers !== undefined;
}

export const nativePrintersQuery = queryOptions({
  queryKey: ['native-printers'],
  queryFn: async () => (await hostBridge()?.printers?.()) ?? null,
  staleTime: PRINTERS_STALE_MS,
});

/** This computer's printers for a choice of one; the empty value is its default printer. */
export function printerOptions(printers: readonly PrinterInfo[], chosen: string) {
  const isMissing = chosen !== '' && !printers.some(({ name }) => name === chosen);
  return [
    { value: '', label: "This computer's default printer" },
    ...printers.map(({ name, label }) => ({ value: name, label })),
    ...(isMissing ? [{ value: chosen, label: `${chosen} (not on this computer)` }] : []),
  ];
}

/** The name of the printer that prints without a dialog; nothing where one is asked for. */
export function keptPrinter(): string | undefined {
  const { ask, name } = loadPrinterChoice();
  return hasPrinterList() && !ask ? name : undefined;
}

export function billPrintParams(
  { layout, copies }: BillPrintChoice = loadBillPrintChoice(),
  paper: HalfPagePaper = halfPagePaper(),
): Partial<BillLayout> {
  return {
    ...(layout && { page_size: layout }),
    ...(layout !== 'full' && paper === 'a5' && { paper }),
    number_of_copies: copies,
  };
}

export function halfPaperParams(): { paper?: 'a5' } {
  return halfPagePaper() === 'a5' ? { paper: 'a5' } : {};
}
