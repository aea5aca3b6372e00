import type { SavedInvoice, SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { isNamedBill, NAMING_LINES } from '../figures/bill-party';
import type { Change } from '../writing/change';

// Returns and notes know a bill by what stands on it, so they take over what is corrected there.

const NAMING_BILL = `
  SELECT line.id, line.product_id, line.batch_id, line.original_invoice_date AS date
  FROM invoice_master named CROSS JOIN ${NAMING_LINES}
  WHERE named.id = ? AND back.invoice_type IN ('SR', 'PR', 'CNI', 'CNR', 'DNI', 'DNR') AND ${isNamedBill()}`;

interface NamingLine {
  id: string;
  product_id: string | null;
  batch_id: string | null;
  /** Empty where a note tells the number alone. */
  date: string;
}

/** What names a saved bill, as long as it isn't changed. */
export function namingLines(database: BooksDatabase, bill: string): readonly NamingLine[] {
  return rows<NamingLine>(database, NAMING_BILL, bill);
}

export function correctOriginal(
  change: Change,
  naming: readonly NamingLine[],
  saved: SavedInvoice,
  { invoice_number, invoice_date }: Pick<SavedInvoice, 'invoice_number' | 'invoice_date'>,
): void {
  if (invoice_number === saved.invoice_number && invoice_date === saved.invoice_date) return;
  for (const { id, date } of naming) {
    change.update('invoice_items', id, {
      original_invoice_number: invoice_number,
      original_invoice_date: date && invoice_date,
    });
  }
}

type BatchOfLine = Pick<
  SavedInvoiceLine,
  'id' | 'product_id' | 'batch_number' | 'manufactured' | 'expiry'
> & { batch_id: string | null };

const BATCHES = `SELECT id, product_id, batch_id, batch_number, manufactured, expiry FROM invoice_items
  WHERE invoice = ? AND product_id IS NOT NULL`;

/**
 * What came back was of the batch that its bill has now. Where only some of the lines were corrected that had a batch,
 * nobody knows which of them came back.
 */
export function correctReturnedBatches(
  change: Change,
  naming: readonly NamingLine[],
  saved: SavedInvoice,
): void {
  const lines = rows<BatchOfLine>(change.database, BATCHES, saved.id);
  for (const { id, product_id, batch_id: from } of naming) {
    const before = saved.items.filter(
      item => item.product_id === product_id && item.batch_id === (from ?? ''),
    );
    const [now, ...others] = lines.filter(line => before.some(item => item.id === line.id));
    const isLeft = lines.some(line => line.product_id === product_id && line.batch_id === from);
    if (!now || isLeft || others.some(({ batch_id }) => batch_id !== now.batch_id)) continue;
    const { batch_id, batch_number, manufactured, expiry } = now;
    change.update('invoice_items', id, { batch_id, batch_number, manufactured, expiry });
    change.updateWhere('stock_moves', { source_type: 'invoice_item', source_id: id }, { batch: batch_id });
  }
}
