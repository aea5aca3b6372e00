/*
 * Checks the outstanding reports from the books to the answer: most tests write invoices or
 * vouchers into a sample shop, ask for a report by its address and compare the rows. Each test
 * begins with clearedShop, which takes away the openings of customers and suppliers and returns
 * short functions for posting entries and asking for reports. Openings and other figures in the
 * books are in paise, while voucher drafts and report rows are in rupees, so the tests convert
 * between them.
 */
import type { BillAgeingRow } from '@zarvo/native-contract/books/reports/outstanding/bill-ageing';
import type { CashDiscountRow } from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { nextBooks } from '../../../testing/next-books';
import { sampleShop } from '../../../testing/sample-shop';
import { type TradeDeed, trade } from '../../../testing/trade';
import { yearBounds } from '../../figures/year-bounds';
import { saveInvoice } from '../../sample/save-invoice';
import { saveVoucher, type VoucherDraft } from '../../sample/save-voucher';
import { Change } from '../../writing/change';
import { agedAccounts } from './aged-accounts';

/** A shop whose parties owe nothing yet, and short ways to write into its books. */
function clearedShop() {
  const shop = sampleShop();
  const { database, masters, books } = shop;
  const change = new Change(database);
  // With the area emptied, reports by area fall back on the city and list these parties under
  // TENALI.
  for (const { account } of [...masters.customers, ...masters.suppliers]) {
    change.update('accounts_master', account, { opening_balance: 0, area: '', city: 'Tenali' });
  }
  const [expense = ''] = masters.expenses;
  return {
    ...shop,
    change,
    ask: async (address: string) => {
      // Some reports wrap their rows in an object and others answer with the list itself; the
      // caller gets the list either way.
      const { data } = await books.read(`special-reports/${address}`);
      return data.rows ?? data;
    },
    write: (type: VoucherDraft['type'], date: string, row: VoucherDraft['rows'][number]) =>
      saveVoucher(change, masters, { type, date, rows: [row] }),
    /** What somebody owes us, or we owe him when it is below zero. */
    owe: (account: string, date: string, amount: number) => {
      // The expense account takes the opposite row, so the journal balances: an amount of -11
      // credits the party with 11 and debits the expense with 11.
      const [debit, credit] = amount > 0 ? [amount, 0] : [0, -amount];
      const rows = [
        { account, debit, credit },
        { account: expense, debit: credit, credit: debit },
      ];
      saveVoucher(change, masters, { type: 'JV', date, rows });
    },
  };
}

