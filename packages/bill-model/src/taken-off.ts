import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { formatMoney } from '@zarvo/values/format';
import type { BillProblem } from './bill-checks';
import type { BillLine } from './bill-line';
import { namedBillKey, originalKey, savedOriginalKeys } from './original-bills';
import type { SavedReturnLine } from './return-checks';
import { isRoundOff } from './round-off';

/**
 * Doubts about a return that takes nothing off, though its bill had something taken off as a whole: the prices of its
 * goods don't show that. A saved return isn't asked about the bills that it was saved with.
 */
export function findTakenOffDoubts(
  lines: readonly BillLine[],
  saved: readonly SavedReturnLine[] = [],
): BillProblem[] {
  if (lines.some(takesOff)) return [];
  const known = savedOriginalKeys(saved);
  const bills = new Map<string, { original: ReturnBillLine; line: string }>();
  for (const line of lines) {
    const original = line.ref_invoices.find(({ key }) => key === line.ref_key);
    const isKnown = known.get(line.invoice_item_id) === originalKey(line);
    if (!original?.taken_off || isKnown || line.net_amount === 0) continue;
    const bill = namedBillKey(original.invoice_no, original.invoice_date);
    if (!bills.has(bill)) bills.set(bill, { original, line: line.id });
  }
  return [...bills.values()].map(({ original, line }) => {
    const text = `${formatMoney(original.taken_off)} was taken off ${original.invoice_no} as a whole. Take off the share of these goods, or save again without it.`;
    return { text, at: 'disc', line };
  });
}

function takesOff({ line_type, name, discount_amount, net_amount }: BillLine): boolean {
  return discount_amount > 0 || (line_type === 'LESS' && isDiscountCharge(name, net_amount));
}

/** Whether a charge that takes off an amount, in rupees, is a discount: less than one rupee only rounds the bill. */
export function isDiscountCharge(name: string, amount: number): boolean {
  return Math.abs(amount) >= 1 && !isRoundOff(name);
}
