/*
 * Tests the rules of voucher entry without a screen. Most cases drive a VoucherSheet as a user
 * would and then look at its rows, its refusal or the body that would be sent; the last two also
 * check what is filled in from the latest note and from lists with a single fitting choice. Each
 * test builds its own sheet or voucher, so their order doesn't matter.
 */
import { emptyJournalEntry } from '@zarvo/bill-model/voucher';
import type { AccountingVoucher, DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { expect, test } from 'vitest';
import { followLatestNote, type TakenFromLatest } from './latest-note';
import { voucherBody, voucherProblem } from './send-voucher';
import { balancesAfter } from './voucher-balances';
import { obviousChoices } from './voucher-books';
import { newVoucher } from './voucher-draft-value';
import { VoucherSheet } from './voucher-sheet';

const RAVI = 'ravi00000000001';
const RENT = 'rent00000000001';
const BOOK = { cash_account_type: 'cash', bank_account_type: 'bank' };
/**
 * A book that takes both cash and bank receipts, so a change of mode can switch between "CR" and
 * "BR" within it.
 */
const RECEIPTS = { ...BOOK, id: 'R', description: 'Receipts', voucher_types: ['CR' as const, 'BR' as const] };

function sheetOf(kind: Parameters<typeof newVoucher>[0]) {
  const sheet = new VoucherSheet(newVoucher(kind, 'CNR', undefined), false, () => {});
  // Keys are looked up at the moment of the call, because a row further down exists only after the
  // one above it has been filled.
  const keyAt = (place: number) => sheet.value().rows[place]?.key ?? '';
  return { sheet, keyAt, body: () => voucherBody(sheet.value(), undefined) };
}

test('a new journal row takes what balances all the others, and the balance told is the one after all rows', () => {
  const { sheet, keyAt } = sheetOf('journal');
  sheet.chooseAccount(keyAt(0), RAVI, 'Ravi');
  sheet.updateRow(keyAt(0), { debit: 100.1, narration: 'Rent' });
  sheet.chooseAccount(keyAt(1), RENT, 'Rent');
  // Typing an amount replaces the one proposed when the account was chosen.
  sheet.updateRow(keyAt(1), { credit: 30.2 });
  sheet.chooseAccount(keyAt(2), RAVI, 'Ravi');
  // 100.1 debit less 30.2 credit leaves 69.9 to credit. Plain floating-point subtraction would
  // give 69.89999999999999, so the match also demands rounding.
  expect(sheet.value().rows[2]?.entry).toMatchObject({ credit: 69.9, narration: 'Rent' });
  // Three filled rows and the blank one that the sheet adds after them.
  expect(sheet.value().rows).toHaveLength(4);
  // Ravi stands on two rows, and both count: 50 + 100.1 - 69.9 = 80.2. Rent has no known balance,
  // so the answer is null and not 0.
  const after = balancesAfter(sheet.value(), undefined, new Map([[RAVI, { balance: 50 }]]));
  expect(after(RAVI)).toBe(80.2);
  expect(after(RENT)).toBeNull();
});

test('what one payer wrote is not said of the next', () => {
  const { sheet, keyAt, body } = sheetOf('receipt');
  sheet.updateRow(keyAt(0), { account: RAVI, credit: 5, narration: 'UTR 778' });
  sheet.updateRow(keyAt(1), { account: RENT, credit: 6 });
  // The list must match in length too, so the blank third row may not be sent.
  expect(body()).toMatchObject({
    narration: '',
    journal_entries: [{ narration: 'UTR 778' }, { narration: '' }],
  });
});

test('a receipt with a cheque stays a bank receipt, and says why until something else is changed', () => {
  const { sheet, keyAt } = sheetOf('receipt');
  sheet.chooseBook(RECEIPTS);
  sheet.setMode(RECEIPTS, 'Bank');
  sheet.updateRow(keyAt(0), { cheque_number: '12' });
  // Refused because of the cheque number: the type stays "BR" and the sheet keeps the reason.
  sheet.setMode(RECEIPTS, 'Cash');
  expect(sheet.value().voucher.transaction_type).toBe('BR');
  expect(sheet.refusal()).toContain('Remove the cheque details');
  // The mode isn't set again here; a row change by itself wipes the refusal.
  sheet.updateRow(keyAt(0), { cheque_number: '' });
  expect(sheet.refusal()).toBe('');
});

test('a note keeps its parts on the other side when its type changes, and what is typed line by line', () => {
  const { sheet, body } = sheetOf('note');
  sheet.changeNote({ party: { ...emptyJournalEntry(), account: RAVI, name: 'Ravi' }, amount: 50 });
  sheet.patch({ external_reference: 'A/7' });
  // The problems come one at a time, so each step fills in what was missing and expects the next
  // field to be named.
  expect(voucherProblem(sheet.value(), false)?.field).toBe('transaction_type');
  sheet.patch({ transaction_type_id: 'J', document_series: 'J' });
  expect(voucherProblem(sheet.value(), false)?.field).toBe('note-account');
  sheet.changeNote({ account: { ...emptyJournalEntry(), account: RENT } });
  expect(body()).toMatchObject({
    narration: 'Cr.Note.No. A/7',
    journal_entries: [{ debit: 50 }, { credit: 50 }],
  });

  // Going from a received to an issued note empties the party's reference and swaps the sides:
  // Ravi moves from debit to credit with the same 50.
  sheet.setNoteType('CNI');
  // Place 1 is the second line, hence the leading line break in the result. The middle text ends
  // in a space, as it does while a further word is being typed.
  for (const text of ['Scheme', 'Scheme ', 'Scheme of']) sheet.setParticulars(1, text);
  expect(body()).toMatchObject({
    external_reference: '',
    note_description: '\nScheme of',
    narration: 'Scheme of',
    journal_entries: [
      { account: RAVI, credit: 50 },
      { account: RENT, debit: 50 },
    ],
  });
});

test('a new note follows the latest one only where nothing else was chosen', () => {
  const { sheet } = sheetOf('note');
  const posted = { ...emptyJournalEntry(), id: '1', account_name: 'Rent' };
  const latest = {
    document_series: 'N',
    entries: [
      { ...posted, account: RAVI, debit: 5 },
      { ...posted, account: RENT, credit: 5 },
    ],
  } as unknown as AccountingVoucher;
  const series = [{ id: 'N', accounting_transaction_type: 'J' }] as unknown as DocumentSeries[];
  // Reads the sheet on each call but never writes to it; only `taken` passes from one call to the
  // next.
  const follow = (taken: TakenFromLatest) => followLatestNote(sheet.value(), latest, series, taken);
  const first = follow({ type: '', series: '', account: '' });
  expect(first.value.voucher).toMatchObject({ document_series: 'N', transaction_type_id: 'J' });
  expect(first.value.rows[1]?.entry).toMatchObject({ account: RENT, name: 'Rent' });
  expect(first.taken).toEqual({ type: 'CNR', series: 'N', account: RENT });
  // A series and an account that the user has chosen stay, however often the type changes.
  sheet.patch({ document_series: 'other' });
  sheet.changeNote({ account: { ...emptyJournalEntry(), account: 'own' } });
  // The second pass gets what the first one reports as taken, so a user's own choice must not be
  // mistaken there for one that was filled in.
  const second = follow(follow(first.taken).taken);
  expect(second.value.voucher.document_series).toBe('other');
  expect(second.value.rows[1]?.entry.account).toBe('own');
});

test('books, series and money accounts choose themselves where there is only one', () => {
  const { voucher } = newVoucher('receipt', 'CNI', undefined);
  const series = (id: string, book: string) => ({
    id,
    series: id,
    current_number: 1,
    accounting_transaction_type: book,
    transaction_type: '',
    multi_key: '',
  });
  const account = (value: string, typeId: string) => ({ value, label: value, balance: 0, typeId });
  const books = {
    edit: false,
    types: [{ ...RECEIPTS, bank_account_types: ['bank', 'overdraft'] }],
    series: [series('a', 'R'), series('b', 'P')],
    accounts: [account('till', 'cash'), account('one', 'bank'), account('two', 'bank')],
  };
  const choose = (more: Partial<typeof books>, before = voucher) =>
    obviousChoices(before, 'receipt', { ...books, ...more }, undefined);
  expect(choose({})).toMatchObject({
    transaction_type_id: 'R',
    document_series: 'a',
    cash_bank_account: 'till',
  });
  // Two series of book "R" leave nothing obvious, so none is chosen.
  expect(choose({ series: [...books.series, series('c', 'R')] }).document_series).toBe('');
  const bank = {
    ...voucher,
    transaction_type: 'BR' as const,
    transaction_type_id: 'R',
    document_series: 'b',
  };
  // Series "b" belongs to another book and gives way to "a". Two bank accounts fit, so the account
  // stays open.
  expect(choose({}, bank)).toMatchObject({ document_series: 'a', cash_bank_account: '' });
  const withOverdraft = [account('our credit', 'overdraft'), account('one', 'bank')];
  // The overdraft account comes first in the list, yet the type that the book names first wins;
  // the overdraft is taken when it stands alone.
  expect(choose({ accounts: withOverdraft }, bank).cash_bank_account).toBe('one');
  expect(choose({ accounts: withOverdraft.slice(0, 1) }, bank).cash_bank_account).toBe('our credit');
});
