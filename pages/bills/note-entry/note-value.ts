import { BLANK_PARTY } from '@zarvo/bill-model/bill-draft';
import { blankNoteLine, isReceivedNoteType, noteFromSaved } from '@zarvo/bill-model/note';
import { isBlankNoteLine } from '@zarvo/bill-model/note-lines';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { NoteDocument, NoteDocumentType, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { isRecord } from '@zarvo/values/record';
import { receivedDateDefault } from '~/runtime/bill-dates';
import { workingDate } from '~/runtime/working-date';

/** A line under entry; its key is the screen's own. */
export interface NoteEntryLine {
  readonly key: string;
  readonly item: NoteLine;
}

/** A note under entry, as it is also kept in Drafts. */
export interface NoteEntryDraftValue {
  /** The note without its lines, which are kept beside it. */
  readonly note: NoteDocument;
  /** A blank line always comes last. */
  readonly lines: readonly NoteEntryLine[];
  /** The id of the note's type among those of the books; empty for none yet. */
  readonly typeId: string;
}

/** Whether a draft has the form that a note can go on from. */
export function isNoteDraftValue(value: unknown): value is NoteEntryDraftValue {
  if (!isRecord(value)) return false;
  const { note, lines, typeId } = value;
  return (
    isRecord(note) &&
    isRecord(note.party) &&
    typeof note.invoice_type === 'string' &&
    typeof note.invoice_date === 'string' &&
    typeof typeId === 'string' &&
    Array.isArray(lines) &&
    lines.every(line => isRecord(line) && isRecord(line.item) && typeof line.item.name === 'string')
  );
}

export function blankNote(type: NoteDocumentType): NoteDocument {
  const today = workingDate();
  return {
    invoice_type: type,
    invoice_number: '',
    document_series: '',
    invoice_date: today,
    posting_date: today,
    due_date: today,
    delivery_date: today,
    payment_mode: 'credit',
    settlement_account: '',
    credit_account: '',
    debit_account: '',
    party: { ...BLANK_PARTY, state_code: '' },
    self_details_id: '',
    is_igst: false,
    items: [],
  };
}

/** What a note starts from: the saved one, or one that another screen has prepared. */
export function noteValue(start: SavedInvoice | NoteDocument): NoteEntryDraftValue {
  const note = 'party_details' in start ? noteFromSaved(start) : start;
  return withKeys({
    note: { ...note, items: [] },
    lines: note.items.map(item => ({ key: '', item })),
    typeId: '',
  });
}

/** Numbers the lines from 1, and adds the blank one. */
export function withKeys(value: NoteEntryDraftValue): NoteEntryDraftValue {
  const lines = value.lines.map(({ item }, index) => ({ key: lineKey(index + 1), item }));
  return { ...value, lines: withBlankLine(lines) };
}

export function withBlankLine(lines: readonly NoteEntryLine[]): readonly NoteEntryLine[] {
  const last = lines.at(-1);
  if (last && isBlankNoteLine(last.item)) return lines;
  const highest = Math.max(0, ...lines.map(({ key }) => Number(key.split('-')[1])));
  return [...lines, { key: lineKey(highest + 1), item: blankNoteLine() }];
}

function lineKey(number: number): string {
  return `line-${number}`;
}

/** The note as the books take it. */
export function noteToSend({ note, lines }: NoteEntryDraftValue): NoteDocument {
  const { posting_date, ...rest } = note;
  const received = receivedDateDefault(isReceivedNoteType(note.invoice_type), posting_date);
  return {
    ...rest,
    ...(received !== undefined && { posting_date: received }),
    items: lines.map(({ item }) => item).filter(item => !isBlankNoteLine(item)),
  };
}
