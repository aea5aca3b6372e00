/*
 * Checks the models and column tables of the outstanding reports with rows made by hand, without
 * rendering a screen. Most tests take the same path as a report: rows become lines, lines are
 * built into a view with a column table, and the result is compared. The amounts are chosen so
 * that rounding, ties and left-out lines show in the expected figures.
 */
import type { BillAgeingRow } from '@zarvo/native-contract/books/reports/outstanding/bill-ageing';
import type { CashDiscountRow } from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import type { PurchaseDueDateRow } from '@zarvo/native-contract/books/reports/outstanding/purchase-due-dates';
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import { phoneCardLayout } from '~/kit/grid/card-layout';
import { type ColumnTable, gridColumns } from '~/kit/report/list-columns';
import { isGroupRow, type ReportLine } from '~/kit/report/report-view';
import { toExportModels } from '~/kit/report/workbook/export-model';
import { billAgeingColumns } from './bill-ageing/columns';
import { buildBillAgeingLines, toBillAgeingLines } from './bill-ageing/model';
import { parseBillAgeingSearch } from './bill-ageing/route';
import { accountSummary } from './cash-discount/account-summary';
import { cashDiscountColumns } from './cash-discount/columns';
import { cashDiscountSummary, toCashDiscountLines } from './cash-discount/model';
import { parseCashDiscountSearch } from './cash-discount/route';
import { boundariesProblem } from './day-boundaries';
import { purchaseDueDateColumns } from './purchase-due-dates/columns';
import { buildPurchaseDueDateLines, toPurchaseDueDateLines } from './purchase-due-dates/model';
import { outstandingColumns } from './statements/columns';
import { parseOutstandingSearch } from './statements/route';

// A zero boundary merges its range into the next: without b1 the first title is "1 - 60". In the
// fifth case a fraction, a number above 999, a text and a negative each fall back to the usual
// boundary. The last case falls from 60 to 30, which is a problem, so no titles are expected.
test.each([
  [{}, '0 - 30, 31 - 60, 61 - 90, 91 - 120, 121 +'],
  [{ b1: 0, b2: 0, b3: 0, b4: 0 }, '1 +'],
  [{ b1: 0 }, '1 - 60, 61 - 90, 91 - 120, 121 +'],
  [{ b2: 0, b3: 20 }, '0 - 30, 31 - 120, 121 +'],
  [{ b1: 45.5, b2: 1000, b3: 'x', b4: -1 }, '0 - 30, 31 - 60, 61 - 90, 91 - 120, 121 +'],
  [{ b1: 60, b2: 30 }, ''],
])('the boundaries %j make the ranges %s', (raw, titles) => {
  const search = parseBillAgeingSearch(raw);
  const { r1, r2, r3, r4, r5 } = billAgeingColumns(search, true);
  // A column that says nothing about being shown counts as shown.
  const shown = [r1, r2, r3, r4, r5].filter(column => column.shown ?? true).map(({ title }) => title);
  expect(boundariesProblem(search) ? '' : shown.join(', ')).toBe(titles);
});

// The expected keys stand in table order. For cash discounts they are the columns marked `main`
// for the phone; the invoice amount isn't among them.
test.each<[string, ColumnTable<ReportLine>, string[]]>([
  ['ageing', billAgeingColumns(parseBillAgeingSearch({}), true), ['closing']],
  [
    'book debits',
    outstandingColumns('book-debits', parseOutstandingSearch('book-debits', {})),
    ['below', 'above'],
  ],
  ['cash discounts', cashDiscountColumns('customer'), ['received', 'discount', 'due']],
])('each line of %s has its amounts on a phone, too', (_, table, figures) => {
  const columns = gridColumns(table, { hide: [] }, [], [], { totals: {}, totalLabel: '' });
  expect(phoneCardLayout(columns, 1, 0).lead.map(({ key }) => key)).toEqual(figures);
});

test('parties stand under their areas, those without one last', () => {
  // The last range is fixed at 1, so the closing balance is the first range plus 1.
  const row = (account_name: string, area: string, range_1: number): BillAgeingRow => ({
    ...{ account_id: account_name, account_name, mobile: '', area },
    ...{ range_1, range_2: 0, range_3: 0, range_4: 0, range_5: 1, closing_balance: range_1 + 1 },
  });
  const lines = toBillAgeingLines([
    row('Anand', '', 5),
    row('Bala', 'TENALI', 0.1),
    row('Devi', 'TENALI', 0.2),
  ]);
  const table = billAgeingColumns(parseBillAgeingSearch({}), false);
  // Sorting is by the first range, highest first, so Devi with 0.2 comes before Bala with 0.1. The
  // area's sum must read 0.3, although plain addition of the two gives 0.30000000000000004.
  const { rows, totals } = buildBillAgeingLines(lines, { q: '', sort: '-r1' }, table);
  expect(rows.map(line => (isGroupRow(line) ? `${line.label} ${line.figures.r1}` : line.id))).toEqual([
    ...['TENALI 0.3', 'Devi', 'Bala'],
    ...['* General 5', 'Anand'],
  ]);
  // The closing balances are 6, 1.1 and 1.2.
  expect(totals.closing).toBe(8.3);
});

