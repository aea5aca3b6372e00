import type { PrintedSum } from './sums';

// Small traders take a few rupees off the printed total by hand: "Less 4.14", and under it what is to be paid.

const MOST_ROUNDED = 1000;
const RUPEE = 100;

/** With what is left as the bill's total, and what was taken off as its round off. */
export function withRoundingByHand(sums: PrintedSum[]): PrintedSum[] {
  const place = sums.findLastIndex(({ kind }) => kind === 'net');
  const total = sums[place];
  if (!total) return sums;
  const below = sums.slice(place + 1);
  const written = below.flatMap(({ kind, amount }) => {
    if (kind === 'less') return total.amount - Math.abs(amount);
    return kind === 'unnamed' ? amount : [];
  });
  const left = written.find(
    amount => amount % RUPEE === 0 && amount < total.amount && total.amount - amount <= MOST_ROUNDED,
  );
  if (!left) return sums;
  return [
    ...sums.slice(0, place),
    { ...total, amount: left, others: [] },
    { kind: 'less', label: 'Round off', amount: total.amount - left, others: [] },
  ];
}
