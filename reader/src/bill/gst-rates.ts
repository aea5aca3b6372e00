import { PRINTED_GST_RATES } from '@zarvo/values/gst-rates';
import { toPaise } from '@zarvo/values/rounding';
import type { TextLine } from '../page/text-lines';
import type { Column } from './column';
import { readFigure } from './figures';
import type { TableRow } from './table-rows';

/** By what CGST or SGST alone is charged at. */
const HALVES = new Map(PRINTED_GST_RATES.slice(1).map(rate => [rate / 2, rate]));

export interface ReadRate {
  /** Null where nothing tells. */
  rate: number | null;
  /** From 0 to 1. */
  certainty: number;
}

export interface TaxedAmount extends ReadRate {
  /** In paise. */
  amount: number;
}

function wholeRate(rate: number): number | null {
  return PRINTED_GST_RATES.includes(rate) ? rate : (HALVES.get(rate) ?? null);
}

/** The line's GST rate by the columns that aren't part of its own arithmetic: a rate, or amounts of tax. */
export function rateInRow(row: TableRow, columns: Column[], amountPaise: number): ReadRate {
  const rates: ReadRate[] = [];
  const taxes: number[] = [];
  for (const column of columns) {
    if (column.kind !== 'gst rate' && column.kind !== 'tax') continue;
    const figure = row.figures.get(column);
    if (!figure) continue;
    const isRate = column.kind === 'gst rate' || figure.unit === '%' || figure.decimals < 2;
    if (isRate) rates.push({ rate: wholeRate(figure.value), certainty: figure.word.certainty });
    // What comes with other goods bears no tax, whatever its rate.
    else if (amountPaise > 0) taxes.push(toPaise(figure.value));
  }
  const printed = rates.find(({ rate }) => rate !== null);
  const worked = taxes.length ? (rateByTax(taxes, amountPaise) ?? rateInPaise(taxes)) : null;
  if (worked !== null && (!printed || printed.rate === worked)) return { rate: worked, certainty: 1 };
  return printed
    ? { ...printed, certainty: taxes.length ? 0 : printed.certainty }
    : { rate: null, certainty: 0 };
}

/** Of the whole tax, of one half of it, or of both halves beside each other. */
function rateByTax(taxes: number[], amount: number): number | null {
  if (amount <= 0) return null;
  const whole = taxes.reduce((sum, tax) => sum + tax, 0);
  if (whole === 0) return 0;
  const fits = (rate: number, tax: number) => Math.abs((amount * rate) / 100 - tax) <= 1 + taxes.length;
  const rate = PRINTED_GST_RATES.find(rate => fits(rate, whole));
  return (
    rate ?? (taxes.length === 1 ? (PRINTED_GST_RATES.find(rate => fits(rate / 2, whole)) ?? null) : null)
  );
}

/** "9.00" under SGST as under CGST is no tax, but half of its rate. */
function rateInPaise(taxes: number[]): number | null {
  const [first = 0, ...others] = taxes;
  return others.every(tax => tax === first) ? wholeRate(first / 100) : null;
}

/** The rate that makes this tax of this amount, give or take some paise; 0 without one. */
export function rateOf(taxPaise: number, amountPaise: number, slack: number): number {
  return PRINTED_GST_RATES.find(rate => Math.abs((amountPaise * rate) / 100 - taxPaise) <= slack) ?? 0;
}

/** Rates by HSN code, from the table of taxes under the bill's lines; none for a code with several. */
export function ratesByHsn(below: TextLine[]): Map<string, number> {
  const found = new Map<string, Set<number>>();
  for (const { words } of below) {
    const code = /^\D?(\d{8}|\d{6}|\d{4})\D?$/.exec(words[0]?.text ?? '')?.[1];
    const figures = words.slice(1).flatMap(word => readFigure(word) ?? []);
    const printed = figures.slice(1).find(({ unit, decimals }) => unit === '%' || decimals < 2);
    const rate = printed ? wholeRate(printed.value) : null;
    if (code && rate !== null) found.set(code, (found.get(code) ?? new Set()).add(rate));
  }
  return new Map(
    [...found].flatMap(([code, rates]) => (rates.size === 1 ? [[code, [...rates][0] ?? 0]] : [])),
  );
}

const SURE = 0.97;
const MOST_IN_DOUBT = 3;

export interface SettledRates {
  /** Null where a line's rate can't be told. */
  rates: (number | null)[];
  /** They make the tax of the whole bill. */
  agree: boolean;
}

/** How much of an amount is GST, or comes to it. */
export type TaxOn = (amount: number, rate: number) => number;

/** Checks the lines' rates by the tax of the whole bill. Where they don't make it, those in doubt become the ones that do. */
export function settleRates(lines: TaxedAmount[], taxPaise: number, taxOn: TaxOn): SettledRates {
  const read = lines.map(({ rate }) => rate);
  const missing = (rates: (number | null)[]) =>
    taxPaise -
    lines.reduce((sum, { amount }, index) => sum + Math.round(taxOn(amount, rates[index] ?? 0)), 0);
  const makesTax = (rates: (number | null)[]) =>
    !rates.includes(null) && Math.abs(missing(rates)) <= lines.length + 1;
  if (makesTax(read)) return { rates: read, agree: true };

  const common = PRINTED_GST_RATES.map(rate => read.map(known => known ?? rate)).filter(makesTax);
  const single = lines
    .flatMap((_, index) => PRINTED_GST_RATES.map(rate => read.with(index, rate)))
    .filter(makesTax);
  const inDoubt = lines
    .map((line, index) => ({ index, certainty: line.rate === null ? 0 : line.certainty }))
    .filter(({ certainty }) => certainty < SURE)
    .sort((a, b) => a.certainty - b.certainty)
    .slice(0, MOST_IN_DOUBT);
  for (const fitting of [common, single, choices(inDoubt.length).map(changed).filter(makesTax)]) {
    const [only] = fitting;
    if (fitting.length === 1 && only) return { rates: only, agree: true };
  }
  return { rates: read, agree: false };

  function changed(rates: number[]): (number | null)[] {
    const all = [...read];
    for (const [place, rate] of rates.entries()) all[inDoubt[place]?.index ?? 0] = rate;
    return all;
  }
}

function choices(count: number): number[][] {
  return count === 0
    ? [[]]
    : choices(count - 1).flatMap(rest => PRINTED_GST_RATES.map(rate => [...rest, rate]));
}
