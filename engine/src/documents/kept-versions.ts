/*
 * Stores snapshots of documents and reads them back. A snapshot holds the whole document and its
 * register row as JSON, both read from the database at that moment, so it has to be taken before
 * the change is written.
 */
import type { AlteredInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { localTimestamp } from '@zarvo/values/format';
import type { Change } from '../writing/change';
import { registerRow } from './register';
import { readInvoice } from './saved-invoice';

/** Keeps a document as it stands, before it is modified or deleted, or once its e-invoice is cancelled. */
export function keepVersion(change: Change, invoice: string, status: 'M' | 'D' | 'C', now: Date): void {
  change.insert('altered_invoices', {
    invoice_id: invoice,
    status,
    changed_at: localTimestamp(now),
    document: JSON.stringify(readInvoice(change.database, invoice)),
    register: registerRow(change.database, invoice),
  });
}

export function readKeptVersion(database: BooksDatabase, id: string): AlteredInvoice {
  // The left join keeps a version readable after its bill was deleted; invoice_id is then empty.
  const kept = row<{ document: string; invoice_id: string }>(
    database,
    `SELECT kept.document, coalesce(bill.id, '') AS invoice_id
     FROM altered_invoices kept LEFT JOIN invoice_master bill ON bill.id = kept.invoice_id WHERE kept.id = ?`,
    id,
  );
  if (!kept) throw new Refusal(404, 'This earlier version is no longer there.');
  // The id comes after the spread, so that the version's own id replaces the one inside the stored
  // document.
  return { ...JSON.parse(kept.document), id, invoice_id: kept.invoice_id };
}
