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
  const rough = line.quantity * line.rate * 100 * share - off;
  if (Math.abs(rough - line.amount) > 3 + slack * line.quantity) return false;
  const difference = Math.abs(afterDiscounts(grossOf(line), line.discounts) - line.amount);
  return difference <= (isExact(line) ? 0 : 1) + slack * line.quantity;
}

/** Whole paise leave nothing to round, in whatever way the supplier does it. */
function isExact({ quantity, rate, discounts }: LineFigures): boolean {
  const paise = quantity * rate * 100;
  return Math.abs(paise - Math.round(paise)) < 1e-6 && discounts.every(({ type }) => type === 'amount');
}

/** The quantity that makes the line add up to the paisa; null where no usual one does. */
export function quantityFor({ rate, discounts, amount }: Omit<LineFigures, 'quantity'>): number | null {
  const { share, off } = shareLeft(discounts);
  const exact = (amount + off) / (toPaise(rate) * share);
  for (const decimals of [0, 1, 2, 3]) {
    const quantity = Number(exact.toFixed(decimals));
    if (quantity > 0 && addsUp({ quantity, rate, discounts, amount })) return quantity;
  }
  return null;
}

export function rateFor({ quantity, discounts, amount }: Omit<LineFigures, 'rate'>): number | null {
  const { share, off } = shareLeft(discounts);
  const rate = Math.round((amount + off) / (quantity * share)) / 100;
  return rate > 0 && addsUp({ quantity, rate, discounts, amount }) ? rate : null;
}

/** Usual percentages only: any amount could be explained by some discount. */
export function percentFor({ quantity, rate, amount }: Omit<LineFigures, 'discounts'>): number | null {
  const gross = grossOf({ quantity, rate });
  const percent = Math.round((1 - amount / gross) * 400) / 4;
  const discounts: Discount[] = [{ type: 'percent', value: percent }];
  return percent > 0 && percent <= 60 && addsUp({ quantity, rate, discounts, amount }) ? percent : null;
}