test('the summary counts what was paid in time, once, and lists the ranges in use', () => {
  // The discount is 1 percent of the settled amount unless `more`, spread last, replaces it. It
  // doesn't follow the rates in the search below, which shows that the summary adds up the
  // discounts of the rows.
  const line = (type: string, days: number, settled: number, more: Partial<CashDiscountRow> = {}) => ({
    ...{ date: '2025-05-01', invoice_number: 'S-1', invoice_amount: 0, settled },
    ...{ settlement_date: '2025-05-02', settlement_type: type, days, due: 0 },
    ...{ discount_percent: 1, discount: settled / 100, ...more },
  });
  // For a customer the two opening lines give 900 + 50 = 950. The first range takes 100 and 200;
  // the 60 at no rate drops out because d1 is 2. The second takes 400, without the SR line and the
  // reopened bill, and the last takes the 800.
  const { lines } = toCashDiscountLines(
    [
      line('CR', 9, 700, { invoice_number: 'Op.Balance', invoice_amount: 900 }),
      line('Pend.', 0, 0, { invoice_number: 'Op.Balance', invoice_amount: 50, due: 50 }),
      line('CR', 0, 100),
      line('BR', 30, 200),
      line('CR', 9, 60, { invoice_number: 'PV-1', discount_percent: 0, discount: 0 }),
      line('SR', 31, 50, { discount: 0 }),
      line('CR', 31, 70, { invoice_number: 'Opened again', discount_percent: 0, discount: 0 }),
      line('CR', 31, 400),
      line('OB', 61, 800),
      line('Pend.', 0, 0, { due: 9 }),
    ],
    cashDiscountColumns('customer'),
  );
  // The two zero boundaries leave three ranges in use. The rate of 150 is above the limit and is
  // read as 0.
  const search = parseCashDiscountSearch({ b3: 0, b4: 0, d1: 2, d5: 150 });
  expect(cashDiscountSummary(lines, search)).toEqual({
    opening: 950,
    rows: [
      { label: '0 - 30', received: 300, rate: 2, discount: 3 },
      { label: '30 - 60', received: 400, rate: 0, discount: 4 },
      { label: '60 and Above', received: 800, rate: 0, discount: 8 },
    ],
    received: 1500,
    discount: 15,
  });
  // Of the same lines only the OB one settles for a supplier, which leaves 800, and the opening is
  // dropped.
  expect(cashDiscountSummary(lines, { ...search, party: 'supplier' })).toMatchObject({
    opening: 0,
    received: 800,
  });

  // The workbook must get "950.00" without the "[-]" that the screen adds, and blanks for the rate
  // and discount that the opening row lacks.
  const workbookAfter = accountSummary(cashDiscountSummary(lines, search), 'Recd. Amt.');
  const statement = { title: '', footer: '', columns: [], rows: [], workbookAfter };
  // The first export model is the statement itself; the summary follows as the second.
  const [, below] = runAtOnce(toExportModels(statement, undefined));
  expect(below?.rows.slice(0, 2)).toMatchObject([
    { values: ['Op.Balance', '950.00', '', ''] },
    { values: ['0 - 30', '300.00', '2.00', '3.00'] },
  ]);
});

test('bills that are equal in the sort keep their order both ways, and the book’s reference shows where it differs', () => {
  // Each bill is 0.1, so the total of three must be rounded to come out as exactly 0.3.
  const bill = (id: string, credit_days: number, book_reference: string): PurchaseDueDateRow => ({
    ...{ invoice_id: id, date: '2025-05-01', invoice_date: '2025-05-01', due_date: '2025-05-31' },
    ...{ invoice_number: id, book_reference, account_name: 'Kisan', credit_days, amount: 0.1 },
  });
  // Only A has a reference that differs from its invoice number.
  const lines = toPurchaseDueDateLines([bill('A', 30, 'P-1'), bill('B', 30, 'B'), bill('C', 9, 'C')]);
  const sorted = (sort: string, q = '') =>
    buildPurchaseDueDateLines(lines, { q, sort }, purchaseDueDateColumns('date'));
  // A and B tie at 30 days. Merely reversing the upward order would put B before A in the downward
  // one.
  expect(sorted('days').lines.map(({ id }) => id)).toEqual(['C', 'A', 'B']);
  expect(sorted('-days').lines.map(({ id }) => id)).toEqual(['A', 'B', 'C']);
  expect(sorted('date').totals.amount).toBe(0.3);
  // Find takes no column from the screen; paper has no empty ones.
  expect(sorted('date').filled?.book).toEqual({ listed: true, found: true });
  // The search finds only B, whose reference equals its number, so nothing found fills the column
  // although A still does in the full list.
  expect(sorted('date', 'B').filled?.book).toEqual({ listed: true, found: false });
});
