import { TRADE_GST_RATES } from '@zarvo/values/gst-rates';
import type { TaxedAmount, TaxOn } from './gst-rates';
import type { TaxGroup } from './tax-rows';

interface LineToTax extends TaxedAmount {
  hsn: string;
}

interface TaxSums {
  /** The table of taxes. */
  groups: TaxGroup[];
  taxPaise: number;
  taxOn: TaxOn;
  includesTax: boolean;
}

const MOST_TRIES = 20_000;

/**
 * Rates for the lines that don't tell theirs: goods of one HSN code have one rate, and together they make the amounts
 * of the table of taxes, or the bill's tax. Where several ways would, none is taken.
 */
export function ratesBySums(lines: LineToTax[], sums: TaxSums): (number | null)[] {
  const read = lines.map(({ rate }) => rate);
  if (!sums.taxPaise || !read.includes(null)) return read;
  const slack = lines.length + 2;
  const tax = sums.groups.reduce((sum, group) => sum + group.tax, 0);
  // A row that wasn't read leaves the others without worth.
  const isWhole = Math.abs(tax - sums.taxPaise) <= slack;
  const groups = isWhole ? withUntaxed(lines, sums, slack) : [];
  const known = [...new Set(groups.map(({ rate }) => rate))];
  const [found, other] = known.length === 1 ? [] : waysToShare(lines, groups, sums, slack);
  if (found) return other ? read : found;
  // What is taken off the whole bill looks like goods without tax, too.
  const [only, second] = known.filter(rate => rate > 0 || known.length === 1);
  return only === undefined || second !== undefined ? read : read.map(rate => rate ?? only);
}

/** Many tables of taxes leave out the goods that bear none. */
function withUntaxed(lines: LineToTax[], { groups, includesTax }: TaxSums, slack: number): TaxGroup[] {
  const taxed = groups.reduce((sum, group) => sum + group.taxable + (includesTax ? group.tax : 0), 0);
  const rest = lines.reduce((sum, { amount }) => sum + amount, 0) - taxed;
  const isTold = groups.length === 0 || groups.some(({ rate }) => rate === 0);
  return isTold || rest <= slack ? groups : [...groups, { rate: 0, taxable: rest, tax: 0, isWhole: false }];
}

/** Rates with which the lines make the sums; two of several ways are enough to know that none is sure. */
function waysToShare(
  lines: LineToTax[],
  groups: TaxGroup[],
  { taxPaise, taxOn, includesTax }: TaxSums,
  slack: number,
): (number | null)[][] {
  const read = lines.map(({ rate }) => rate);
  const known = [...new Set(groups.map(({ rate }) => rate))];
  const rates = known.length ? known : TRADE_GST_RATES;
  const open = [...read.keys()].filter(index => read[index] === null);
  const isFewEnough = (parts: number) => rates.length ** parts <= MOST_TRIES;
  const goods = known.length && isFewEnough(open.length) ? open.map(index => [index]) : byCode(lines, open);
  if (!isFewEnough(goods.length)) return [];

  const fits = (tried: (number | null)[]) =>
    known.length
      ? known.every(
          rate => Math.abs(amountAt(rate, lines, tried) - valueAt(rate, groups, includesTax)) <= slack,
        )
      : Math.abs(taxOf(lines, tried, taxOn) - taxPaise) <= slack;
  const found: (number | null)[][] = [];
  for (let number = 0; number < rates.length ** goods.length && found.length < 2; number++) {
    const tried = withRates(read, goods, rates, number);
    if (fits(tried)) found.push(tried);
  }
  return found;
}

/** Lines without a code stand alone. */
function byCode(lines: LineToTax[], open: number[]): number[][] {
  const goods = new Map<string, number[]>();
  for (const index of open) {
    const code = lines[index]?.hsn || `line ${index}`;
    goods.set(code, [...(goods.get(code) ?? []), index]);
  }
  return [...goods.values()];
}

/** Each number stands for another choice: its digits, with as many signs as there are rates, are the rates' places. */
function withRates(
  read: (number | null)[],
  goods: number[][],
  rates: number[],
  number: number,
): (number | null)[] {
  const tried = [...read];
  let rest = number;
  for (const indexes of goods) {
    for (const index of indexes) tried[index] = rates[rest % rates.length] ?? 0;
    rest = Math.floor(rest / rates.length);
  }
  return tried;
}

function amountAt(rate: number, lines: LineToTax[], tried: (number | null)[]): number {
  return lines.reduce((sum, { amount }, index) => sum + (tried[index] === rate ? amount : 0), 0);
}

function valueAt(rate: number, groups: TaxGroup[], includesTax: boolean): number {
  return groups
    .filter(group => group.rate === rate)
    .reduce((sum, { taxable, tax }) => sum + taxable + (includesTax ? tax : 0), 0);
}

function taxOf(lines: LineToTax[], tried: (number | null)[], taxOn: TaxOn): number {
  return lines.reduce((sum, { amount }, index) => sum + taxOn(amount, tried[index] ?? 0), 0);
}
