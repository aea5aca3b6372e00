import { isReceivedNoteType } from '@zarvo/bill-model/note';
import { validateNote } from '@zarvo/bill-model/note-checks';
import { isPaidIntoAccount } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { NoteDocument } from '@zarvo/native-contract/books/notes/notes';
import { Refusal } from '@zarvo/service/refusal';
import { isRegistered } from '@zarvo/values/gstin';
import { findBook } from '../documents/document-book';
import { beginEdit, bookInvoice, insertInvoice, updateInvoice } from '../documents/save-invoice';
import { invoiceTotals } from '../figures/invoice-totals';
import { bookDate, yearBounds } from '../figures/year-bounds';
import type { Change, Row } from '../writing/change';
import { refuseCredited, saveNoteLines } from './credited-lines';
import { type NoteRow, noteRows } from './note-rows';

/** Saves a new credit or debit note, other purchase or other sale; returns its id. */
export function createNote(change: Change, note: NoteDocument): string {
  refuseProblem(note);
  const book = findBook(change.database, note.document_series, [note.invoice_type]);
  const rows = noteRows(change.database, note).map(row => ({ ...row, id: '' }));
  refuseCredited(change.database, rows, null);
  const header = headerRow(change, note, rows, book.trade_channel);
  const id = insertInvoice(change, book, { party: note.party }, header, partyNumber(note));
  saveNoteLines(change, id, rows);
  bookInvoice(change, id);
  return id;
}

/** Changes everything but the note's type, book and own number, and keeps it as it was among the changed ones. */
export function updateNote(change: Change, id: string, note: NoteDocument, now: Date): void {
  const saved = beginEdit(change, id, [note.invoice_type], now);
  refuseProblem({ ...note, document_series: saved.document_series });
  const rows = noteRows(change.database, note);
  refuseCredited(change.database, rows, id);
  const header = headerRow(change, note, rows, saved.trade_channel);
  updateInvoice(change, saved, { party: note.party }, header, partyNumber(note) || numberWithout(saved));
  saveNoteLines(change, id, rows);
  bookInvoice(change, id);
}

function refuseProblem(note: NoteDocument): void {
  const problem = validateNote(note);
  if (problem) throw new Refusal(400, problem);
}

/** Notes issued here are numbered here; the others carry the number on the party's paper. */
function partyNumber({ invoice_type, invoice_number }: NoteDocument): string {
  return invoice_type === 'CNI' || invoice_type === 'DNI' ? '' : invoice_number.trim();
}

/** What a saved note is called once its number is taken away: as if it had been entered without one. */
function numberWithout({ invoice_type, series, series_number }: SavedInvoice): string {
  return isReceivedNoteType(invoice_type) ? `${series}${series_number}` : '';
}

function headerRow(change: Change, note: NoteDocument, rows: readonly NoteRow[], channel: string): Row {
  const posting_date = isReceivedNoteType(note.invoice_type) ? (note.posting_date ?? '') : '';
  return {
    date: bookDate(yearBounds(change.database), { ...note, posting_date }),
    invoice_date: note.invoice_date,
    posting_date,
    due_date: note.due_date,
    delivery_date: note.delivery_date,
    payment_mode: note.payment_mode,
    settlement_account: isPaidIntoAccount(note.payment_mode) ? note.settlement_account : null,
    debit_account: note.debit_account,
    credit_account: note.credit_account,
    party_account: note.party.account_id || null,
    self_details_id: note.self_details_id,
    party_has_gstin: isRegistered(note.party.gstin),
    is_igst: note.is_igst,
    trade_channel: note.trade_channel ?? channel,
    ...invoiceTotals(rows),
  };
}