test('unpaid bills are aged with both days counted, under the area that lists the party', async () => {
  const { books, masters, change, database, ask, write, owe } = clearedShop();
  const [first = '', second = '', third = '', mixed = ''] = masters.customers.map(({ account }) => account);
  const setType = (account: string, name: string) =>
    change.update('accounts_master', account, {
      account_type: value<string>(database, 'SELECT id FROM account_types WHERE name = ?', name) ?? '',
    });
  // The types are set here because they decide which parties a report lists; the mixed one is to
  // be found among the suppliers as well.
  for (const account of [first, second, third]) setType(account, 'Customer');
  setType(mixed, 'Customer - Supplier');
  change.update('accounts_master', first, { area: 'North', opening_balance: 5_00 });
  // Without area and city he has no label, which makes him the party that is left out.
  change.update('accounts_master', third, { city: '' });
  owe(first, '2025-05-02', 100);
  owe(first, '2025-05-03', 40);
  // The 45 clear the opening of 5 and then 40 of the first 100. On 1 June, with both days counted,
  // 60 are left at 31 days and 40 at 30, so they fall into the second and the first range.
  write('CR', '2025-05-20', { account: first, credit: 45 });
  owe(second, '2025-06-01', 7);
  owe(third, '2025-06-01', 9);
  // An advance without a bill leaves 30 in his favour, so he is listed as a supplier and not as a
  // customer. From 2 April to 1 June it is 61 days old and falls into the third range.
  write('CR', '2025-04-02', { account: mixed, credit: 30 });

  const aged = async (choices: string) => {
    const rows: BillAgeingRow[] = await ask(`bill-ageing?as_on_date=2025-06-01&${choices}`);
    return rows.map(row => [
      row.account_id,
      row.area,
      [row.range_1, row.range_2, row.range_3, row.range_4, row.range_5],
      row.closing_balance,
    ]);
  };
  const owing = [
    [first, 'NORTH', [40, 60, 0, 0, 0], 100],
    [second, 'TENALI', [7, 0, 0, 0, 0], 7],
  ];
  // The order of the rows is not what is tested, so they are sorted by area; the empty area comes
  // first.
  const sorted = (rows: unknown[][]) => rows.toSorted((a, b) => String(a[1]).localeCompare(String(b[1])));
  expect(sorted(await aged(''))).toEqual(owing);
  expect(sorted(await aged('include_unassigned=true'))).toEqual([[third, '', [9, 0, 0, 0, 0], 9], ...owing]);
  const leftOut = async (choices: string) =>
    (await books.read(`special-reports/bill-ageing?as_on_date=2025-06-01&${choices}`)).left_out;
  const name = value<string>(database, 'SELECT display_name FROM accounts_master WHERE id = ?', third);
  // He is named only as long as he is missing from the rows.
  expect([await leftOut(''), await leftOut('include_unassigned=true')]).toEqual([name, '']);
  expect(await aged('groups=["TENALI"]')).toEqual([owing[1]]);
  // With all boundaries at 0, debts of any age here end in the last range.
  expect(await aged('groups=["NORTH"]&b1=0&b2=0&b3=0&b4=0')).toEqual([
    [first, 'NORTH', [0, 0, 0, 0, 100], 100],
  ]);
  expect(await aged('party_type=supplier')).toEqual([[mixed, 'TENALI', [0, 0, 30, 0, 0], 30]]);
});

test('book debits are split by the age of what is unpaid', async () => {
  const { masters, change, ask, write, owe } = clearedShop();
  const [{ account: customer } = { account: '' }] = masters.customers;
  const [{ account: supplier } = { account: '' }] = masters.suppliers;
  owe(customer, '2025-05-02', 100);
  owe(customer, '2025-05-03', 40);
  // Taken from the older debt, this leaves 70 at 31 days and 40 at 30.
  write('BR', '2025-05-20', { account: customer, credit: 30 });
  owe(supplier, '2025-05-03', -11);
  const asked = (more: string) =>
    ask(`extended?report=book-debits&start_date=2025-04-01&end_date=2025-06-01&days=30&${more}`);
  const split = { account_id: customer, below: 40, above: 70, closing: 110, last_date: '2025-05-20' };
  expect(await asked('balance=debit')).toMatchObject([split]);
  expect(await asked('balance=credit')).toMatchObject([{ account_id: supplier, below: 11, above: 0 }]);
  // Nobody is in the group of trade debtors until the next step puts the customer there, and then
  // the figures are the same as by type.
  expect(await asked('group_by=account-group')).toEqual([]);
  change.update('accounts_master', customer, { account_group: 'Trade Debtors' });
  expect(await asked('group_by=account-group')).toMatchObject([split]);
});

