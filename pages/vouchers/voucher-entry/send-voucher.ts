import {
  defaultNoteNarration,
  isReceivedNote,
  linesToParticulars,
  particularsToLines,
  splitNoteLines,
} from '@zarvo/bill-model/financial-note';
import { filledJournalEntries, voucherHeaderNarration } from '@zarvo/bill-model/voucher';
import { checkNote, type FieldProblem, validateVoucher } from '@zarvo/bill-model/voucher-checks';
import type { AccountingVoucherBody } from '@zarvo/native-contract/books/vouchers/vouchers';
import {
  entriesOf,
  kindOf,
  noteTypeOf,
  type SavedVoucher,
  type VoucherDraftValue,
} from './voucher-draft-value';

/** The first thing that keeps the entry from being sent, by the books' own checks. */
export function voucherProblem(value: VoucherDraftValue, edit: boolean): FieldProblem | null {
  const { voucher } = value;
  const entries = entriesOf(value);
  const problem = validateVoucher(voucher, entries, edit);
  const type = noteTypeOf(voucher);
  // A note has no rows on the screen: what is wrong with them is said of the note's own fields.
  if (!type || (problem && !problem.field.startsWith('entry-'))) return problem;
  const ofNote = checkNote(type, splitNoteLines(type, entries), {
    date: voucher.transaction_date,
    partyNumber: voucher.external_reference ?? '',
    partyDate: voucher.external_reference_date ?? '',
  });
  return ofNote ?? problem;
}

/** The voucher as it is sent to the books. */
export function voucherBody(
  value: VoucherDraftValue,
  saved: SavedVoucher | undefined,
): AccountingVoucherBody {
  const { voucher } = value;
  const entries = entriesOf(value);
  const type = noteTypeOf(voucher);
  if (type) {
    const { external_reference = '' } = voucher;
    const note_description = linesToParticulars(particularsToLines(voucher.note_description ?? ''));
    const number = isReceivedNote(type) ? external_reference.trim() : '';
    const typed = noteNarration(value);
    const narration = defaultNoteNarration(type, typed, note_description, number);
    return {
      ...voucher,
      narration,
      note_description,
      external_reference: number,
      journal_entries: entries.map(entry => ({ ...entry, narration })),
    };
  }
  // A new receipt or payment makes a voucher of each row: one payer's reference must not stand on the slip of the next.
  const isShared = saved !== undefined || kindOf(voucher) === 'journal';
  const before = saved?.form;
  return {
    ...voucher,
    narration: isShared ? voucherHeaderNarration(entries, before?.narration, before?.journal_entries) : '',
    journal_entries: filledJournalEntries(entries),
  };
}

export function noteNarration(value: VoucherDraftValue): string {
  const type = noteTypeOf(value.voucher);
  if (!type) return '';
  const { party, account } = splitNoteLines(type, entriesOf(value));
  return party.narration || account.narration;
}
