import { formatMoney } from '@zarvo/values/format';
import type { BillProblem } from './bill-checks';
import { type BillLine, isChargeLine } from './bill-line';
import type { BillTotals } from './bill-totals';

/** Whether a charge takes up what rounding a bill to whole rupees leaves over: its name alone tells. */
export function isRoundOff(name: string): boolean {
  return /\bround/i.test(name);
}

/** A bill that was corrected still has the round off of its old total. */
export function findRoundOffDoubts(
  lines: readonly BillLine[],
  { net }: Pick<BillTotals, 'net'>,
): BillProblem[] {
  const rounding = lines.find(line => isChargeLine(line) && isRoundOff(line.name));
  if (!rounding || Number.isInteger(net)) return [];
  const text = `With its round off the bill comes to ${formatMoney(net)}. Correct the round off, or save again to leave it so.`;
  return [{ text, at: 'amount', line: rounding.id }];
}