test('the detailed statement tells sales, receipts and returns apart, by party and by month', async () => {
  const { page, change, ask, write, owe, balance } = clearedShop();
  const bill = await page.plainBill('SIN', '2025-05-10', 1);
  const account = bill.draft.party.account_id;
  await page.save(bill);
  // The price comes from the sample, so the amount of the sale is read back from the ledger.
  const sales = balance(account) / 100;
  write('CR', '2025-05-11', { account, credit: 3 });
  write('BR', '2025-06-11', { account, credit: 4 });
  // This payment and the journal after it are neither sale, receipt nor return. They show up as
  // other debits and credits by party and not at all by month.
  write('CP', '2025-06-12', { account, debit: 5 });
  owe(account, '2025-06-13', -6);
  change.update('accounts_master', account, { representative: 'Ravi' });

  const period = 'start_date=2025-05-01&end_date=2025-06-30&group_by=representative';
  const rows = await ask(`extended?report=outstanding-detail&view=detail&${period}`);
  const trade = { sales, other_debits: 5, cash: 3, bank: 4, sales_returns: 0, other_credits: 6 };
  expect(rows).toMatchObject([{ account_id: account, group_name: 'Ravi', city: 'TENALI', ...trade }]);
  const months = (groups: string[]) =>
    ask(
      `extended?report=outstanding-detail&view=monthly&${period}&groups=${encodeURIComponent(JSON.stringify(groups))}`,
    );
  expect(await months(['RAVI'])).toEqual([
    { month: '2025-05', sales, cash: 3, bank: 0, sales_returns: 0 },
    { month: '2025-06', sales: 0, cash: 0, bank: 4, sales_returns: 0 },
  ]);
  expect(await months(['MOHAN'])).toEqual([]);
});

test('a category lists what is owed for it and what is left of the opening, however that was paid', async () => {
  const { masters, page, change, ask, write, balance } = clearedShop();
  const bill = await page.plainBill('SIN', '2025-05-10', 1);
  const account = bill.draft.party.account_id;
  const category = masters.items.find(({ id }) => id === bill.lines[0]?.product_id)?.category ?? '';
  // A category of which this customer buys nothing, to show what of the opening and its settlement
  // appears there.
  const other = [...masters.itemsByCategory.keys()].find(one => one !== category) ?? '';
  await page.save(bill);
  const sales = balance(account);
  // The sign of the argument says the side, while the books keep an amount without a sign and the
  // side beside it.
  const bringForward = (paise: number) =>
    change.update('accounts_master', account, {
      opening_balance: Math.abs(paise),
      opening_balance_type: paise < 0 ? 'credit' : 'debit',
    });
  // Gives the closings in paise, first for the category sold and then for the other. Undefined
  // means that the customer is not listed at all, which differs from a closing of 0.
  const closings = async (from = '2025-04-01') => {
    const period = `start_date=${from}&end_date=2025-06-30&group_by=area`;
    const asked = [category, other].map(one =>
      ask(`extended?report=outstanding-category&${period}&category=${one}`),
    );
    return (await Promise.all(asked)).map(([row]) => row && Math.round(row.closing * 100));
  };

  // Without an opening, the other category has no figures for him, so he is dropped from its list.
  expect(await closings()).toEqual([sales, undefined]);
  bringForward(50_00);
  expect(await closings()).toEqual([sales + 50_00, 50_00]);
  // Paid for the category sold, the 20 leave the other category's view of the opening as it was.
  write('CR', '2025-06-11', { account, credit: 20, category_id: category });
  expect(await closings()).toEqual([sales + 30_00, 50_00]);
  // Without a category the 40 go against the opening, so both closings fall by 40, the other one
  // from 50 to 10.
  write('CR', '2025-06-11', { account, credit: 40 });
  expect(await closings()).toEqual([sales - 10_00, 10_00]);
  // This is all he still owes: sales + 50 - 20 - 40 = sales - 10. Both closings become 0, but he
  // stays listed because there was movement.
  write('CR', '2025-06-12', { account, credit: sales / 100 - 10 });
  expect(await closings()).toEqual([0, 0]);
  // Begun in June, the statement has the sale of May inside its opening, and the receipts clear
  // that just the same.
  expect(await closings('2025-06-01')).toEqual([0, 0]);
  // Nothing was bought of it this year: he paid what was brought forward.
  bringForward(80_00);
  write('CR', '2025-06-13', { account, credit: 30, category_id: other });
  // In total he is even: 80 + sales - 20 - 40 - (sales - 10) - 30 = 0. The 30 named for the other
  // category must therefore count against the opening in both lists.
  expect(await closings()).toEqual([0, 0]);
  // What he had paid in advance is used up by whatever he buys.
  bringForward(-5_00);
  // For the other category the advance of 5 is offset by 5 of the sale, -5 + 5 = 0, and what stays
  // is the 30 he paid for it.
  expect(await closings()).toEqual([0, -30_00]);
});

