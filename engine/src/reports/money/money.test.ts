/*
 * Checks the money reports through their addresses, against books made up for the purpose. busyDay
 * puts bills, vouchers and a credit note on a single day, and three of the tests read the same day
 * through different reports, so a change to it alters what they all expect. The last test makes
 * its own payments, spread over three months, to follow a balance from one span to the next.
 */
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { CashBookEntry } from '@zarvo/native-contract/books/reports/money/cash-book';
import {
  type DayBookVariant,
  dayBookEntries,
  type FourColumnDayBook,
} from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import { run, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { expectBooksToAgree } from '../../../testing/agreeing-books';
import { sampleShop } from '../../../testing/sample-shop';
import { type BillToType, type InvoiceDraft, saveInvoice } from '../../sample/save-invoice';
import { saveVoucher, type VoucherDraft } from '../../sample/save-voucher';
import { Change } from '../../writing/change';

const JUNE = 'start_date=2025-06-01&end_date=2025-06-30';

/** A shop with a second till, and a day on which its money went every way. */
function busyDay() {
  const shop = sampleShop();
  const { database, masters } = shop;
  const change = new Change(database);
  const cashType = String(value(database, "SELECT id FROM account_types WHERE name = 'Cash'"));
  // The name matters: Cash sorts before Till, so a report asked for no account takes Cash.
  const till = change.insert('accounts_master', { display_name: 'Till', account_type: cashType });
  const [first, second] = masters.customers;
  const [item] = masters.items;
  if (!first || !second || !item) throw new Error('The sample has no parties or items.');
  change.update('accounts_master', first.account, { display_name: 'Ravi' });
  change.update('accounts_master', second.account, { display_name: 'Sita' });
  const [rent = ''] = masters.expenses;
  const { bank, cash, charges } = masters;
  // Takes the 100.2 of the goods down to a bill of 100, which leaves a Round Off line to be
  // followed through each book.
  const down = { charge: charges.roundDown, amount: 0.2 };
  const [batch] = item.batches;
  const goods = { item, rate: 100.2, units: 1, gst_rate: 0, ...(batch && { batch }) };
  // It calls bill, which is declared below, so the first sale has to come after that.
  const sale = (payment: BillToType['payment'], party = first) =>
    bill({ type: 'SIN', date: '2025-06-02', payment, party, lines: [goods, down] });
  const bill = (draft: InvoiceDraft) => saveInvoice(change, masters, draft);
  const voucher = (type: VoucherDraft['type'], rows: VoucherDraft['rows']) =>
    saveVoucher(change, masters, { type, date: '2025-06-02', rows });

  // The order of saving shows in the results: documents that are not summed are expected in this
  // order, and the card sale, as the fourth, becomes P-4.
  sale('cash');
  sale('credit');
  sale('credit', second);
  sale('card');
  sale('cash', second);
  voucher('CR', [{ account: first.account, credit: 50 }]);
  // Sixty in cash and forty into the bank, for one bill and another.
  voucher('JV', [
    { account: cash, debit: 60 },
    { account: bank, debit: 40 },
    { account: first.account, credit: 45 },
    { account: second.account, credit: 55 },
  ]);
  // The till gets what the rent left.
  voucher('JV', [
    { account: till, debit: 30 },
    { account: rent, debit: 7 },
    { account: cash, credit: 37 },
  ]);
  // Cash that goes into the bank: a payment in the cash book and a deposit in the bank book.
  voucher('CP', [{ account: bank, debit: 12 }]);
  bill({
    type: 'CNI',
    date: '2025-06-02',
    party: first,
    amounts: [{ name: 'Less', amount: 9, tax_rate: 0 }],
  });
  return { ...shop, till };
}

test('cash stands outside and all else inside, whatever a document moves at once', async () => {
  const { books, database } = busyDay();
  const linesOf = async (variant: DayBookVariant) => {
    const address = `financial-reports/four-column-day-book?${JUNE}&variant=${variant}`;
    const { data }: { data: FourColumnDayBook } = await books.read(address);
    expect(data.show_cash_balances).toBe(variant !== 'bills');
    // A zero is shown as a dash, so each line reads as name, receipt, credit, debit, payment.
    return dayBookEntries(data).map(({ account_name, receipt, credit, debit, payment }) =>
      [account_name, ...[receipt, credit, debit, payment].map(amount => amount || '-')].join(' '),
    );
  };
  // Two credit sales of 100 become one set of lines: each party keeps its own 100, while Sales
  // adds up to 200.4 and Round Off to 0.4.
  const creditSales = ['Ravi - - 100 -', 'Sita - - 100 -', 'Sales - 200.4 - -', 'Round Off - - 0.4 -'];
  const cashSale = ['Sales 100.2 - - -', 'Round Off - - - 0.2'];
  const cardSale = ['Canara Bank - - 100 -', 'Sales - 100.2 - -', 'Round Off - - 0.2 -'];
  // The first journal brings 60 in cash. Ravi's 45 is covered first, which leaves 15 for Sita; the
  // other 40 of Sita's 55 stand inside, against the 40 in the bank. In the second, 30 moves
  // between two cash accounts and shows on both sides, as a receipt from Cash and a payment to
  // Till.
  const vouchers = [
    'Ravi 50 - - -',
    'Canara Bank - - 40 -',
    'Ravi 45 - - -',
    'Sita 15 40 - -',
    'Till - - - 30',
    'Rent - - - 7',
    'Cash 30 - - -',
    'Canara Bank - - - 12',
  ];
  const note = ['Ravi - 9 - -', 'Other Expenses - - 9 -'];
  // Cash sales are summed here, 200.4 less 0.4, and so are credit sales. The card sale is neither
  // cash nor owed and stands by itself.
  expect(await linesOf('standard')).toEqual([
    ...['Sales 200.4 - - -', 'Round Off - - - 0.4'],
    ...[...creditSales, ...cardSale, ...vouchers, ...note],
  ]);
  // Nothing is summed in this variant, so the two cash sales stand apart with the card sale
  // between them, as they were saved. Credit sales and the note are left out.
  expect(await linesOf('cash')).toEqual([...cashSale, ...cardSale, ...cashSale, ...vouchers]);
  expect(await linesOf('bills')).toEqual([...creditSales, ...note]);
  expectBooksToAgree(database, '2025-06-01');
});

test('the cash book names each account on the other side, and the bank book has one line for each movement', async () => {
  const { database, books, till } = busyDay();
  const cashBook = async (account = '') => {
    const { data } = await books.read(`financial-reports/cash-book?${JUNE}&account=${account}`);
    return recordsOfDays<CashBookEntry>(data.entries).map(entry =>
      [entry.voucher_type, entry.account_name, entry.receipt, entry.payment].join(' '),
    );
  };
  // The party is not named on a cash sale: the other side of the cash is Sales, less what was
  // rounded off.
  const sale = ['SIN Sales 100.2 0', 'SIN Round Off 0 0.2'];
  expect(await cashBook()).toEqual([
    ...[...sale, ...sale, 'CR Ravi 50 0', 'JV Ravi 45 0', 'JV Sita 15 0'],
    ...['JV Till 0 30', 'JV Rent 0 7', 'CP Canara Bank 0 12'],
  ]);
  // From the till's side the second journal is a single receipt of 30 from Cash; the rent was paid
  // out of the other account.
  expect(await cashBook(till)).toEqual(['JV Cash 30 0']);
  await expect(cashBook('gone')).rejects.toThrow('meanwhile');
  // Written straight into the table, to give the bank book a cheque number to show.
  run(database, "UPDATE journal_master SET cheque_number = '100201' WHERE voucher_type = 'CP'");
  const { data: bankBook } = await books.read(`financial-reports/bank-book?${JUNE}`);
  // The journal has two accounts across from the bank, so its line names Ravi and counts one more.
  expect(bankBook.entries).toMatchObject([
    { particulars: 'Sales', narration: 'Sale P-4', deposit: 100, withdrawal: 0 },
    { particulars: 'Ravi + 1', narration: '', deposit: 40, withdrawal: 0 },
    { particulars: 'Cash', narration: '', cheque_number: '100201', deposit: 12, withdrawal: 0 },
  ]);

  const { data } = await books.read(`financial-reports/journal-book?${JUNE}&class=journals`);
  // Both journals fall on one day and come back as a single record with a list for each column:
  // four rows of J-1, then three of J-2.
  expect(data.rows).toMatchObject([
    {
      voucher_number: ['J-1', 'J-1', 'J-1', 'J-1', 'J-2', 'J-2', 'J-2'],
      account_name: ['Cash', 'Canara Bank', 'Ravi', 'Sita', 'Till', 'Rent', 'Cash'],
    },
  ]);
});

test('what a party paid in cash leaves out what went into the bank', async () => {
  const { books } = busyDay();
  const { data } = await books.read(`financial-reports/receipts-payments?${JUNE}&direction=receipt`);
  // Ravi paid 50 by receipt and 45 through the journal, which makes 95. Sita's 55 counts for 15,
  // as 40 went into the bank. The cash sales add nothing, since their cash stands against Sales.
  expect(data).toMatchObject({
    cash_account_name: 'Cash, Till',
    entries: [
      { account_name: 'Ravi', amount: 95 },
      { account_name: 'Sita', amount: 15 },
    ],
  });
  const paid = await books.read(`financial-reports/receipts-payments?${JUNE}&direction=payment`);
  // The day's cash payments went to the till, the rent and the bank, none of which is a party.
  expect(paid.data.entries).toEqual([]);
});

test('cash is told by day and by month, each from where the last one ended', async () => {
  const { database, masters, books } = sampleShop();
  const [account = ''] = masters.expenses;
  const pay = (date: string, debit: number) =>
    saveVoucher(new Change(database), masters, { type: 'CP', date, rows: [{ account, debit }] });
  // Lies before the period and shows up just as its opening balance of 1, on the credit side.
  pay('2025-05-31', 1);
  pay('2025-06-30', 10);
  pay('2025-06-30', 5);
  pay('2025-07-02', 100);
  const { data } = await books.read(
    'financial-reports/cash-balance-breakup?start_date=2025-06-15&end_date=2025-07-31',
  );
  // The same figures serve for the day and the month, as July has one payment: 16 and 100 make
  // 116.
  const last = { opening_balance: 16, payments: 100, closing_balance: 116, closing_balance_is_credit: true };
  // Both payments of 30 June fall into one day of 15, and June closes at 1 + 15 = 16 even though
  // the period starts in the middle of the month.
  expect(data).toMatchObject({
    opening_balance: 1,
    total_payments: 115,
    closing_balance: 116,
    days: [
      { date: '2025-06-30', opening_balance: 1, payments: 15 },
      { date: '2025-07-02', ...last },
    ],
    months: [
      { month: '2025-06', closing_balance: 16 },
      { month: '2025-07', ...last },
    ],
  });
});
