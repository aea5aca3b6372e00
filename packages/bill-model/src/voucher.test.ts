/*
 * Checks voucher entry from the single row to the saved voucher: balancing, the cells that Enter
 * visits, narrations, financial notes, changes of type, and how a saved voucher is opened and
 * summed up. Small helpers fill an empty journal row, so that a test names only the fields it
 * depends on. The one saved receipt near the end serves the last two tests, which copy it where
 * they need another type.
 */
import type { AccountingVoucher, JournalEntry } from '@zarvo/native-contract/books/vouchers/vouchers';
import { expect, test } from 'vitest';
import {
  defaultNoteNarration,
  linesToParticulars,
  particularsToLines,
  rebuildNoteLines,
  splitNoteLines,
} from './financial-note';
import {
  editableVoucherCells,
  emptyJournalEntry,
  emptyVoucher,
  filledJournalEntries,
  prefillVoucherRow,
  voucherHeaderNarration,
  voucherTotals,
} from './voucher';
import { applyVoucherChange, typeFromBook, voucherToForm } from './voucher-entry';
import { newVoucherTarget, voucherListTypes, voucherSummary } from './voucher-summary';

const row = (fields: Partial<JournalEntry>): JournalEntry => ({ ...emptyJournalEntry(), ...fields });
/**
 * Both helpers set an account, since filledJournalEntries and voucherHeaderNarration pass over
 * rows without one.
 */
const debit = (amount: number, narration = '') => row({ account: 'd', debit: amount, narration });
const credit = (amount: number, narration = '') => row({ account: 'c', credit: amount, narration });

test('a new journal row balances the others to the paisa and goes on with their narration', () => {
  // The debits are 10 and 20 paise, so the new row gets a credit of 30 paise, exactly 0.3, where
  // plain addition would give 0.30000000000000004. The narration just above is blank, so the
  // search goes on up to 'Rent'.
  expect(prefillVoucherRow([debit(0.1, 'Rent'), debit(0.2, ' '), row({})], 2)).toEqual(
    row({ credit: 0.3, narration: 'Rent' }),
  );
  // 10010 less 4005 paise leaves 6005 in debit, hence the credit of 60.05. A narration that the
  // row already has is kept.
  expect(prefillVoucherRow([debit(100.1), credit(40.05), row({ narration: 'Own' })], 2)).toEqual(
    row({ credit: 60.05, narration: 'Own' }),
  );
  // The last row has neither account nor amount, so four rows count as 3.
  expect(voucherTotals([debit(0.1), debit(0.2), credit(0.3), row({ narration: 'x' })])).toEqual({
    rows: 3,
    debit: 0.3,
    credit: 0.3,
    difference: 0,
  });
  // A row needs both an account and an amount above zero: the second row here has neither, and the
  // third lacks the account.
  expect(filledJournalEntries([debit(1), row({ narration: 'x' }), row({ debit: 5 })])).toEqual([debit(1)]);
});

test('Enter skips the side that a row does not use', () => {
  const columns = ['account', 'debit', 'credit', 'cheque', 'chequeDate'].map(key => ({ key }));
  // The credit rules out the debit cell, and without a cheque number there is no date to visit.
  expect(editableVoucherCells(credit(5), columns)).toEqual(['account', 'credit', 'cheque']);
  // A proposed amount leaves both sides open, whichever side it stands on.
  for (const proposed of [credit(5), debit(5)]) {
    expect(editableVoucherCells(proposed, columns, true)).toEqual(['account', 'debit', 'credit', 'cheque']);
  }
  // With both amounts zero neither side is skipped, and the cheque number brings in its date, so
  // all five cells are visited.
  expect(editableVoucherCells(row({ cheque_number: '12' }), columns)).toHaveLength(5);
});

test('the header narration follows the row it was taken from', () => {
  const saved = [
    { id: 'a', narration: 'Rent' },
    { id: 'b', narration: 'Power' },
  ];
  const rows = [
    row({ id: 'a', account: 'x', narration: 'Rent' }),
    row({ id: 'b', account: 'y', narration: 'Light' }),
  ];
  // 'Power' is found on saved row b, so the present text of row b is taken, not that of the first
  // row.
  expect(voucherHeaderNarration(rows, 'Power', saved)).toBe('Light');
  // No saved row has this text, so it counts as the voucher's own and stays.
  expect(voucherHeaderNarration(rows, 'Typed by itself', saved)).toBe('Typed by itself');
  expect(voucherHeaderNarration(rows)).toBe('Rent');
});

test('a financial note keeps its amount and changes sides with its type', () => {
  const issued = rebuildNoteLines('CNI', [], {
    party: row({ account: 'p' }),
    account: row({ account: 'a' }),
    amount: 500,
  });
  expect(issued).toMatchObject([
    { account: 'p', debit: 0, credit: 500 },
    { account: 'a', debit: 500, credit: 0 },
  ]);
  // The lines were built as CNI, which the last argument says. No field is changed, yet the 500
  // moves to the other side of both lines.
  expect(rebuildNoteLines('CNR', issued, {}, 'CNI')).toMatchObject([
    { account: 'p', debit: 500, credit: 0 },
    { account: 'a', debit: 0, credit: 500 },
  ]);
  const empty = [row({}), row({})];
  // Lines without amounts give no hint by side; the first is then the party and the second the
  // account.
  expect(splitNoteLines('DNI', empty)).toEqual({ party: empty[0], account: empty[1], amount: 0 });
});

