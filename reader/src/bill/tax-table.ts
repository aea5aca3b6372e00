import { PRINTED_GST_RATES } from '@zarvo/values/gst-rates';
import { toPaise } from '@zarvo/values/rounding';
import { asLetters, lineText, type TextLine } from '../page/text-lines';
import { joinFigures, MONEY, readFigure } from './figures';
import { findHeadings, isTaxTable } from './headings';
import type { PrintedSum } from './sums';

/** What one GST rate comes to on the whole bill; in paise. */
export interface TaxGroup {
  rate: number;
  taxable: number;
  tax: number;
  /** IGST, not two halves. */
  isWhole: boolean;
}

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

const SLACK = 4;
/** Any rate makes next to nothing of less. */
const LEAST_TAXED = 1000;

/** The table of taxes, whatever its headings say: a row has an amount, and beside it what a GST rate makes of it. */
export function taxGroups(below: TextLine[]): TaxGroup[] {
  return below
    .filter(({ words }) => !/total/i.test(words[0]?.text ?? ''))
    .flatMap(({ words }) => {
      const money = joinFigures(words).filter(({ text }) => MONEY.test(text));
      return taxGroup(money.map(word => toPaise(readFigure(word)?.value ?? 0))) ?? [];
    });
}

function taxGroup(amounts: number[]): TaxGroup | null {
  if (amounts.length < 3) return null;
  // The bill's own sums may stand right of the table.
  for (const taxable of amounts.toSorted((a, b) => b - a)) {
    const others = amounts.filter(amount => amount !== taxable);
    const near = (wanted: number) => others.filter(amount => Math.abs(amount - wanted) <= SLACK);
    if (taxable && others.filter(amount => amount === 0).length >= 2)
      return { rate: 0, taxable, tax: 0, isWhole: false };
    for (const rate of taxable > LEAST_TAXED ? PRINTED_GST_RATES.slice(1) : []) {
      const [halves, whole] = [near((taxable * rate) / 200), near((taxable * rate) / 100)];
      if (halves.length >= 2) return { rate, taxable, tax: 2 * (halves[0] ?? 0), isWhole: false };
      if (whole.length >= 2) return { rate, taxable, tax: whole[0] ?? 0, isWhole: true };
    }
  }
  return null;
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
