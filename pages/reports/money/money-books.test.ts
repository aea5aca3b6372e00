/*
 * Checks the figures, order and print of the money reports without a browser. Small sources go
 * through the same readers and builders as the screens use, and the rows are turned into short
 * strings that can be compared as a whole. The cash, four column and journal books share the
 * helpers at the top; the cash breakup and the receipts and payments list have tests of their own
 * further down.
 */
import type { FourColumnDayBook } from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import { phoneCardLayout } from '~/kit/grid/card-layout';
import { gridColumns } from '~/kit/report/list-columns';
import { printedReports } from '~/kit/report/list-prints';
import { reportTable } from '~/kit/report/print/report-table';
import { cashBreakupColumns } from './cash-balance-breakup/columns';
import { readCashBalanceBreakup } from './cash-balance-breakup/model';
import { type MoneyBookLine, type MoneyBookSource, readFourColumnDayBook } from './money-book/answers';
import { moneyBookColumns, moneyBookPaper } from './money-book/columns';
import { type MoneyBookKind, type MoneyFigure, moneyBookKinds } from './money-book/kinds';
import { bookFigure, buildMoneyBook, type MoneyBookRow } from './money-book/model';
import { MONEY_BOOK_SORT_KEYS, parseMoneyBookSearch } from './money-book/route';
import { receiptsPaymentsColumns } from './receipts-payments/columns';
import { buildReceiptsPayments } from './receipts-payments/model';
import { parseReceiptsPaymentsSearch } from './receipts-payments/route';

/**
 * The ref comes from the length of the name, so Rent, Cash and Bank all get R-4. The journal test
 * needs this, because its three rows stand for one voucher.
 */
const line = (
  date: string,
  account: string,
  figures: Partial<Record<MoneyFigure, number>>,
  voucherId = '',
) => ({
  ...{ date, account, figures, voucherId, ref: `R-${account.length}`, type: 'CR', accountId: account },
  ...{ narration: '', cheque: '', subaccount: '', invoiceId: '' },
});

/**
 * The opening is signed: minus 500 is shown as 500.00 Cr, and a balance above zero as Dr. The
 * lines are in no order of name or amount, so that sorting shows.
 */
const [monday, tuesday] = ['2025-06-02', '2025-06-03'];
const source: MoneyBookSource = {
  opening: -500,
  lines: [
    line(monday, 'Rent', { payment: 20 }),
    line(monday, 'Ravi', { receipt: 900.1 }),
    line(monday, 'Abdul', { receipt: 20, debit: 5, credit: 5 }),
    line(tuesday, 'Sita', { receipt: 0.2 }),
  ],
};

/**
 * The builder works in steps, and runAtOnce takes it to its end so that a test can read the book
 * directly.
 */
const bookOf = (kind: MoneyBookKind, answer: MoneyBookSource, sort = '') =>
  runAtOnce(buildMoneyBook(answer, { kind, sort }));

/** What each row says, in the order of the columns, such as "Total 920.10 20.00". */
const shown = (kind: MoneyBookKind, rows: readonly MoneyBookRow[]) =>
  rows.map(row =>
    [
      row.kind === 'line' ? row.account : row.label,
      ...moneyBookKinds[kind].figures.map(({ key }) => bookFigure(row, key) || '-'),
    ].join(' '),
  );

// Monday goes from -500 by 900.10 + 20.00 - 20.00 to 400.10 Dr, and Tuesday adds 0.20. The sort
// works within each day: Ravi, Abdul, then Rent, who has no receipt. Abdul's debit and credit of 5
// have no column in this book. The count of 4 takes in the lines alone, not headings, totals or
// balances.
test('a cash book stands in days, each with its total and closing balance', () => {
  const book = bookOf('cash', source, '-receipt,account');
  expect(shown('cash', book.rows)).toEqual([
    'Opening Balance - 500.00 Cr',
    '02-06-2025 - -',
    'Ravi 900.10 -',
    'Abdul 20.00 -',
    'Rent - 20.00',
    'Total 920.10 20.00',
    'Day Closing Balance 400.10 Dr -',
    '03-06-2025 - -',
    'Sita 0.20 -',
    'Total 0.20 -',
    'Day Closing Balance 400.30 Dr -',
  ]);
  expect(book).toMatchObject({ opening: -500, closing: 400.3, days: 2, count: 4 });
  // A book without lines keeps its opening row and has no days.
  expect(shown('cash', bookOf('cash', { opening: 0, lines: [] }).rows)).toEqual([
    'Opening Balance 0.00 Dr -',
  ]);
});

// The cursor finds its line by id, so an id may not depend on how many lines come before. The
// samples are close on purpose: two lines share voucher, account and side and differ only in
// amount, and two have no voucher and differ in side and amount. Still all six ids must differ.
test('a line stays the one under the cursor when others come before it', () => {
  const lines = [
    line(monday, 'Ravi', { receipt: 5 }, 'v1'),
    line(monday, 'Salaries', { payment: 20 }, 'v2'),
    line(monday, 'Salaries', { payment: 30 }, 'v2'),
    line(tuesday, 'Sales', { receipt: 40 }),
    line(tuesday, 'Sales', { credit: 50 }),
  ];
  const ids = (...before: MoneyBookLine[]) =>
    bookOf('four', { opening: 0, lines: [...before, ...lines] }).lines.map(({ id }) => id);
  const late = line(monday, 'Ravi', { receipt: 6 }, 'v0');
  expect(ids(late).slice(1)).toEqual(ids());
  expect(new Set(ids(late)).size).toBe(6);
});

