import { isNoteType } from '@zarvo/bill-model/document-types';
import { isPartyCreditNote } from '@zarvo/bill-model/financial-note';
import {
  ADJUSTMENT_LABELS,
  type NamedAccount,
  VOUCHER_TITLES,
  type VoucherSummary,
} from '@zarvo/bill-model/voucher-summary';
import { BILL_TYPES } from '@zarvo/native-contract/books/document-fields';
import type { AccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';

/** What the page calls the voucher, and which of its accounts stand for whom. */
export function voucherFacts(voucher: AccountingVoucher, { purpose, parties, cashSide }: VoucherSummary) {
  const { voucher_type, adjustment_type: type, series, series_number } = voucher;
  const note = voucher_type === 'JV' && isNoteType(type) ? type : null;
  const bookNumber = `${series}${series_number || ''}`;
  const number = voucher.voucher_number || bookNumber;
  return {
    note,
    /** A bill has made the voucher, which is changed with that alone. */
    isPosting: BILL_TYPES.some(bill => bill === type),
    word: (note && ADJUSTMENT_LABELS[note]) || VOUCHER_TITLES[purpose],
    number,
    bookNumber: bookNumber === number ? '' : bookNumber,
    ...(note ? noteAccounts(voucher, note) : { parties, others: cashSide }),
  };
}

/** Which of a note's accounts is the party's: the one on the side that its note is named for. */
function noteAccounts({ entries }: AccountingVoucher, note: string) {
  const side = isPartyCreditNote(note) ? 'credit' : 'debit';
  const party = entries.find(entry => entry[side] > 0);
  return {
    parties: entries.filter(entry => entry === party).map(namedAccount),
    others: entries.filter(entry => entry !== party).map(namedAccount),
  };
}

function namedAccount({ account, account_name }: AccountingVoucher['entries'][number]): NamedAccount {
  return { id: account, name: account_name || account };
}

/** The lines that are printed on a note's slip. */
export function particularsOf({ note_description }: AccountingVoucher): string[] {
  return note_description
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);
}
