/*
 * Checks the bill, day and turnover reports without a screen, from the search in the address to
 * the rows on paper. The bills go through the same steps as in the app: columns are joined into
 * lines, then filtered, grouped by day and totalled. Rows are written as short texts, so that
 * order, grouping and sums are compared at once.
 */
import type { Columns } from '@zarvo/native-contract/books/columns';
import type { BillWiseBill } from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import { expect, test } from 'vitest';
import { sumColumns } from '~/kit/report/column-sums';
import { isGroupRow, markedView, type ReportRow } from '~/kit/report/report-view';
import { billWiseColumns } from './bill-wise/columns';
import { billWisePrintRows, buildBillWiseLines, joinBillWise } from './bill-wise/model';
import { billWiseQuery } from './bill-wise/query';
import { parseBillWiseSearch } from './bill-wise/route';
import type { BillWiseKind } from './bill-wise/titles';
import { companyTurnoverAmounts } from './company-turnover/turnover';
import { dayTradeColumns } from './day-to-day/columns';
import { buildDayTradeRows, salesDayRow } from './day-to-day/model';
import { parseDayTradeSearch } from './day-to-day/route';

// Each kind gets the same search but sends only what applies to it: purchases drop the payment
// mode and the daily detail drops the returns.
test.each([
  ['sales', { type: 'returns', payment_mode: 'cash' }],
  ['purchases', { type: 'returns' }],
  ['daily', { payment_mode: 'cash' }],
] as const)('bills of the kind %s are asked for with %o', (kind, more) => {
  const search = parseBillWiseSearch({ returns: 'true', pay: 'cash', category: 'c1' });
  expect(billWiseQuery(kind, search, '2025-04-01', '2025-04-30')).toEqual({
    start_date: '2025-04-01',
    end_date: '2025-04-30',
    category: 'c1',
    lines: 'none',
    ...more,
  });
});

/**
 * The two amounts differ on purpose, 100 for the item lines and 105 for the whole bill, so that a
 * sum tells which of them was counted.
 */
function bill(invoice_id: string, date: string, more: Partial<BillWiseBill> = {}): BillWiseBill {
  return {
    ...{ invoice_id, date, invoice_number: `B-${invoice_id}`, party_name: 'Ravi', city: 'Tenali' },
    ...{ series: 'P-', series_id: 'pesticides', payment_mode: 'cash', trade_channel: 'wholesale' },
    ...{ analysis_amount: 100, net_amount: 105 },
    ...more,
  };
}

const bills = [
  bill('1', '2025-06-01'),
  bill('2', '2025-06-01', { series: 'S-', series_id: 'seeds', party_name: 'Anil', analysis_amount: 30 }),
  bill('3', '2025-06-02', { trade_channel: 'retail' }),
];

/**
 * Turns records into the column form in which the books answer. The names come from a blank bill,
 * so even no records give every column, each one empty.
 */
function columnsOf(records: readonly BillWiseBill[]): Columns<BillWiseBill> {
  const lists: unknown[][] = Object.keys(bill('', '')).map(name => [
    name,
    records.map(record => Object.entries(record).find(([field]) => field === name)?.[1]),
  ]);
  return Object.fromEntries(lists);
}

/**
 * A day becomes its label and amount in brackets, a bill just its id.
 */
const rowText = (row: ReportRow) => (isGroupRow(row) ? `[${row.label} ${row.figures.amount}]` : row.id);

const billWiseTable = billWiseColumns('sales', 'Party');

function billWise(kind: BillWiseKind, search: object) {
  return buildBillWiseLines(
    kind,
    joinBillWise(kind, [{ bills: columnsOf(bills), series: [] }]).lines,
    parseBillWiseSearch({ ...search }),
    billWiseTable,
  );
}

// Sales add up the item lines, 100 + 30 = 130 on the first day, while the other kinds add the
// totals, 105 + 105 = 210. Sorting by item puts Anil before Ravi but leaves the days in order. A
// series is found by its id, as with seeds, or by its name, as with P-. The daily detail pays no
// heed to the series and goes by channel, wholesale unless another is chosen.
test.each([
  ['sales', {}, '[01-06-2025 130] 1 2 [02-06-2025 100] 3'],
  ['sales', { sort: 'item' }, '[01-06-2025 130] 2 1 [02-06-2025 100] 3'],
  ['sales', { series: ['seeds'] }, '[01-06-2025 30] 2'],
  ['sales', { series: ['P-'], q: 'ravi' }, '[01-06-2025 100] 1 [02-06-2025 100] 3'],
  ['purchases', {}, '[01-06-2025 210] 1 2 [02-06-2025 105] 3'],
  ['daily', { series: ['seeds'] }, '[01-06-2025 210] 1 2'],
  ['daily', { channel: 'retail' }, '[02-06-2025 105] 3'],
] as const)('%s with %o stand as %s', (kind, search, rows) => {
  expect(billWise(kind, search).rows.map(rowText).join(' ')).toBe(rows);
});

// The amount is not among the columns that may be hidden, so it drops out of the list.
test('the city can be hidden', () => {
  expect(parseBillWiseSearch({ hide: ['amount', 'city'] }).hide).toEqual(['city']);
});

test('on paper a day ends with the total of its marked bills, and one without any stays away', () => {
  // Only bill 2 is marked, so the first day comes to 30 in place of 130, and the second day, with
  // no marked bill, is gone.
  const { rows, totals } = markedView(billWise('sales', {}), new Set(['2']), bills =>
    sumColumns(billWiseTable, bills),
  );
  expect(billWisePrintRows(rows, 'Total Day Sales').map(rowText)).toEqual([
    '[01-06-2025 30]',
    '2',
    '[Total Day Sales 30]',
  ]);
  expect(totals).toEqual({ amount: 30 });
});

test('a month opens on no more days than the period has', () => {
  const day = (date: string, total: number) =>
    salesDayRow({ date, credit_sales: total, cash_sales: 0, card_sales: 0, total_sales: total });
  // In floating point 10.1 + 0.2 falls just short of 10.3, so the April total below also needs
  // rounding.
  const days = [day('2025-04-20', 10.1), day('2025-04-25', 0.2), day('2025-06-05', 7)];
  const view = (search: object) =>
    buildDayTradeRows(
      days,
      parseDayTradeSearch({ ...search }),
      '2025-04-15',
      '2025-06-10',
      dayTradeColumns('sales', { view: 'day', returns: false }),
    );
  // April starts with the period on the 15th and June ends with it on the 10th. May had no sales
  // and gets no row. The minus sign turns the order round, so June comes first.
  const months = view({ view: 'month', sort: '-label' });
  expect(months.rows.map(row => !isGroupRow(row) && [row.name, row.from, row.to, row.figures.total])).toEqual(
    [
      ['JUNE', '2025-06-01', '2025-06-10', 7],
      ['APRIL', '2025-04-15', '2025-04-30', 10.3],
    ],
  );
  expect(months.totals).toEqual(view({}).totals);
  expect(months.filled?.card?.listed).toBe(false);
});

test('turnover is sales less returns, to the paisa', () => {
  // Plain subtraction would give 0.19999999999999998 here.
  expect(companyTurnoverAmounts({ sales_amount: 0.3, return_amount: 0.1 })).toEqual({
    sale: 0.3,
    ret: 0.1,
    net: 0.2,
  });
  // A figure that is not a number, or is not there, counts as 0.
  expect(companyTurnoverAmounts({ sales_amount: 'x' })).toEqual({ sale: 0, ret: 0, net: 0 });
});
