import { isNoteType } from '@zarvo/bill-model/document-types';
import { particularsToLines, splitNoteLines } from '@zarvo/bill-model/financial-note';
import {
  emptyJournalEntry,
  emptyVoucher,
  isBlankVoucherRow,
  type VoucherKind,
  type VoucherTotals,
  voucherCodeOfKind,
  voucherKindOfCode,
} from '@zarvo/bill-model/voucher';
import { voucherToForm } from '@zarvo/bill-model/voucher-entry';
import type { NoteType } from '@zarvo/native-contract/books/notes/notes';
import type {
  AccountingVoucher,
  AccountingVoucherBody,
  DocumentSeries,
  JournalEntry,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { isRecord } from '@zarvo/values/record';
import type { EntrySummary } from '~/entry/draft-keeping';
import { workingDate } from '~/runtime/working-date';

export interface VoucherRow {
  readonly key: string;
  readonly entry: JournalEntry;
  /** The amount was filled in to balance the other rows: nobody has typed it. */
  readonly isProposed?: boolean;
}

/** A voucher under entry, as it is also kept in Drafts. Its rows stand beside it, not in it. */
export interface VoucherDraftValue {
  readonly voucher: AccountingVoucherBody;
  readonly rows: readonly VoucherRow[];
}

/** What the next entry on the same screen begins with. */
export type CarriedHeader = Pick<
  AccountingVoucherBody,
  | 'transaction_type'
  | 'transaction_type_id'
  | 'payment_mode'
  | 'document_series'
  | 'cash_bank_account'
  | 'adjustment_type'
> & {
  /** The date, if somebody has typed one. */
  transaction_date?: string;
};

/** A saved voucher under edit, and the form that it was turned into. */
export interface SavedVoucher {
  detail: AccountingVoucher;
  form: AccountingVoucherBody;
}

/** The form of a saved voucher. What a receipt or payment says as a whole stands on its one row. */
export function savedForm(
  detail: AccountingVoucher,
  series: readonly DocumentSeries[],
  accountNames: ReadonlyMap<string, string>,
): SavedVoucher {
  const { voucher } = voucherToForm(detail, series, accountNames);
  if (voucher.transaction_type === 'JV') return { detail, form: voucher };
  const journal_entries = voucher.journal_entries.map(entry => ({
    ...entry,
    narration: entry.narration || voucher.narration,
  }));
  return { detail, form: { ...voucher, journal_entries } };
}

/** Whether a draft has the form that an entry can go on from. */
export function isVoucherDraftValue(value: unknown): value is VoucherDraftValue {
  if (!isRecord(value)) return false;
  const { voucher, rows } = value;
  return (
    isRecord(voucher) &&
    typeof voucher.transaction_date === 'string' &&
    typeof voucher.transaction_type === 'string' &&
    Array.isArray(rows) &&
    rows.every(isRow)
  );
}

function isRow(row: unknown): boolean {
  if (!isRecord(row) || typeof row.key !== 'string' || !isRecord(row.entry)) return false;
  return typeof row.entry.account === 'string' && typeof row.entry.narration === 'string';
}

export function newVoucher(
  kind: VoucherKind,
  noteType: NoteType,
  carried: CarriedHeader | undefined,
): VoucherDraftValue {
  const isNote = kind === 'note';
  const particulars = {
    adjustment_type: noteType,
    external_reference: '',
    external_reference_date: '',
    note_description: '',
  };
  return {
    voucher: {
      ...emptyVoucher(workingDate()),
      transaction_type: voucherCodeOfKind(kind),
      payment_mode: isNote || kind === 'journal' ? 'JV' : 'Cash',
      ...(isNote && particulars),
      ...carried,
    },
    rows: keyedRows(isNote ? [emptyJournalEntry(), emptyJournalEntry()] : []),
  };
}

/**
 * A blank entry that was begun from the menu, and not by the save before it: nothing of that one's header is meant any
 * more. The book and the account of a note follow its latest one, so they stay.
 */
export function withOwnHeader(before: VoucherDraftValue, { voucher }: VoucherDraftValue): VoucherDraftValue {
  const { transaction_date } = voucher;
  const isNote = noteTypeOf(before.voucher) !== null;
  return { ...before, voucher: isNote ? { ...before.voucher, transaction_date } : voucher };
}

export function savedVoucher({ form }: SavedVoucher): VoucherDraftValue {
  const { journal_entries, ...voucher } = form;
  const rows = journal_entries.length ? journal_entries : [emptyJournalEntry()];
  return { voucher: { ...voucher, journal_entries: [] }, rows: keyedRows(rows) };
}

function keyedRows(entries: readonly JournalEntry[]): VoucherRow[] {
  return entries.map((entry, index) => ({ key: `row-${index + 1}`, entry }));
}

export function noteTypeOf({
  transaction_type,
  adjustment_type = '',
}: AccountingVoucherBody): NoteType | null {
  return transaction_type === 'JV' && isNoteType(adjustment_type) ? adjustment_type : null;
}

export function kindOf({ transaction_type, adjustment_type }: AccountingVoucherBody): VoucherKind {
  return voucherKindOfCode(transaction_type, adjustment_type);
}

export function entriesOf({ rows }: VoucherDraftValue): JournalEntry[] {
  return rows.map(({ entry }) => entry);
}

/** The amount of a voucher: for a note that of its party, for any other what is paid, received or debited. */
export function voucherAmount(value: VoucherDraftValue, totals: VoucherTotals): number {
  const note = noteTypeOf(value.voucher);
  if (note) return splitNoteLines(note, entriesOf(value)).amount;
  return kindOf(value.voucher) === 'receipt' ? totals.credit : totals.debit;
}

/** What the Drafts page says of the entry. */
export function voucherSummaryForDrafts(
  value: VoucherDraftValue,
  totals: VoucherTotals,
  saved: AccountingVoucher | undefined,
): EntrySummary {
  const note = noteTypeOf(value.voucher);
  const entries = entriesOf(value);
  return {
    kind: note ?? kindOf(value.voucher),
    document_id: saved?.id ?? '',
    number: saved?.voucher_number ?? '',
    lines: totals.rows,
    party: note ? splitNoteLines(note, entries).party.name : partiesText(entries),
    amount: voucherAmount(value, totals),
  };
}

/** The first party and how many there are beside it: "Ravi, Tenali + 2 more". */
function partiesText(entries: readonly JournalEntry[]): string {
  const [first, ...others] = entries.filter(entry => entry.account || entry.debit || entry.credit);
  return `${first?.name ?? ''}${others.length ? ` + ${others.length} more` : ''}`;
}

/** Whether something stands on the entry that a save could take. */
export function isTypedVoucher({ voucher, rows }: VoucherDraftValue): boolean {
  const particulars = particularsToLines(voucher.note_description ?? '');
  return rows.some(({ entry }) => !isBlankVoucherRow(entry)) || particulars.some(line => line.trim());
}
