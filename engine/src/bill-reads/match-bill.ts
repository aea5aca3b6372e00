import type { BillReadResult } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import type { BooksDatabase } from '@zarvo/service/database';
import { matchCharges } from './match-charges';
import { itemMatcher } from './match-items';
import { readSupplier } from './supplier';

/** A read bill with the items and charges of the books that its lines are of. */
export function matchBill(database: BooksDatabase, bill: PrintedBill, supplierGstin: string): BillReadResult {
  const supplier = readSupplier(database, supplierGstin);
  return {
    ...bill,
    lines: bill.lines.map(itemMatcher(database, supplier)),
    charges: matchCharges(database, bill, supplier),
  };
}
