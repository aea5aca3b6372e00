import { formatMoney } from '@zarvo/values/format';
import { subtractAmounts } from './amounts';
import type { BillProblem } from './bill-checks';
import { type BillLine, isChargeLine } from './bill-line';
import type { BillTotals } from './bill-totals';

/** Whether a charge takes up what rounding a bill to whole rupees leaves over: its name alone tells. */
export function isRoundOff(name: string): boolean {
  return /\bround/i.test(name);
}

/** In rupees. Some count GST on the sum of a bill, the books line by line: more than this is no rounding. */
export const MOST_ROUNDING = 0.05;

/**
 * A bill that was corrected still has the round off of its old total. A new purchase has the one of the supplier's
 * paper, which may miss a whole rupee by some paise here.
 */
export function findRoundOffDoubts(
  lines: readonly BillLine[],
  { net }: Pick<BillTotals, 'net'>,
  isNewPurchase = false,
): BillProblem[] {
  const rounding = lines.find(line => isChargeLine(line) && isRoundOff(line.name));
  const missing = Math.abs(subtractAmounts(net, Math.round(net)));
  if (!rounding || missing <= (isNewPurchase ? MOST_ROUNDING : 0)) return [];
  const text = `With its round off the bill comes to ${formatMoney(net)}. Correct the round off, or save again to leave it so.`;
  return [{ text, at: 'amount', line: rounding.id }];
}
