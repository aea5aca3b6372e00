import { PRINTED_GST_RATES } from '@zarvo/values/gst-rates';
import { toPaise } from '@zarvo/values/rounding';
import type { PlacedWord } from '../page/level';
import type { TextLine } from '../page/text-lines';
import { joinFigures, MONEY, readFigure } from './figures';

/** What one GST rate comes to on the whole bill; in paise. */
export interface TaxGroup {
  rate: number;
  taxable: number;
  tax: number;
  /** IGST, not two halves. */
  isWhole: boolean;
}

const SLACK = 4;
/** Any rate makes next to nothing of less. */
const LEAST_TAXED = 1000;

/** Of the amounts of one row; null where a GST rate doesn't make two of them of a third. */
export function taxGroup(amounts: number[]): TaxGroup | null {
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

/** What stands there as money, in paise. */
export function amountsIn(words: PlacedWord[]): number[] {
  const money = joinFigures(words).filter(({ text }) => MONEY.test(text));
  return money.map(word => toPaise(readFigure(word)?.value ?? 0));
}

/**
 * A row of the table of taxes, whatever stands over it: an HSN code or a rate, the taxable value, and then what GST makes
 * of it. In a line of the bill the goods' own rate comes before their value.
 */
export function isTaxRow({ words }: TextLine): boolean {
  if (!/^\W*(\d{4,8}|\d{1,2}(\.\d+)? ?%?)\W*$/.test(words[0]?.text ?? '')) return false;
  const sum = words.findIndex(isLabel);
  const amounts = amountsIn(sum < 0 ? words : words.slice(0, sum));
  return amounts.length > 0 && taxGroup(amounts)?.taxable === amounts[0];
}

/** The bill's own sums may stand right of the table: "9 737.75 CGST 19,604.85". */
export function besideTaxRow(line: TextLine): TextLine {
  const sum = line.words.findIndex(isLabel);
  return { ...line, words: sum < 0 ? [] : line.words.slice(sum) };
}

function isLabel({ text }: PlacedWord): boolean {
  return /[a-z]{2}/i.test(text);
}

/** "CGST 69,425.54 9% 6,248.29" names a tax: its rate and the value before this make it. */
export function withoutTaxedValue(words: PlacedWord[]): PlacedWord[] {
  const taxed = words.findIndex((word, place) => {
    const [value = 0, tax = 0] = amountsIn([word, ...words.slice(place + 2, place + 3)]);
    const [, rate = 0] = /^(\d{1,2}(?:\.\d+)?)%$/.exec(words[place + 1]?.text ?? '') ?? [];
    return tax > 0 && Math.abs((value * Number(rate)) / 100 - tax) <= SLACK;
  });
  return taxed < 0 ? words : words.toSpliced(taxed, 1);
}
