import {
  isReceivedNote,
  type NoteRows,
  particularsToLines,
  rebuildNoteLines,
} from '@zarvo/bill-model/financial-note';
import { emptyJournalEntry, isBlankVoucherRow, prefillVoucherRow } from '@zarvo/bill-model/voucher';
import { applyVoucherChange, typeFromBook } from '@zarvo/bill-model/voucher-entry';
import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import type {
  AccountingTransactionType,
  AccountingVoucherBody,
  JournalEntry,
  VoucherMode,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { EntrySheet } from '~/entry/entry-sheet';
import {
  entriesOf,
  kindOf,
  noteTypeOf,
  type VoucherDraftValue,
  type VoucherRow,
} from './voucher-draft-value';

/** Whether further rows can be added; a saved receipt or payment is one row, a note always two. */
export function isGrowable({ voucher }: VoucherDraftValue, edit: boolean): boolean {
  const kind = kindOf(voucher);
  return kind === 'journal' || (!edit && kind !== 'note');
}

/** The receipt, payment, journal or note under entry and all that a user can do to it. */
export class VoucherSheet extends EntrySheet<VoucherDraftValue> {
  #refusal = '';

  constructor(
    value: VoucherDraftValue,
    readonly edit: boolean,
    touch: () => void,
  ) {
    super(value, touch);
    this.fill(before => before);
  }

  /** The sentence on why the last change of the header was not made; empty when it was. */
  readonly refusal = (): string => this.#refusal;

  /** The entry with a blank row at its end, where rows can be added. */
  protected settled(value: VoucherDraftValue): VoucherDraftValue {
    const last = value.rows.at(-1);
    if (!isGrowable(value, this.edit) || (last && isBlankVoucherRow(last.entry))) return value;
    return { ...value, rows: [...value.rows, { key: nextKey(value.rows), entry: emptyJournalEntry() }] };
  }

  protected override change(next: (value: VoucherDraftValue) => VoucherDraftValue): void {
    this.#refusal = '';
    super.change(next);
  }

  readonly patch = (changes: Partial<AccountingVoucherBody>): void => {
    const before = this.value();
    const state = applyVoucherChange(
      { voucher: before.voucher, entries: entriesOf(before), transitionError: '' },
      changes,
    );
    this.#refusal = state.transitionError;
    // A refusal changes nothing, so that the screen has to be drawn anew for it.
    if (state.transitionError) this.fill(value => ({ ...value }));
    else this.change(value => ({ voucher: state.voucher, rows: withEntries(value.rows, state.entries) }));
  };

  /** Chooses a book, with its own series and cash or bank account. */
  readonly chooseBook = (book: AccountingTransactionType): void =>
    this.patch({
      ...typeFromBook(book, this.value().voucher.payment_mode),
      document_series: '',
      cash_bank_account: '',
    });

  readonly setMode = (book: AccountingTransactionType | undefined, mode: VoucherMode): void => {
    if (!book || mode === this.value().voucher.payment_mode) return;
    this.patch({ ...typeFromBook(book, mode), cash_bank_account: '' });
  };

  readonly updateRow = (key: string, changes: Partial<JournalEntry>): void => {
    const isAmount = 'debit' in changes || 'credit' in changes;
    this.#changeRows(rows =>
      rows.map(row => {
        if (row.key !== key) return row;
        const entry = { ...row.entry, ...changes };
        return isAmount ? { key, entry } : { ...row, entry };
      }),
    );
  };

  /** Chooses the account of a row. On a new row of a journal, amount and narration follow from the other rows. */
  readonly chooseAccount = (key: string, account: string, name: string): void => {
    const place = this.value().rows.findIndex(row => row.key === key);
    const row = this.value().rows[place];
    // Choosing the same account again changes nothing, and only leads on to the next cell.
    if (!row || row.entry.account === account) {
      this.fill(value => ({ ...value, rows: [...value.rows] }));
      return;
    }
    this.updateRow(key, { account, name, subaccount: '', subaccount_name: '' });
    if (kindOf(this.value().voucher) !== 'journal') return;
    this.#changeRows(rows => {
      const entries = rows.map(({ entry }) => entry);
      const entry = prefillVoucherRow(entries, place);
      const isProposed = row.isProposed || entry !== entries[place];
      return rows.with(place, { key, entry, isProposed });
    });
  };

  readonly removeRow = (key: string): void => this.#changeRows(rows => rows.filter(row => row.key !== key));

  #changeRows(next: (rows: readonly VoucherRow[]) => readonly VoucherRow[]): void {
    this.change(value => ({ ...value, rows: next(value.rows) }));
  }

  readonly changeNote = (changes: Partial<NoteRows>): void =>
    this.change(value => withNoteRows(value, changes));

  /** Makes the note one of another type. The party's number and date go with an issued note, which has neither. */
  readonly setNoteType = (type: NoteType): void => {
    const before = noteTypeOf(this.value().voucher);
    if (!before || before === type) return;
    const party = isReceivedNote(type) ? {} : { external_reference: '', external_reference_date: '' };
    this.change(({ voucher, rows }) => ({
      voucher: { ...voucher, adjustment_type: type, ...party },
      rows: withEntries(rows, rebuildNoteLines(type, entriesOf({ voucher, rows }), {}, before)),
    }));
  };

  readonly setNoteNarration = (narration: string): void =>
    this.#changeRows(rows => rows.map(({ key, entry }) => ({ key, entry: { ...entry, narration } })));

  /** Changes one of the nine lines of particulars. */
  readonly setParticulars = (place: number, text: string): void =>
    this.change(({ voucher, rows }) => {
      const lines = particularsToLines(voucher.note_description ?? '');
      // A space at the end of a line stays, since a word may follow it. It goes when the note is sent.
      const typed = lines.with(place, text.replace(/[\r\n]+/g, ' ')).join('\n');
      const note_description = typed.replace(/\n+$/, '');
      return { voucher: { ...voucher, note_description }, rows };
    });
}

/** The two rows of a note with other parts; any other voucher stays as it is. */
export function withNoteRows(value: VoucherDraftValue, changes: Partial<NoteRows>): VoucherDraftValue {
  const type = noteTypeOf(value.voucher);
  if (!type) return value;
  return { ...value, rows: withEntries(value.rows, rebuildNoteLines(type, entriesOf(value), changes)) };
}

/** The rows with other entries. They keep their keys, and those that didn't change stay the same rows. */
function withEntries(rows: readonly VoucherRow[], entries: readonly JournalEntry[]): VoucherRow[] {
  return entries.map((entry, index) => {
    const row = rows[index];
    return row?.entry === entry ? row : { key: row?.key ?? nextKey(rows), entry };
  });
}

function nextKey(rows: readonly VoucherRow[]): string {
  const highest = rows.reduce((most, { key }) => Math.max(most, Number(key.replace(/\D/g, ''))), 0);
  return `row-${highest + 1}`;
}