test('particulars are nine lines, and a note without a narration speaks through them', () => {
  // Both \r\n and a lone \r end a line, and empty lines fill the list up to nine.
  expect(particularsToLines('a\r\nb\rc')).toEqual(['a', 'b', 'c', '', '', '', '', '', '']);
  expect(particularsToLines('x\n'.repeat(12))).toHaveLength(9);
  expect(linesToParticulars(['x ', '', ''])).toBe('x');
  // A narration of spaces counts as none, so the trimmed particulars stand in; the next case has
  // neither and falls back on the number.
  expect(defaultNoteNarration('DNR', ' ', '\n Short weight\n', '17')).toBe('Short weight');
  expect(defaultNoteNarration('DNR', '', '', ' 17 ')).toBe('Dr.Note.No. 17');
  expect(defaultNoteNarration('CNI', '', '')).toBe('');
});

const book = { id: 'book', description: 'Cash', cash_account_type: '', bank_account_type: '' };

test('a voucher takes the type that its book has for the mode', () => {
  const types = typeFromBook({ ...book, voucher_types: ['CR', 'BR'] }, 'Bank');
  // BR is found by the mode, although CR stands first in the book.
  expect(types).toEqual({ transaction_type_id: 'book', transaction_type: 'BR', payment_mode: 'Bank' });
  // A book with no bank type cannot serve the mode asked for, so the mode gives way to the book.
  expect(typeFromBook({ ...book, voucher_types: ['CR'] }, 'Bank').payment_mode).toBe('Cash');
  // JV decides the mode even though CR would fit the Cash that was asked for.
  expect(typeFromBook({ ...book, voucher_types: ['CR', 'JV'] }, 'Cash').payment_mode).toBe('JV');
});

test('a change of type never loses what was typed', () => {
  const state = (type: 'BR' | 'JV', entries: JournalEntry[]) => ({
    voucher: { ...emptyVoucher('2025-06-01'), transaction_type: type },
    entries,
    transitionError: '',
  });
  // The amount 5 moves from credit to debit, the side on which a payment's rows carry it.
  expect(applyVoucherChange(state('BR', [credit(5)]), { transaction_type: 'BP' }).entries[0]).toMatchObject({
    debit: 5,
    credit: 0,
  });
  // A cash voucher has no place for the cheque number, so the change is refused: the state comes
  // back as it was, with only the error set.
  const cheque = state('BR', [row({ cheque_number: '12' })]);
  expect(applyVoucherChange(cheque, { transaction_type: 'CR' })).toEqual({
    ...cheque,
    transitionError: 'Remove the cheque details before changing to a cash or journal entry.',
  });
  expect(applyVoucherChange(state('JV', [credit(5)]), { transaction_type: 'CP' }).transitionError).toBe(
    'This journal has credit entries. Remove those entries before changing to a payment.',
  );
});

const entry = {
  id: '',
  narration: '',
  subaccount: '',
  subaccount_name: '',
  category_id: '',
  company_name: '',
};
/**
 * The bank's debit of 100 balances 60 and 40. The last account has no name, which shows the
 * fallback of each reader: 'Saved account' in the form, the id in the summary.
 */
const receipt: AccountingVoucher = {
  id: 'v',
  voucher_type: 'BR',
  voucher_number: 'R1',
  series: 'R',
  series_number: 1,
  voucher_date: '2025-06-01 00:00:00',
  mode: 'Bank',
  narration: '',
  adjustment_type: '',
  external_reference: '',
  external_reference_date: '',
  note_description: '',
  cheque_number: '12',
  cheque_date: '2025-06-02',
  document_series: 'series',
  entries: [
    { ...entry, account: 'bank', account_name: 'Bank', debit: 100, credit: 0 },
    { ...entry, account: 'a', account_name: 'A', debit: 0, credit: 60 },
    { ...entry, account: 'b', account_name: '', debit: 0, credit: 40 },
  ],
};

test('a saved receipt opens with its bank in the header and its cheque on the rows', () => {
  const series = { id: 'series', series: 'R', current_number: 2, transaction_type: '', multi_key: '' };
  const form = voucherToForm(
    receipt,
    [{ ...series, accounting_transaction_type: 'book' }],
    new Map([['a', 'Anil']]),
  );
  // The name from the map, 'Anil', goes before the saved 'A'. toMatchObject ignores extra fields
  // but compares the length of arrays, so the bank's entry must not remain among the rows.
  expect(form).toMatchObject({
    hoaAccount: { id: 'bank', name: 'Bank' },
    voucher: {
      cash_bank_account: 'bank',
      transaction_type_id: 'book',
      transaction_date: '2025-06-01',
      journal_entries: [
        { account: 'a', name: 'Anil', credit: 60, cheque_number: '12' },
        { account: 'b', name: 'Saved account', credit: 40 },
      ],
    },
  });
});

test('a saved voucher says who paid', () => {
  expect(voucherSummary(receipt)).toEqual({
    purpose: 'receipt',
    debit: 100,
    credit: 100,
    difference: 0,
    amount: 100,
    parties: [
      { id: 'a', name: 'A' },
      { id: 'b', name: 'b' },
    ],
    cashSide: [{ id: 'bank', name: 'Bank' }],
  });
  // The entries are the same, but a journal has no cash side to tell parties by, so both lists are
  // empty.
  expect(voucherSummary({ ...receipt, voucher_type: 'JV' })).toMatchObject({ parties: [], cashSide: [] });
  // CNR makes the JV a note, while SIN leaves it a plain journal.
  expect([voucherListTypes('JV', 'CNR'), voucherListTypes('JV', 'SIN')]).toEqual(['CNI,CNR', 'JV']);
  expect(newVoucherTarget('JV', 'CNR').search).toEqual({ type: 'note', note: 'CNR' });
});
