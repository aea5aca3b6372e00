/*
 * Feeds vouchers and notes with one thing wrong at a time to the two checks and compares the first
 * problem found. The base receipt, journal and note are complete, so a case only states what
 * differs from them. Voucher cases also name the field to go to, since the index in it must match
 * the row on the form.
 */
import type { AccountingVoucherBody, JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { expect, test } from 'vitest';
import { emptyJournalEntry, emptyVoucher } from './voucher';
import { checkNote, validateVoucher } from './voucher-checks';

/**
 * Has an account but no amount until a case gives one, so that row({}) gets past the account check
 * and fails on the amount.
 */
const row = (fields: Partial<JournalEntry>): JournalEntry => ({
  ...emptyJournalEntry(),
  account: 'a',
  ...fields,
});
/**
 * Untouched rows are skipped but still counted: after this one, the faulty row is reported as
 * 'Entry 2' with index 1.
 */
const blank = emptyJournalEntry();
const receipt: AccountingVoucherBody = {
  ...emptyVoucher('2025-06-01'),
  transaction_type_id: 'book',
  document_series: 'series',
  cash_bank_account: 'cash',
};
/**
 * The empty cash account stays in the passing journal case too, which shows that a journal needs
 * none.
 */
const journal: AccountingVoucherBody = { ...receipt, transaction_type: 'JV', cash_bank_account: '' };
const limit = 'enter an amount within the permitted limit and with at most two decimal places.';

// The sums are chosen for floating point: 0.1 + 0.2 is not exactly 0.3 there, yet that journal has
// to balance, while 500 against 499.99 must not.
test.each<[string, AccountingVoucherBody, JournalEntry[], string | undefined, string?]>([
  ['no series', { ...receipt, document_series: '' }, [], 'Select a voucher series.', 'document_series'],
  [
    'no cash account',
    { ...receipt, cash_bank_account: '' },
    [],
    'Select the cash or bank account.',
    'hoaAccount',
  ],
  ['nothing entered', receipt, [blank], 'Add at least one account and amount.', 'entry-account-0'],
  [
    'no account',
    receipt,
    [blank, row({ account: '', credit: 5 })],
    'Entry 2: select an account.',
    'entry-account-1',
  ],
  ['no amount', receipt, [row({})], 'Entry 1: enter an amount greater than zero.', 'entry-credit-0'],
  [
    'both sides',
    journal,
    [row({ debit: 1, credit: 1 })],
    'Entry 1: enter an amount in either Debit or Credit, not both.',
    'entry-debit-0',
  ],
  ['half a paisa', receipt, [row({ credit: 10.005 })], `Entry 1: ${limit}`, 'entry-credit-0'],
  ['the largest amount', receipt, [row({ credit: 1e12 })], undefined],
  ['an amount too large', receipt, [row({ credit: 1e12 + 0.01 })], `Entry 1: ${limit}`, 'entry-credit-0'],
  ['paise on a large amount', receipt, [row({ credit: 123456789012.35 })], undefined],
  [
    'a journal out by a paisa',
    journal,
    [row({ debit: 500 }), row({ credit: 499.99 })],
    'Balance the debit and credit amounts before saving.',
    'entry-debit-0',
  ],
  [
    'a journal of tenths',
    journal,
    [row({ debit: 0.1 }), row({ debit: 0.2 }), row({ credit: 0.3 })],
    undefined,
  ],
])('%s', (_about, voucher, entries, message, field) => {
  expect(validateVoucher(voucher, entries)).toEqual(message ? { message, field } : null);
});

// Two account rows pass on a new receipt, but a saved one may hold only one.
test('an edited receipt stays one voucher', () => {
  const rows = [row({ credit: 5 }), row({ credit: 6 })];
  expect(validateVoucher(receipt, rows)).toBeNull();
  expect(validateVoucher(receipt, rows, true)?.field).toBe('entry-account-0');
});

test.each([
  ['CNR', { partyNumber: ' ' }, {}, "Enter the party's note number."],
  ['CNR', { partyDate: '2025-06-02' }, {}, "The party's note cannot be dated after the day it was received."],
  ['CNI', { partyNumber: '' }, {}, undefined],
  ['CNI', {}, { party: blank }, 'Choose the party the note is issued to.'],
  ['CNI', {}, { account: row({ account: 'p' }) }, 'The note account must differ from the party.'],
  ['CNI', {}, { amount: 0 }, 'Enter the note amount.'],
  ['CNI', {}, { amount: 10.005 }, 'Enter an amount with at most two decimal places.'],
])('a note %s with %o and %o', (type, dates, changes, message) => {
  // The overrides are spread last, so a case replaces a whole row, such as the account 'n' by the
  // party's own 'p'.
  const note = { party: row({ account: 'p' }), account: row({ account: 'n' }), amount: 5, ...changes };
  const given = { date: '2025-06-01', partyNumber: '17', partyDate: '2025-05-30', ...dates };
  expect(checkNote(type, note, given)?.message).toBe(message);
});
