import type { PrintFontRecord } from '@zarvo/native-contract/books/print-settings/print-settings';
import type { OverruledValue } from '~/kit/form/overruled';
import type { OverruledField } from '~/runtime/books/own-changes';

export const PRINT_FONT_KINDS = [
  { id: 'bills', label: 'Bills & notes' },
  { id: 'vouchers', label: 'Vouchers' },
  { id: 'reports', label: 'Reports' },
] as const;
export type PrintFontKind = (typeof PRINT_FONT_KINDS)[number]['id'];
type FontChoice = Record<PrintFontKind, string>;

export function fontChoice({ bills, vouchers, reports }: FontChoice): FontChoice {
  return { bills, vouchers, reports };
}

/** The fonts that somebody else had chosen, in the words of the screen. */
export function overruledFonts(
  fields: readonly OverruledField[],
  fonts: readonly PrintFontRecord[],
): OverruledValue[] {
  return fields.flatMap(({ field, theirs }) => {
    const kind = PRINT_FONT_KINDS.find(({ id }) => id === field);
    const font = fonts.find(({ id }) => id === theirs);
    return kind ? [{ label: kind.label, text: font?.label ?? null }] : [];
  });
}

export const PRINT_PREVIEW_SAMPLES = [
  { id: 'bill', label: 'Bill, full page', kind: 'bills' },
  { id: 'bill-half', label: 'Bill, half page', kind: 'bills' },
  { id: 'note', label: 'Return or GST note', kind: 'bills' },
  { id: 'receipt', label: 'Receipt or payment', kind: 'vouchers' },
  { id: 'journal', label: 'Journal voucher', kind: 'vouchers' },
  { id: 'stock', label: 'Stock statement', kind: 'reports' },
] as const;
export type PreviewSample = (typeof PRINT_PREVIEW_SAMPLES)[number];

/** The width of a character, in em, with which every column of a print fits at full size. */
const FULL_SIZE_ADVANCE = 0.5;

export function printFontLabel({ label, description, advance }: PrintFontRecord): string {
  const size = Math.round((100 * FULL_SIZE_ADVANCE) / advance);
  return `${label}: ${description}${advance > FULL_SIZE_ADVANCE ? ` Prints at ${size}% size.` : ''}`;
}

/** The sample to show once a font of this kind was chosen: the user wants to see that font. */
export function sampleForKind(shown: PreviewSample, kind: PrintFontKind): PreviewSample {
  if (shown.kind === kind) return shown;
  return PRINT_PREVIEW_SAMPLES.find(sample => sample.kind === kind) ?? shown;
}