test('who lends without security stands among the creditors, whatever his account is', async () => {
  const { masters, change, ask, write } = clearedShop();
  const [lender = ''] = masters.expenses;
  change.update('accounts_master', lender, { account_group: 'Unsecured Loans' });
  // The account is one of the sample's expenses, so it is the name of its group that brings it
  // into the list. The expected array must match in length too, so parties with nothing owing may
  // not appear.
  write('CR', '2025-05-01', { account: lender, credit: 900 });
  expect(await ask('creditors-debtors-statement?as_on_date=2025-05-31')).toMatchObject([
    { account_id: lender, account_group: 'Unsecured Loans', debit_balance: 0, credit_balance: 900 },
  ]);
});

test('a discount is earned by prompt payment alone, each part of a bill by its own days', async () => {
  const { masters, change, ask, write, owe } = clearedShop();
  const [{ account } = { account: '' }] = masters.customers;
  change.update('accounts_master', account, { opening_balance: 50_00 });
  // Of these 70, 50 clear the opening, which earns nothing although it was paid after 4 days. The
  // other 20 are an advance on the bill of May and count as paid after 0 days, so they earn 5
  // percent, which is 1.
  write('CR', '2025-04-05', { account, credit: 70 });
  owe(account, '2025-05-01', 100);
  write('BR', '2025-05-31', { account, credit: 30 });
  write('CR', '2025-06-01', { account, credit: 10 });
  // A journal settles the bill without earning a discount. What remains due is 100 - 20 - 30 - 10
  // - 15 = 25.
  owe(account, '2025-06-02', -15);

  const lines: CashDiscountRow[] = await ask(
    `extended?report=cash-discount&start_date=2025-04-01&end_date=2025-06-30&kind=customer` +
      `&accounts=["${account}"]&buckets=30,60,0,0&discounts=5,2.5,0,0,1`,
  );
  expect(
    lines.map(line => [
      line.invoice_number.slice(0, 3) === 'Op.' ? 'Op.' : line.date,
      ...[line.invoice_amount, line.settled, line.settlement_type, line.days, line.discount, line.due],
    ]),
  ).toEqual([
    ['Op.', 50, 50, 'CR', 4, 0, 0],
    ['2025-05-01', 100, 20, 'CR', 0, 1, 0],
    ['2025-05-01', 0, 30, 'BR', 30, 1.5, 0],
    ['2025-05-01', 0, 10, 'CR', 31, 0.25, 0],
    ['2025-05-01', 0, 15, 'JV', 32, 0, 0],
    ['2025-05-01', 0, 0, 'Pend.', 0, 0, 25],
  ]);
});

test('a cheque that came back earns nothing, nor does money that was lent', async () => {
  const { masters, ask, write, owe } = clearedShop();
  const [{ account } = { account: '' }] = masters.customers;
  owe(account, '2025-04-10', 300);
  write('BR', '2025-04-30', { account, credit: 300 });
  // Paying the 300 back undoes the receipt of 30 April, so the bill counts as settled by the
  // receipt of 12 May. That is 32 days after 10 April and earns 2.5 percent, 7.5 instead of 15.
  write('BP', '2025-05-05', { account, debit: 300 });
  write('CP', '2025-05-06', { account, debit: 80 });
  // The 340 settle the bill of 300 first and then 40 of the 80 lent in cash. That part earns
  // nothing although it came back after 6 days, and 40 stay due.
  write('CR', '2025-05-12', { account, credit: 340 });
  const shown = async (start: string) => {
    const lines: CashDiscountRow[] = await ask(
      `extended?report=cash-discount&start_date=${start}&end_date=2025-05-31&kind=customer` +
        `&accounts=["${account}"]&buckets=30,60,0,0&discounts=5,2.5,0,0,1`,
    );
    return lines.map(line => [line.date, line.settled, line.days, line.discount, line.due]);
  };
  const lent = [
    ['2025-05-06', 40, 6, 0, 0],
    ['2025-05-06', 0, 0, 0, 40],
  ];
  expect(await shown('2025-04-01')).toEqual([['2025-04-10', 300, 32, 7.5, 0], ...lent]);
  // Begun between the two, the statement still knows which bill the cheque was for.
  expect(await shown('2025-05-01')).toEqual([['2025-04-10', 300, 32, 7.5, 0], ...lent]);
});

