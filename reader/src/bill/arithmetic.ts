import { PRINTED_GST_RATES } from '@zarvo/values/gst-rates';
import { toPaise } from '@zarvo/values/rounding';

/** A discount as its column has it. */
export interface Discount {
  type: 'percent' | 'amount';
  value: number;
}

/** What one line of a bill comes to; amounts in paise, the rate in rupees. */
export interface LineFigures {
  quantity: number;
  rate: number;
  discounts: Discount[];
  amount: number;
  /**
   * 1.05 where the amount has GST of 5 % and the rate hasn't; 1 where both have it, or neither. It's NaN where the rate
   * of GST isn't known, and then nothing adds up.
   */
  taxFactor: number;
}

export function grossOf({ quantity, rate }: Pick<LineFigures, 'quantity' | 'rate'>): number {
  // Binary fractions would take 1,358.295 for a little less.
  return Math.round(Number((quantity * rate * 100).toPrecision(12)));
}

/** One discount after the other, each taken off what the one before left. */
export function afterDiscounts(gross: number, discounts: Discount[]): number {
  return discounts.reduce(
    (left, { type, value }) =>
      left - (type === 'percent' ? Math.round((left * value) / 100) : toPaise(value)),
    gross,
  );
}

/** What the other figures make of a line. */
export function amountFor(line: Omit<LineFigures, 'amount'>): number {
  return Math.round(afterDiscounts(grossOf(line), line.discounts) * line.taxFactor);
}

/** The amount on the side of GST on which the rate stands. */
export function besideRate({ amount, taxFactor }: Pick<LineFigures, 'amount' | 'taxFactor'>): number {
  return Math.round(amount / (taxFactor || 1));
}

/** What GST makes the line add up, as `taxFactor` has it; undefined where none does. */
export function factorBetween(line: LineFigures, slack = 0): number | undefined {
  const beside = afterDiscounts(grossOf(line), line.discounts);
  // Few lines are off by GST, and each one is tried for many columns.
  const part = line.amount / beside;
  if (!(part > 1 / MOST_GST && part < MOST_GST)) return undefined;
  return GST_FACTORS.find(taxFactor => addsUp({ ...line, taxFactor }, slack));
}

const GST_FACTORS = PRINTED_GST_RATES.slice(1).flatMap(rate => [1 + rate / 100, 100 / (100 + rate)]);
const MOST_GST = 1.01 * Math.max(...GST_FACTORS);

/** The share of the gross amount that percentages leave, and what fixed amounts take off after them. */
function shareLeft(discounts: Discount[]): { share: number; off: number } {
  return discounts.reduce(
    ({ share, off }, { type, value }) =>
      type === 'percent'
        ? { share: share * (1 - value / 100), off: off * (1 - value / 100) }
        : { share, off: off + toPaise(value) },
    { share: 1, off: 0 },
  );
}

/**
 * Whether a line adds up. Some programs print a rate of two decimals and count with more of them: `slack` allows for
 * that, in paise for each unit.
 */
export function addsUp(line: LineFigures, slack = 0): boolean {
  if (line.quantity <= 0 || line.rate < 0) return false;
  // Most tries are far off, and rounding takes its time.
  const { share, off } = shareLeft(line.discounts);
  const rough = (line.quantity * line.rate * 100 * share - off) * line.taxFactor;
  if (Math.abs(rough - line.amount) > 4 + slack * line.quantity) return false;
  const difference = Math.abs(amountFor(line) - line.amount);
  return difference <= roundingIn(line) + slack * line.quantity;
}

/** By how many paise a line may be off: each half of the GST is rounded by itself. */
function roundingIn(line: LineFigures): number {
  if (line.taxFactor !== 1) return 2;
  return isExact(line) ? 0 : 1;
}

/** Whole paise leave nothing to round, in whatever way the supplier does it. */
function isExact({ quantity, rate, discounts }: LineFigures): boolean {
  const paise = quantity * rate * 100;
  return Math.abs(paise - Math.round(paise)) < 1e-6 && discounts.every(({ type }) => type === 'amount');
}

/** The quantity that makes the line add up to the paisa; null where no usual one does. */
export function quantityFor(line: Omit<LineFigures, 'quantity'>): number | null {
  const { share, off } = shareLeft(line.discounts);
  const exact = (besideRate(line) + off) / (toPaise(line.rate) * share);
  for (const decimals of [0, 1, 2, 3]) {
    const quantity = Number(exact.toFixed(decimals));
    if (quantity > 0 && addsUp({ ...line, quantity })) return quantity;
  }
  return null;
}

export function rateFor(line: Omit<LineFigures, 'rate'>): number | null {
  const { share, off } = shareLeft(line.discounts);
  const rate = Math.round((besideRate(line) + off) / (line.quantity * share)) / 100;
  return rate > 0 && addsUp({ ...line, rate }) ? rate : null;
}

/** Usual percentages only: any amount could be explained by some discount. */
export function percentFor(line: Omit<LineFigures, 'discounts'>): number | null {
  const percent = Math.round((1 - besideRate(line) / grossOf(line)) * 400) / 4;
  const discounts: Discount[] = [{ type: 'percent', value: percent }];
  return percent > 0 && percent <= 60 && addsUp({ ...line, discounts }) ? percent : null;
}
