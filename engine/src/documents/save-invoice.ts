import type { BillParty } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { Refusal } from '@zarvo/service/refusal';
import { takeEntry, takeNumber } from '../figures/take-number';
import { moveStock } from '../journals/move-stock';
import { post } from '../journals/post';
import type { InvoiceType } from '../schema/invoice-type';
import type { Change, Row } from '../writing/change';
import type { DocumentBook } from './document-book';
import { keepVersion } from './kept-versions';
import { isBlankParty, savePartyDetails } from './party-details';
import { refuseFiled } from './portal-status';
import { readInvoice } from './saved-invoice';

// Bills, notes, other purchases and other sales are stored alike: first the document itself, then its lines, and
// last what it posts and moves.

interface InvoiceParties {
  party: BillParty;
  /** Where the goods go; blank when that is the party itself. */
  ship_to_party?: BillParty;
}

/** Takes the next number of the book's series; a document that the party numbered keeps the party's own as well. */
export function insertInvoice(
  change: Change,
  book: DocumentBook,
  parties: InvoiceParties,
  header: Row,
  partyNumber = '',
): string {
  const party = savePartyDetails(change, parties.party, null);
  const ship_to_party = saveRecipient(change, parties.ship_to_party, null);
  const { number, ...taken } = takeNumber(change, book.series);
  return change.insert('invoice_master', {
    entry: takeEntry(change),
    invoice_type: book.invoice_type,
    document_series: book.series,
    ...taken,
    invoice_number: partyNumber || number,
    party,
    ship_to_party,
    ...header,
  });
}

/** Reads a document that is about to change, and keeps it as it is among the changed ones. */
export function beginEdit(
  change: Change,
  id: string,
  types: readonly InvoiceType[],
  now: Date,
): SavedInvoice {
  const saved = readInvoice(change.database, id);
  if (!types.includes(saved.invoice_type)) {
    throw new Refusal(400, 'This document is of another kind. Open it again to change it.');
  }
  refuseFiled(change.database, id);
  keepVersion(change, id, 'M', now);
  return saved;
}

/** Type, book and number of a saved document never change; the party's own number may be corrected. */
export function updateInvoice(
  change: Change,
  saved: SavedInvoice,
  parties: InvoiceParties,
  header: Row,
  partyNumber = '',
): void {
  savePartyDetails(change, parties.party, saved.party_details.id);
  const before = saved.ship_to_party_id || null;
  const ship_to_party = saveRecipient(change, parties.ship_to_party, before);
  change.update('invoice_master', saved.id, {
    ...header,
    ship_to_party,
    ...(partyNumber && { invoice_number: partyNumber }),
  });
  if (before && !ship_to_party) change.delete('invoice_party_details', before);
}

function saveRecipient(change: Change, recipient: BillParty | undefined, saved: string | null) {
  return recipient && !isBlankParty(recipient) ? savePartyDetails(change, recipient, saved) : null;
}

/** Brings money and goods in line with a document whose lines are stored. */
export function bookInvoice(change: Change, id: string): void {
  post(change, { kind: 'invoice', id });
  moveStock(change, { kind: 'invoice', id });
}
