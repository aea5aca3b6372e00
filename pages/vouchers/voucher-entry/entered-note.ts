/*
 * Asks whether a received note's number is in the books for its party already, by giving the
 * voucher the shape of a bill and passing it to the shared bill check. The typed voucher and, on
 * an edit, its saved form go through the same conversion. The doubts that come back are all pinned
 * to the note number field.
 */
import { splitNoteLines } from '@zarvo/bill-model/financial-note';
import type { SupplierPaper } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { AccountingVoucherBody } from '@zarvo/native-contract/books/vouchers/vouchers';
import { askEnteredTwice } from '~/bills/entered-twice';
import type { AskedDoubt } from '~/entry/use-entry-save';
import type { SavedVoucher } from './voucher-draft-value';

/** Doubts about a received note whose number the books have from this party already, outside GST or with it. */
export async function askEnteredNote(
  type: SupplierPaper,
  typed: AccountingVoucherBody,
  saved?: SavedVoucher,
): Promise<AskedDoubt[]> {
  const before = saved && paperOf(type, saved.form);
  const doubts = await askEnteredTwice(type, paperOf(type, typed), saved?.detail.id ?? '', before);
  return doubts.map(doubt => ({ ...doubt, field: 'note-party-number' }));
}

/**
 * A note without a date of its own takes the voucher's date; `||` catches an empty string there
 * too.
 */
function paperOf(type: SupplierPaper, voucher: AccountingVoucherBody) {
  const { party, amount } = splitNoteLines(type, voucher.journal_entries);
  return {
    party: { account_id: party.account, gstin: '', name: '' },
    invoice_number: voucher.external_reference ?? '',
    invoice_date: voucher.external_reference_date || voucher.transaction_date,
    credited: { amount, bills: [] },
  };
}
