import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { rows } from '@zarvo/service/database';
import { isNamedBill, NAMING_LINES } from '../figures/bill-party';
import type { Change } from '../writing/change';

const NAMING_BILL = `
  SELECT line.id, line.original_invoice_date AS date FROM invoice_master named CROSS JOIN ${NAMING_LINES}
  WHERE named.id = ? AND back.invoice_type IN ('SR', 'PR', 'CNI', 'CNR', 'DNI', 'DNR') AND ${isNamedBill()}`;

interface NamingLine {
  id: string;
  /** Empty where the note tells the number alone. */
  date: string;
}

/** Returns and notes know a bill by what stands on it: they take over what is about to be corrected there. */
export function correctOriginal(
  change: Change,
  saved: SavedInvoice,
  { invoice_number, invoice_date }: Pick<SavedInvoice, 'invoice_number' | 'invoice_date'>,
): void {
  if (invoice_number === saved.invoice_number && invoice_date === saved.invoice_date) return;
  for (const { id, date } of rows<NamingLine>(change.database, NAMING_BILL, saved.id)) {
    change.update('invoice_items', id, {
      original_invoice_number: invoice_number,
      original_invoice_date: date && invoice_date,
    });
  }
}
