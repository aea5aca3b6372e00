/*
 * Tests how a NoteSheet keeps type, party, payment, taxes and dates in step. Every test drives a
 * real sheet through its methods and reads the result from its value. The company's state is 37,
 * so a party of state 36 brings IGST and one of 37 brings CGST and SGST.
 */
import { setNoteLineTax, setNoteLineTotal } from '@zarvo/bill-model/note-lines';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { beforeEach, expect, test } from 'vitest';
import { blankAddress } from '~/masters/account-addresses';
import { sampleAccount } from '~/masters/testing/sample-account';
import { partyOptions } from '../bill-party';
import type { NoteType } from './note-books';
import { filledIn } from './note-changes';
import { NoteSheet } from './note-sheet';
import { blankNote, noteToSend, noteValue } from './note-value';

const type = (id: string, invoice_type: NoteType['invoice_type']): NoteType => ({
  ...{ id, invoice_type, description: id, account: `${id} account`, cash_account: 'cash' },
  ...{ item_categories: [], trade_channel: '' },
});
const book = (id: string, transaction_type: string): DocumentSeries => ({
  ...{ id, transaction_type, series: id, current_number: 1, multi_key: '' },
  accounting_transaction_type: '',
});
/**
 * One book for issued notes but two for received ones: the first can be filled in by itself, the
 * second has to be left open.
 */
const books = {
  types: [type('issued', 'CNI'), type('received', 'CNR'), type('sale', 'OSL')],
  series: [book('I1', 'issued'), book('R1', 'received'), book('R2', 'received'), book('S1', 'sale')],
};
/**
 * Builds the option through partyOptions, so the tests select a party in the form that the lookup
 * gives.
 */
const party = (id: string, state_code: string) => {
  const address = { ...blankAddress, id: 'home', account: id, state_code };
  const [option] = partyOptions([sampleAccount({ id, display_name: id, addresses: [address] })]);
  if (!option) throw new Error('An account has no option');
  return option;
};

let sheet: NoteSheet;
/**
 * Read anew on each call, since a change to the sheet shows only in its next value.
 */
const note = () => sheet.value().note;
const firstLine = () => sheet.value().lines[0]?.item;

/**
 * Starts a sheet as for a new note: it learns the books and the company's state, then gets its
 * defaults. A test that needs another type calls this again, which replaces the sheet made before
 * it.
 */
function begin(invoiceType: 'CNI' | 'OSL'): void {
  sheet = new NoteSheet(noteValue(blankNote(invoiceType)), () => undefined);
  sheet.know({ ...books, companyState: '37' });
  sheet.fill(value => filledIn(value, { edit: false, books, lastTypeId: '', selfDetails: 'self' }));
}

beforeEach(() => begin('CNI'));

test('type, book and accounts of a new note are what there is only one of, and change with its type', () => {
  expect(note()).toMatchObject({
    ...{ document_series: 'I1', debit_account: 'issued account', credit_account: '' },
    self_details_id: 'self',
  });
  sheet.selectParty(party('ravi', '37'));
  expect(note()).toMatchObject({ debit_account: 'issued account', credit_account: 'ravi' });
  // With the type the party moves to the debit side, and the book is emptied because there are two
  // to choose from.
  sheet.chooseType(type('received', 'CNR'));
  expect(note()).toMatchObject({
    ...{ invoice_type: 'CNR', document_series: '' },
    ...{ debit_account: 'ravi', credit_account: 'received account' },
  });
});

test('the party’s side follows how the note is paid', () => {
  sheet.selectParty(party('ravi', '37'));
  sheet.setPaymentMode('cash');
  expect(note().credit_account).toBe('cash');
  // Card has no account to post to until the settlement account is chosen.
  sheet.setPaymentMode('card');
  expect(note().credit_account).toBe('');
  sheet.setSettlement('bank');
  expect(note()).toMatchObject({ settlement_account: 'bank', credit_account: 'bank' });
  // Back on credit, the settlement account is dropped and the party's own account returns.
  sheet.setPaymentMode('credit');
  expect(note()).toMatchObject({ settlement_account: '', credit_account: 'ravi' });
});

test('every line is worked out again when the party’s state or the user changes the tax', () => {
  // A total of 118 at 18% is 100 before tax, so the tax is 18 in one part or 9 in each of two.
  sheet.updateLine('line-1', (line, isIgst) => setNoteLineTotal({ ...line, tax_rate: 18 }, 118, isIgst));
  sheet.selectParty(party('sai', '36'));
  expect(firstLine()).toMatchObject({ igst_amount: 18, cgst_amount: 0, net_amount: 118 });
  sheet.setIgst(false);
  expect(firstLine()).toMatchObject({ igst_amount: 0, cgst_amount: 9, net_amount: 118 });
  sheet.setIgst(true);
  // A party without a state is taxed as one of the same state, even after IGST was chosen by hand.
  sheet.selectParty(party('counter', ''));
  expect(note().is_igst).toBe(false);
  sheet.setIgst(true);
  sheet.clearParty();
  expect(note()).toMatchObject({ is_igst: false, credit_account: '', party: { state_code: '37' } });
});

test('a wrong party of another state on the way to the right one leaves the taxes as they were typed', () => {
  sheet.selectParty(party('ravi', '37'));
  sheet.updateLine('line-1', line => setNoteLineTotal({ ...line, tax_rate: 18 }, 118, false));
  sheet.updateLine('line-1', line => setNoteLineTax(line, 'cgst', 9.01));
  sheet.selectParty(party('sai', '36'));
  sheet.clearParty();
  sheet.selectParty(party('ravi', '37'));
  expect(firstLine()).toMatchObject({ cgst_amount: 9.01, net_amount: 118.01 });
});

test('another sale takes a customer by name, whose GSTIN tells the state', () => {
  begin('OSL');
  sheet.selectParty(party('sai', '36'));
  // Typing a name lets go of the saved account and its state, and the company's state takes over.
  sheet.typePartyName('Raju');
  expect(note()).toMatchObject({ is_igst: false, party: { name: 'Raju', account_id: '', state_code: '37' } });
  // The first two digits, 36, give the state and with it IGST.
  sheet.patchParty({ gstin: '36ABCDE1234F1Z5' });
  expect(note()).toMatchObject({ is_igst: true, party: { name: 'Raju', state_code: '36' } });
  // The user's choice of tax has to outlast a change to the party that doesn't touch the state.
  sheet.setIgst(false);
  sheet.patchParty({ place: 'Nalgonda' });
  expect(note().is_igst).toBe(false);
});

test('due and delivery date go with the note’s, and an issued note is sent without the day it came', () => {
  // The second date is earlier than the first, so the dates are shown to follow backwards as well
  // as forwards.
  for (const invoice_date of ['2030-01-02', '2029-01-02']) {
    sheet.setDates({ invoice_date });
    expect(note()).toMatchObject({ due_date: invoice_date, delivery_date: invoice_date });
  }
  // Naming the first line makes it filled, and the sheet adds a blank one after it, which isn't
  // sent.
  sheet.updateLine('line-1', line => ({ ...line, name: 'Rebate' }));
  expect(sheet.value().lines.map(({ key }) => key)).toEqual(['line-1', 'line-2']);
  const sent = noteToSend(sheet.value());
  expect(sent).not.toHaveProperty('posting_date');
  expect(sent.items).toMatchObject([{ name: 'Rebate' }]);
});