// Each case gives a name, an opening in rupees, the deeds by month and day of 2025, and the lines
// expected as date, invoice number and amount still due. The deeds fall on both sides of 1 July,
// where the statement begins. In the second case 30000 less 20000 leave 10000 as the opening, and
// the 20000 paid out on 20 July open that much of the April bill again.
test.each<[string, number, [date: string, deed: TradeDeed, amount: number][], string[]]>([
  [
    'bills whose cheque comes back later',
    0,
    [
      ['06-10', 'buys', 12_000],
      ['06-25', 'pays by bank', 12_000],
      ['07-03', 'gets by bank', 12_000],
    ],
    ['06-10 P-1 12000'],
  ],
  [
    'the oldest of what a later payment opened again, and the balance of the ledger',
    0,
    [
      ['04-10', 'buys', 30_000],
      ['06-10', 'sells', 20_000],
      ['07-20', 'gets cash', 20_000],
    ],
    ['04-10 P-1 20000', '07-01 Op.Balance 10000'],
  ],
  [
    'nothing where an advance is given back later',
    0,
    [
      ['06-10', 'pays cash', 5_000],
      ['07-03', 'gets cash', 5_000],
      ['07-10', 'buys', 5_000],
    ],
    ['07-10 P-1 5000'],
  ],
  [
    'what no bill explains',
    700,
    [
      ['06-25', 'pays by bank', 700],
      ['07-03', 'gets by bank', 700],
    ],
    ['04-01 Opened again 700'],
  ],
])('a discount statement from July begins with %s', async (_, opening, deeds, expected) => {
  const { masters, change, database, ask } = clearedShop();
  const [party] = masters.customers;
  if (!party) throw new Error('The sample has customers.');
  change.update('accounts_master', party.account, { opening_balance: opening * 100 });
  for (const [day, deed, amount] of deeds)
    trade(database, masters, { party, date: `2025-${day}`, deed, amount });
  const lines: CashDiscountRow[] = await ask(
    'extended?report=cash-discount&start_date=2025-07-01&end_date=2025-07-31&kind=customer' +
      `&accounts=["${party.account}"]&buckets=30,60,0,0&discounts=5,2.5,0,0,1`,
  );
  expect(lines.map(line => [line.date.slice(5), line.invoice_number, line.due].join(' '))).toEqual(expected);
});

test('a supplier’s bill is as old as its paper, and what a dealer is paid is no bill of his', async () => {
  const { masters, change, ask, write } = clearedShop();
  const [supplier] = masters.suppliers;
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  if (!supplier || !item || !batch) throw new Error('The sample has suppliers and items.');
  const { account } = supplier;
  const shown = async (kind: string) => {
    const rates = 'buckets=30,60,0,0&discounts=5,3,0,0,0';
    const year = 'start_date=2025-04-01&end_date=2026-03-31';
    const rows: CashDiscountRow[] = await ask(
      `extended?report=cash-discount&${year}&kind=${kind}&accounts=["${account}"]&${rates}`,
    );
    return rows.map(row => [row.date, row.days, row.discount_percent, row.settlement_type]);
  };
  const deal = { payment: 'credit', party: supplier } as const;
  const lines = [{ item, units: 1, batch }];
  // The books hold the amount in paise and a voucher row takes rupees.
  const amountOf = (id: string) =>
    Number(value(change.database, 'SELECT net_amount FROM invoice_master WHERE id = ?', id)) / 100;
  // The paper is dated 1 May though the bill is entered on 12 May. Payment on 5 June therefore
  // comes after 35 days and not 24, and earns the 3 percent of the second range.
  const paper = { number: 'BY/7', dated: '2025-05-01' };
  const bought = saveInvoice(change, masters, { ...deal, ...paper, lines, type: 'PIN', date: '2025-05-12' });
  write('BP', '2025-06-05', { account, debit: amountOf(bought) });
  // The same account now buys from the shop. Asked as a supplier it must show the purchase alone,
  // and asked as a customer the sale alone.
  const sold = saveInvoice(change, masters, { ...deal, lines, type: 'SIN', date: '2025-07-01' });
  write('CR', '2025-07-11', { account, credit: amountOf(sold) });
  expect(await shown('supplier')).toEqual([['2025-05-01', 35, 3, 'BP']]);
  expect(await shown('customer')).toEqual([['2025-07-01', 10, 5, 'CR']]);
});

