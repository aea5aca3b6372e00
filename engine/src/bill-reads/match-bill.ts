import type { BillReadResult } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import type { BooksDatabase } from '@zarvo/service/database';
import { withKnownBatch } from './known-batches';
import { matchCharges } from './match-charges';
import { itemMatcher } from './match-items';
import { readSupplier } from './supplier';
import { withDiscountOnLines } from './whole-discount';

/** A read bill with the items and charges of the books that its lines are of; the GSTIN of its QR code is exact. */
export function matchBill(database: BooksDatabase, read: PrintedBill, codeGstin = ''): BillReadResult {
  const bill = withDiscountOnLines(read);
  const printed = { gstin: codeGstin || bill.supplier_gstin, name: bill.supplier_name };
  const supplier = readSupplier(database, printed);
  return {
    ...bill,
    lines: bill.lines.map(itemMatcher(database, supplier)).map(line => withKnownBatch(database, line)),
    charges: matchCharges(database, bill, supplier),
  };
}
