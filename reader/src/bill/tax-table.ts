import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { findHeadings, isTaxTable } from './headings';
import type { PrintedSum } from './sums';
import { amountsIn, type TaxGroup, taxGroup } from './tax-rows';

const TAX_INSIDE = /\bincl\w*\W*(of\W*)?(all\W*)?(gst|tax)/i;
const RATE = /^(\d{1,2}(\.\d+)?)%$/;
/** A row for each rate, and headings that run over two lines. */
const MOST_ROWS = 6;

/** Whether the paper tells of some GST, however little of it could be read; a bill of supply tells of none. */
export function tellsOfTax(below: TextLine[]): boolean {
  const tables = findHeadings(below).filter(({ first, last }) => isTaxTable(below.slice(first, last + 1)));
  const rows = tables.flatMap(({ last }) => below.slice(last + 1, last + 1 + MOST_ROWS));
  return (
    taxGroups(below).some(({ tax }) => tax > 0) ||
    below.some(line => TAX_INSIDE.test(asLetters(lineText(line)))) ||
    rows.some(({ words }) => words.some(({ text }) => Number(RATE.exec(text)?.[1] ?? 0) > 0))
  );
}

/** The table of taxes, whatever its headings say: a row has an amount, and beside it what a GST rate makes of it. */
export function taxGroups(below: TextLine[]): TaxGroup[] {
  return below
    .filter(({ words }) => !/total/i.test(words[0]?.text ?? ''))
    .flatMap(({ words }) => taxGroup(amountsIn(words)) ?? []);
}

const MOST_ROUNDING = 200;

/** Where GST is inside the rates, the table alone may tell it. */
export function taxesOfTable(groups: TaxGroup[], linesPaise: number): PrintedSum[] {
  const tax = groups.reduce((sum, group) => sum + group.tax, 0);
  const all = groups.reduce((sum, group) => sum + group.taxable, tax);
  // Without a row that wasn't read a part of the tax would be missing.
  if (!tax || Math.abs(all - linesPaise) > MOST_ROUNDING) return [];
  const sum = (kind: PrintedSum['kind'], amount: number) => ({ kind, label: '', amount, others: [] });
  return groups.some(({ isWhole }) => isWhole)
    ? [sum('igst', tax)]
    : [sum('cgst', tax / 2), sum('sgst', tax / 2)];
}
