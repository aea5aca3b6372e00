import type { BillReadRecord } from '@zarvo/bill-model/bill-read/read-entries';
import { billReadOutcome } from '@zarvo/bill-model/bill-read/read-outcome';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { reportBillReadOutcome } from '~/runtime/photo-bill/report-outcome';
import type { BillDraftValue } from './bill-entry/bill-draft-value';

export interface KnownNames {
  /** Items and charges by id. */
  masters: ReadonlyMap<string, StockItem>;
  accountNames: ReadonlyMap<string, string>;
}

/**
 * Tells the books, after the save of a bill from photos, what its lines turned out to be: that finds them on the
 * supplier's next bill.
 */
export function reportReadBill(
  read: BillReadRecord,
  { invoice, lines, tax }: Pick<BillDraftValue, 'invoice' | 'lines' | 'tax'>,
  { masters, accountNames }: KnownNames,
): void {
  const names = new Map(accountNames);
  for (const { id, name } of masters.values()) names.set(id, name);
  reportBillReadOutcome(billReadOutcome(read, invoice, lines, tax, names));
}
