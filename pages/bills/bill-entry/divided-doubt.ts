import { subtractAmounts } from '@zarvo/bill-model/amounts';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import { dividedReturn } from '@zarvo/bill-model/divided-return';
import type { SavedReturnLine } from '@zarvo/bill-model/return-checks';
import { MOST_ROUNDING } from '@zarvo/bill-model/round-off';
import { formatMoney } from '@zarvo/values/format';
import type { AskedDoubt } from '~/entry/use-entry-save';
import type { BillSheet } from './bill-sheet';

/**
 * Shows a return divided by the lines of its bills where that changes what it comes to by more than some paise, and
 * tells so. The next save takes it as it then stands.
 */
export function divideOnSheet(sheet: BillSheet, saved: readonly SavedReturnLine[]): AskedDoubt[] {
  const { lines, tax } = sheet.bill();
  const divided = dividedReturn(lines, tax, saved);
  const [before, after] = [billTotals(lines, tax).net, billTotals(divided, tax).net];
  if (Math.abs(subtractAmounts(after, before)) <= MOST_ROUNDING) return [];
  sheet.fill(bill => ({ ...bill, lines: divided }));
  const changed = divided.filter(line => !lines.includes(line));
  const bills = [...new Set(changed.map(line => line.original_invoice_number))].join(', ');
  const added = changed.find(({ id }) => lines.every(line => line.id !== id));
  const text = `At the prices of ${bills} the return comes to ${formatMoney(after)}, not ${formatMoney(before)}. Save again to take it.`;
  return [{ field: (added ?? changed[0])?.id ?? '', text }];
}
