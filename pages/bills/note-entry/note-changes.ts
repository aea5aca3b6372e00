import { changedDates, changedDue } from '@zarvo/bill-model/bill-dates';
import { BLANK_PARTY } from '@zarvo/bill-model/bill-draft';
import {
  isNoteOrOtherType,
  isReceivedNoteType,
  noteOwnSide,
  notePartySide,
  recalcNoteLines,
} from '@zarvo/bill-model/note';
import type { BillParty, PaymentMode } from '@zarvo/native-contract/books/document-fields';
import type { NoteDocument } from '@zarvo/native-contract/books/notes/notes';
import { laterDate } from '@zarvo/values/calendar-date';
import { workingDate } from '~/runtime/working-date';
import { type ListedBooks, type NoteType, obviousType, onlyBook } from './note-books';
import type { NoteEntryDraftValue } from './note-value';

// What a change of one field does to the rest of a note.

type NoteDates = Pick<NoteDocument, 'invoice_date' | 'posting_date'>;

/** A party without particulars. It counts as one of the company's own state, until another is told. */
export function blankNoteParty(companyState: string): BillParty {
  return { ...BLANK_PARTY, state_code: companyState };
}

/** The first day on which the note can fall due. */
export function earliestNoteDue({ invoice_type, invoice_date, posting_date }: NoteDocument): string {
  return laterDate(invoice_date, isReceivedNoteType(invoice_type) ? posting_date : null);
}

export function withNoteDates(note: NoteDocument, dates: Partial<NoteDates>): NoteDocument {
  const dated = { ...note, ...changedDates(dates, note, workingDate()) };
  const runFrom = { before: earliestNoteDue(note), now: earliestNoteDue(dated) };
  const delivery_date = note.delivery_date === note.invoice_date ? dated.invoice_date : note.delivery_date;
  return { ...dated, delivery_date, due_date: changedDue(note.due_date, runFrom) };
}

/** Makes the note one of another type, with that type's own book and accounts. */
export function withNoteType(
  value: NoteEntryDraftValue,
  type: NoteType,
  books: ListedBooks,
): NoteEntryDraftValue {
  const { invoice_type } = type;
  if (!isNoteOrOtherType(invoice_type)) return value;
  const note = {
    ...value.note,
    invoice_type,
    document_series: onlyBook(books, type.id),
    [noteOwnSide(invoice_type)]: type.account,
  };
  return { ...value, typeId: type.id, note: withPartyAccount(note, type) };
}

/** The note with its party's account on the party's side, unless the money went elsewhere. */
export function withPartyAccount(note: NoteDocument, type: NoteType | undefined): NoteDocument {
  const { payment_mode, party, settlement_account } = note;
  const accounts: Record<PaymentMode, string> = {
    credit: party.account_id,
    cash: type?.cash_account ?? '',
    card: settlement_account,
    wallet: settlement_account,
  };
  return { ...note, [notePartySide(note.invoice_type)]: accounts[payment_mode] };
}

/** The note with another party, whose state decides the tax. A party without a state counts as one of the company's. */
export function withNoteParty(
  value: NoteEntryDraftValue,
  party: BillParty,
  companyState: string,
): NoteEntryDraftValue {
  const { note } = value;
  const isOnCredit = note.payment_mode === 'credit';
  const changed = {
    ...note,
    party,
    ...(isOnCredit && { [notePartySide(note.invoice_type)]: party.account_id }),
  };
  const state = party.state_code || companyState;
  const isKnown = [state, companyState].every(code => /^\d\d$/.test(code));
  return withIgst({ ...value, note: changed }, isKnown ? state !== companyState : note.is_igst);
}

export function withIgst(value: NoteEntryDraftValue, is_igst: boolean): NoteEntryDraftValue {
  const { note, lines } = value;
  if (is_igst === note.is_igst) return value;
  const items = recalcNoteLines(
    lines.map(({ item }) => item),
    is_igst,
  );
  return {
    ...value,
    note: { ...note, is_igst },
    lines: lines.map((line, index) => ({ ...line, item: items[index] ?? line.item })),
  };
}

export interface KnownOfNote {
  edit: boolean;
  /** The books to choose from; null as long as they are loading. */
  books: ListedBooks | null;
  /** The type of the note that was typed before this one; else empty. */
  lastTypeId: string;
  selfDetails: string;
}

/**
 * The note with everything filled in that needn't be asked for; the very same note when there is nothing to fill in.
 */
export function filledIn(value: NoteEntryDraftValue, known: KnownOfNote): NoteEntryDraftValue {
  const { edit, books, lastTypeId, selfDetails } = known;
  const { note } = value;
  if (edit) {
    const typeId = books?.series.find(({ id }) => id === note.document_series)?.transaction_type;
    return !typeId || typeId === value.typeId ? value : { ...value, typeId };
  }
  const filled =
    note.self_details_id || !selfDetails
      ? value
      : { ...value, note: { ...note, self_details_id: selfDetails } };
  const type = books && !value.typeId && obviousType(books, note.invoice_type, lastTypeId);
  return type ? withNoteType(filled, type, books) : filled;
}
