/*
 * Checks the ledgers that accountRows builds from saved vouchers and invoices: opening, running
 * balance, the accounts on the other side and the narration. Amounts are typed in rupees and read
 * back in paise, so a debit of 30 is 30_00. The first test also holds the sums of otherSide
 * against the same postings.
 */
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { readWritten } from '../../testing/read-written';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import { saveVoucher, type VoucherDraft } from '../sample/save-voucher';
import { Change } from '../writing/change';
import { accountRows } from './account-rows';
import { otherSide } from './other-side';

test("a ledger runs from its opening, and the other side names each entry's accounts", () => {
  const { database, masters } = openSample();
  const name = (id: string) =>
    value<string>(database, 'SELECT display_name FROM accounts_master WHERE id = ?', id);
  const change = new Change(database);
  const [rent = '', salaries = ''] = masters.expenses;
  const { cash } = masters;
  const save = (type: 'CR' | 'CP' | 'JV', date: string, rows: VoucherDraft['rows']) =>
    saveVoucher(change, masters, { type, date, rows });
  change.update('accounts_master', cash, { opening_balance: 100_00, opening_balance_type: 'credit' });
  save('CP', '2025-05-03', [{ account: rent, debit: 30 }]);
  // Saved after the May payment but dated before it. It falls into the opening of May: 250_00
  // received less 100_00 in credit gives 150_00.
  save('CR', '2025-04-02', [{ account: salaries, credit: 250 }]);
  save('JV', '2025-05-03', [
    { account: rent, debit: 5 },
    { account: salaries, debit: 2 },
    { account: cash, credit: 7 },
  ]);

  const may = { start: '2025-05-01', end: '2025-05-31' };
  const [ledger, ofRent] = accountRows(database, [cash, rent], may);
  // Cash pays 30_00 and 7_00, so 150_00 falls to 120_00 and then 113_00.
  expect(ledger).toMatchObject({ opening: 150_00, debit: 0, credit: 37_00, closing: 113_00 });
  expect(
    ledger?.rows.map(row => [row.document_type, row.book_reference, row.particulars, row.balance]),
  ).toEqual([
    ['CP', 'PV-1', name(rent), 120_00],
    ['JV', 'J-1', `${name(rent)} + 1`, 113_00],
  ]);
  // Rent is debited with 30_00 and 5_00, so its balance runs to 35_00.
  expect(ofRent?.rows.map(row => [row.particulars, row.balance])).toEqual([
    [name(cash), 30_00],
    // Salaries stand on its own side.
    [name(cash), 35_00],
  ]);
  const fields = { name: 'account.display_name', paid: 'row.payment' };
  const { lines, moved } = otherSide(database, cash, may, fields);
  // Closing less opening, 113_00 - 150_00; the three amounts paid below add up to the same 37_00.
  expect(moved).toBe(-37_00);
  expect(recordsOfDays(readWritten(lines))).toMatchObject([
    { name: name(rent), paid: 30_00 },
    { name: name(rent), paid: 5_00 },
    { name: name(salaries), paid: 2_00 },
  ]);
});

test('what has no narration is told by the name and number of its document', () => {
  const { database, masters } = openSample();
  const change = new Change(database);
  const [party] = masters.customers;
  const [item] = masters.items;
  if (!party || !item) throw new Error('The sample has no parties or items.');
  const [batch] = item.batches;
  const lines = [{ item, rate: 100, units: 1, gst_rate: 0, ...(batch && { batch }) }];
  // All five documents get the same number of the party, so the expected texts show which kinds
  // are named by it and which by the shop's own.
  const paper = { date: '2025-06-02', party, number: 'INV/7680' };
  for (const type of ['SIN', 'PIN', 'SR'] as const) {
    saveInvoice(change, masters, { ...paper, type, payment: 'credit', lines });
  }
  for (const type of ['CNI', 'CNR'] as const) {
    saveInvoice(change, masters, { ...paper, type, amounts: [{ name: 'Less', amount: 9, tax_rate: 0 }] });
  }
  // The cheque number is written once the voucher is saved, and the ledger reads it from there.
  const pay = (cheque_number: string, narration = '') => {
    const rows = [{ account: party.account, debit: 5 }];
    const voucher = saveVoucher(change, masters, { type: 'BP', date: paper.date, narration, rows });
    change.update('journal_master', voucher, { cheque_number });
  };
  // Six digits make a cheque, while "UPI" stands as it is. "Advance" gets its cheque appended; the
  // last narration already tells the number, so nothing is added.
  pay('100201');
  pay('UPI');
  pay('100202', 'Advance');
  pay('100203', 'Advance by 100203');

  const june = { start: '2025-06-01', end: '2025-06-30' };
  const [ledger] = accountRows(database, [party.account], june);
  expect(ledger?.rows.map(({ narration }) => narration)).toEqual([
    ...['Sale P-1', 'Purchase INV/7680', 'Sales return PSR-1', 'Credit note CNI-1', 'Credit note INV/7680'],
    ...['Cheque 100201', 'UPI', 'Advance · Cheque 100202', 'Advance by 100203'],
  ]);
});