// An opening in credit goes to the payment side: 500.00 + 20.00 makes the Monday total of 520.00.
// One in debit goes to the receipt side: 400.10 + 0.20 makes 400.30 on Tuesday. Without a sort the
// lines stay as they came.
test('a day book folds the opening of the day into the total on its side', () => {
  expect(shown('four', bookOf('four', source).rows)).toEqual([
    '02-06-2025  Day Opening Balance - - - 500.00 Cr',
    'Rent - - - 20.00',
    'Ravi 900.10 - - -',
    'Abdul 20.00 5.00 5.00 -',
    'Total 920.10 5.00 5.00 520.00',
    'Day Closing Balance 400.10 Dr - - -',
    '03-06-2025  Day Opening Balance 400.10 Dr - - -',
    'Sita 0.20 - - -',
    'Total 400.30 - - -',
    'Day Closing Balance 400.30 Dr - - -',
  ]);
  // When the answer says that cash balances are not shown, its opening of 5 must be dropped, not
  // read as a balance. The cast lets the sample leave out the other fields of the contract.
  const withoutCash = {
    show_cash_balances: false,
    opening_balance: 5,
    account_names: [],
    days: [],
  } as unknown as FourColumnDayBook;
  expect(readFourColumnDayBook(withoutCash).opening).toBeUndefined();
});

// Unsorted rows of one voucher stand together, so the number on the first is enough. Sorting can
// part them, and then each row has to carry its number. The amounts are the lengths of the names,
// 4.00 for each.
test('a journal prints the number of a voucher once, until its rows are sorted', () => {
  const lines = ['Rent', 'Cash', 'Bank'].map(name => line(monday, name, { debit: name.length }, 'v1'));
  const printed = (address: Record<string, string>) => {
    const search = parseMoneyBookSearch(address);
    const view = bookOf('journal', { lines }, search.sort);
    const [model] = printedReports(
      {
        ...{ title: 'Journal', things: 'entries', view, search, sortKeys: MONEY_BOOK_SORT_KEYS },
        ...{ table: moneyBookColumns('journal', view), hasHeadings: true, emptyText: '' },
      },
      list => [moneyBookPaper('journal', view, search, list)],
    );
    if (!model) throw new Error('Nothing was printed.');
    const { rows } = runAtOnce(reportTable(model, 'print'));
    return [
      ...rows.map(row => ('values' in row ? row.values.join('|') : row.label)),
      ...(model.choices ?? []),
    ];
  };
  // What the number column prints on the first row of the voucher and on the rows after it.
  const [first, rest] = ['R-4', ''];
  expect(printed({})).toEqual([
    ...['02-06-2025', `${first}|RENT||4.00`, `${rest}|CASH||4.00`, `${rest}|BANK||4.00`, ''],
  ]);
  expect(printed({ sort: 'account' })).toEqual([
    ...['02-06-2025', 'R-4|BANK||4.00', 'R-4|CASH||4.00', 'R-4|RENT||4.00'],
    'Within each day : A/c Name (smallest / A first)',
  ]);
});

// Opening a month must not lead to days that its figures leave out. The period from 15 April to 10
// June cuts April at its start and June at its end, while May stays whole.
test('a month of the breakup covers no day outside the period', () => {
  // The balances come without a sign, and a flag beside them tells the side. A closing of 1 with
  // the credit flag is therefore read as -1.
  const moved = { opening_balance: 0, receipts: 1, payments: 2, closing_balance: 1 };
  const sides = { opening_balance_is_credit: false, closing_balance_is_credit: true };
  const months = ['2025-04', '2025-05', '2025-06'].map(month => ({ month, ...moved, ...sides }));
  const account = { account_id: 'c', account_name: 'Cash', total_receipts: 3, total_payments: 6 };
  const answer = { ...account, ...moved, ...sides, days: [], months };
  const { lines } = readCashBalanceBreakup(answer, 'month', '2025-04-15', '2025-06-10');
  expect(lines.map(({ name, from, to, closing }) => [name, from, to, closing])).toEqual([
    ['April - 2025', '2025-04-15', '2025-04-30', -1],
    ['May - 2025', '2025-05-01', '2025-05-31', -1],
    ['June - 2025', '2025-06-01', '2025-06-10', -1],
  ]);
});

// The card has little room, so the lead must hold the closing balance and nothing else.
test('a phone shows the closing balance of each day', () => {
  const columns = gridColumns(cashBreakupColumns('day'), { hide: [] }, [], [], {
    totals: undefined,
    totalLabel: '',
  });
  expect(phoneCardLayout(columns, 1, 0).lead.map(({ title }) => title)).toEqual(['Cl.Balance']);
});

// An amount equal to the minimum is kept: with 1000.5 only Sita's 1000.49 falls out, which makes
// one below. A minimum of -5 counts as none, so nobody is left out. Abdul and Ravi have the same
// amount, so by amount alone the name decides between them, and a second key of -account turns the
// two round.
test.each([
  [{ min: '1000.5' }, 'Abdul Ravi', 1],
  [{ min: '12.345', sort: '-amount' }, 'Abdul Ravi Sita', 0],
  [{ min: '-5', sort: '-amount,-account' }, 'Ravi Abdul Sita', 0],
])('with %o the list of receipts has %s', (address, names, below) => {
  const entries = [
    { account_id: 's', account_name: 'Sita', amount: 1000.49 },
    { account_id: 'r', account_name: 'Ravi', amount: 1000.5 },
    { account_id: 'a', account_name: 'Abdul', amount: 1000.5 },
  ];
  const view = buildReceiptsPayments(entries, parseReceiptsPaymentsSearch(address), receiptsPaymentsColumns);
  expect([view.lines.map(({ name }) => name).join(' '), view.below]).toEqual([names, below]);
});