test('a note outside GST that a supplier sent is as old as its paper, in the next year, too', () => {
  const { masters, change } = clearedShop();
  const [account = ''] = masters.suppliers.map(supplier => supplier.account);
  const rows = [
    { account: masters.expenses[0] ?? '', debit: 70 },
    { account, credit: 70 },
  ];
  const note = saveVoucher(change, masters, { type: 'JV', date: '2026-03-20', rows });
  // Entered on 20 March, the note counts from its paper of 1 March, which makes 31 days on 31
  // March with both days counted.
  change.update('journal_master', note, { adjustment_type: 'DNR', external_reference_date: '2026-03-01' });
  // Carrying the books forward must keep the date of the paper, so both years give the same age
  // and the same 7000 paise.
  for (const books of [change.database, nextBooks(change.database)]) {
    const [aged] = agedAccounts(books, [account], 'credit', { ...yearBounds(books), end: '2026-03-31' });
    expect(aged?.unpaid).toEqual([{ age: 31, amount: 7000 }]);
  }
});

test('purchase bills are found by supplier and by the day on which they fall due', async () => {
  const { masters, change, ask } = clearedShop();
  const [party, other] = masters.suppliers;
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  if (!party || !other || !item || !batch) throw new Error('The sample has suppliers and items.');
  const buy = (date: string, due_date: string, from = party, payment: 'cash' | 'credit' = 'credit') => {
    const header = { date, party: from, number: `N${date}`, dated: '2025-05-01' };
    const id = saveInvoice(change, masters, {
      ...header,
      type: 'PIN',
      payment,
      hasAccount: true,
      lines: [{ item, units: 2, batch }],
    });
    // The due date is written over the saved invoice, so the test can choose it freely.
    change.update('invoice_master', id, { due_date });
    return id;
  };
  // This bill and the next fall due on the same day. Their credit days run from the day of entry,
  // 30 from 3 May and 13 from 20 May, and not from the paper of 1 May.
  const early = buy('2025-05-03', '2025-06-02');
  const late = buy('2025-05-20', '2025-06-02', other);
  buy('2025-05-21', '2025-07-01', other);
  // Bought for cash, it has the same due date but must not appear among the bills falling due.
  const paid = buy('2025-05-18', '2025-06-02', other, 'cash');

  const due = await ask(
    'extended?report=purchase-due-dates&view=due-date&start_date=2025-06-02&end_date=2025-06-02',
  );
  expect(due).toMatchObject([
    {
      invoice_id: early,
      date: '2025-05-03',
      invoice_date: '2025-05-01',
      due_date: '2025-06-02',
      credit_days: 30,
      invoice_number: 'N2025-05-03',
    },
    { invoice_id: late, credit_days: 13 },
  ]);
  // The detail view goes by the day of entry, so the bill of 21 May is outside the period, while
  // the cash purchase is listed here.
  const received = `start_date=2025-05-01&end_date=2025-05-20&accounts=["${other.account}"]`;
  expect(await ask(`extended?report=purchase-due-dates&view=detail&${received}`)).toMatchObject([
    { invoice_id: paid },
    { invoice_id: late },
  ]);
});
