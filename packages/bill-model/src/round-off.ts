import { formatMoney } from '@zarvo/values/format';
import { addAmounts, subtractAmounts } from './amounts';
import type { BillProblem } from './bill-checks';
import { type BillLine, type BillTax, isChargeLine } from './bill-line';
import { type BillTotals, billNet } from './bill-totals';
import { setChargeAmount } from './line-changes';
import { lineRate } from './line-figures';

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

/** The lines with a round off that keeps the bill at its net amount; the very same ones where none can. */
export function withSameNet(lines: readonly BillLine[], net: number, tax: BillTax): readonly BillLine[] {
  const missing = subtractAmounts(net, billNet(lines));
  const rounding = lines.find(line => isChargeLine(line) && isRoundOff(line.name));
  if (!missing || !rounding) return lines;
  const amount = addAmounts(lineRate(rounding, tax), rounding.line_type === 'LESS' ? -missing : missing);
  // The books take no charge below zero.
  if (amount < 0) return lines;
  const rounded = lines.map(line => (line === rounding ? setChargeAmount(line, amount, tax) : line));
  return billNet(rounded) === net ? rounded : lines;
}
