import { addAmounts, mulDivAmount, roundAmount, subtractAmounts } from '@zarvo/bill-model/amounts';
import type { PrintedBill, PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import { formatMoney } from '@zarvo/values/format';

/** The books take so many off a line, one after the other. */
const MOST_DISCOUNTS = 3;

/**
 * What a bill takes off all of its goods before it counts their GST, such as a cash discount, as a discount of each
 * line: the books count GST line by line, and a charge that takes something off leaves it as it is.
 */
export function withDiscountOnLines(bill: PrintedBill): PrintedBill {
  const { lines, charges, notes } = bill;
  const discounts = charges.filter(({ kind, gst_rate }) => kind === 'LESS' && gst_rate > 0);
  const hasRoom = lines.every(line => !line.rate_includes_tax && line.discounts.length < MOST_DISCOUNTS);
  const amount = sum(discounts.map(charge => charge.amount));
  const goods = sum(lines.map(({ taxable }) => taxable));
  if (!amount || !hasRoom || amount >= goods) return bill;
  return {
    ...bill,
    lines: takenOff(lines, amount, goods),
    charges: charges.filter(charge => !discounts.includes(charge)),
    notes:
      `${notes} The bill's discount of ${formatMoney(amount)} is taken off its lines, as their GST is counted after it.`.trim(),
  };
}

function sum(amounts: number[]): number {
  return amounts.reduce(addAmounts, 0);
}

/** In percent where the bill counts so, to the paisa elsewhere. */
function takenOff(lines: PrintedLine[], amount: number, goods: number): PrintedLine[] {
  const percent = Math.round((amount / goods) * 400) / 4;
  const isPercent = percent > 0 && Math.abs(mulDivAmount(goods, percent, 100) - amount) < 0.01 * lines.length;
  let left = amount;
  let rest = goods;
  return lines.map(line => {
    if (!line.taxable) return line;
    const share = isPercent
      ? mulDivAmount(line.taxable, percent, 100)
      : mulDivAmount(line.taxable, left, rest);
    [left, rest] = [subtractAmounts(left, share), subtractAmounts(rest, line.taxable)];
    const own = isPercent
      ? { type: 'percent' as const, value: percent }
      : { type: 'amount' as const, value: roundAmount(share) };
    return {
      ...line,
      discounts: [...line.discounts, own],
      taxable: subtractAmounts(line.taxable, share),
    };
  });
}
