/*
 * Checks the statement of bill lines from the parsed address to the rows, totals and printed
 * paper. Most tests go through `statement`, which parses a search, builds the columns and runs the
 * build to its end at once, over the four sample `rows` unless others are given. The later tests
 * also cover the merging of kinds of bills, the parser alone and the paper of marked lines.
 */
import type { BillLine, BillLineKind } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import { gridColumns, paperColumns } from '~/kit/report/list-columns';
import { printedReports } from '~/kit/report/list-prints';
import { isGroupRow } from '~/kit/report/report-view';
import { billLineColumns } from './columns';
import { movementKind, purchaseStatementKind, salesReturnsStatementKind, salesStatementKind } from './kinds';
import { billLineAverageRate, billStatementLines, buildBillLineStatement, mergeBillLineKinds } from './model';
import { billLineStatementPaper } from './paper';
import { billLineSortKeys, parseBillLineStatementSearch } from './search';

/**
 * Makes a bill line whose amount and value are rate times quantity, or null when the rate is null.
 * `more` is laid on last and nothing is worked out again: with a quantity of 2, a rate of 100 and
 * `value: null`, the amount is still 200. Without a `party_id`, the party is told by its name.
 */
function line(id: string, qty: number, rate: number | null, more: Partial<BillLine> = {}): BillLine {
  const amount = rate === null ? null : rate * qty;
  return {
    ...{
      id,
      bill_id: `bill-${id}`,
      date: '2025-06-01',
      bill: `S/${id}`,
      ref: '',
      party_id: '',
      party: 'Ravi',
    },
    ...{ place: 'Tenali', item_id: 'urea', batch: '', receipt: false, sale: null },
    ...{ qty, rate, price: rate, amount, value: amount },
    ...more,
  };
}

const item = (name: string, company_name: string, quantity_conversion_factor: number) => ({
  ...{ name, company_name, quantity_conversion_factor },
  category: 'c1',
});
/**
 * Each item stands for an edge: urea weighs 50 a unit and its manufacturer ends in a space, the
 * sprayer has neither size nor manufacturer, and zinc is plain.
 */
const items = new Map([
  ['urea', item('Urea', 'Iffco ', 50)],
  ['sprayer', item('Sprayer', '', 0)],
  ['zinc', item('Zinc', 'Agro', 1)],
]);

const rows = [
  line('1', 2, 100),
  line('2', 1, null, { party: ' RAVI ', date: '2025-06-02' }),
  line('3', 3, 900, { item_id: 'sprayer', party: 'Anil', place: 'Guntur' }),
  line('4', 1, 50, { item_id: 'zinc', date: '2025-06-03', bill_id: '', receipt: true }),
];

/**
 * `summary: false` comes before the search, so a test gets the lines under their groups unless it
 * asks otherwise. The parsed unit goes into the lines before the build, as rates and quantities
 * depend on it.
 */
function statement(search: object, kind = salesStatementKind, lines = mergeBillLineKinds([['sales', rows]])) {
  const choices = parseBillLineStatementSearch(kind, { summary: false, ...search });
  const table = billLineColumns(kind, choices);
  return runAtOnce(
    buildBillLineStatement(billStatementLines(lines, items, choices.unit), { ...choices, table }),
  );
}

/**
 * Writes the rows as one text: a group as its label and count in brackets, a line as its id.
 */
const shown = (search: object) =>
  statement(search)
    .rows.map(row => (isGroupRow(row) ? `[${row.label} ${row.count}]` : row.id))
    .join(' ');

test.each([
  [{ group: '' }, '1 2 3 4'],
  [{ group: '', sort: '-date' }, '4 2 1 3'],
  [{ group: '', sort: 'rate' }, '4 1 3 2'],
  [{ group: '', sort: '-rate' }, '3 1 4 2'],
  [{ group: '', place: 'GUNTUR' }, '3'],
  [{ group: '', party: 'name:RAVI', q: 'urea' }, '1 2'],
  [{ group: '', billed: true }, '1 2 3'],
  [{ group: '', mfr: '(No manufacturer)' }, '3'],
  [{ group: 'party' }, '[Anil 1] 3 [Ravi 3] 1 2 4'],
  [{ group: 'item', sort: '-qty' }, '[Sprayer 1] 3 [Urea 2] 1 2 [Zinc 1] 4'],
  [{ group: 'manufacturer', sort: '-amount', summary: true }, '[Iffco 2] [Agro 1] [(No manufacturer) 1]'],
  [{ group: '', summary: true }, '1 2 3 4'],
])('with %j the statement lists %s', (search, lines) => {
  expect(shown(search)).toBe(lines);
});

test('accounts of one name are told apart by their places, and from bills in that name alone', () => {
  const lines = [
    line('1', 2, 100, { party_id: 'r1' }),
    line('2', 1, 100, { party_id: 'r2', party: 'RAVI', place: 'Guntur' }),
    line('3', 1, 100, { party_id: 'a1', party: 'Anil' }),
    line('4', 1, 100, { party_id: 'r1', place: 'Ongole' }),
    line('5', 1, 100),
  ];
  const { rows } = statement({ group: 'party' }, salesStatementKind, mergeBillLineKinds([['sales', lines]]));
  expect(rows.filter(isGroupRow).map(({ label }) => label)).toEqual([
    'Anil',
    'Ravi',
    'RAVI, Guntur',
    'Ravi, Tenali',
  ]);
});

test('an average is taken over the lines whose amount is known', () => {
  const { totals, unknown, rows } = statement({ group: 'item' });
  expect([unknown, totals.qty, billLineAverageRate(totals, 'rate')]).toEqual([1, 7, 491.666667]);
  expect(rows.filter(isGroupRow).map(({ figures }) => billLineAverageRate(figures, 'rate'))).toEqual([
    900, 100, 50,
  ]);
  // With no known amount at all there is nothing to divide, so the average is not a number rather
  // than zero.
  const unpriced = statement({}, salesStatementKind, mergeBillLineKinds([['sales', [line('1', 2, null)]]]));
  expect(billLineAverageRate(unpriced.totals, 'price')).toBeNaN();
});

test('a group is as silent as its lines about a value that nobody knows', () => {
  const lines = [line('1', 2, 100, { price: null, value: null }), line('2', 1, 50, { item_id: 'zinc' })];
  const purchases = mergeBillLineKinds([['purchases', lines]]);
  const view = statement({ group: 'item' }, purchaseStatementKind, purchases);
  const choices = { group: 'item', summary: false, unit: 'units', match: '' } as const;
  const table = billLineColumns(purchaseStatementKind, choices);
  const value = paperColumns(table, { hide: [] }, view.rows).find(({ key }) => key === 'value');
  // The urea group has only a line of unknown value and prints an empty text, not 0.00, while zinc
  // prints its 50.
  expect(view.rows.filter(isGroupRow).map(row => value?.value(row))).toEqual(['', '50.00']);
  // A column with unknown prices still has the room for those that are known.
  const columns = gridColumns(table, { hide: [] }, [], view.rows, { totals: {}, totalLabel: '' });
  expect(columns.find(({ key }) => key === 'price')?.longest?.()).toBe('50.00');
});

test('what has no size weighs nothing, and its prices for a tonne are unknown', () => {
  const { lines, totals, missingSize } = statement({ group: '', unit: 'tonnes', item: ['urea', 'sprayer'] });
  // Urea gives (2 + 1) × 50 / 1000 = 0.15 tonnes and the sprayer adds nothing. A rate of 100 for a
  // unit of 50 becomes 2000 for a tonne. The second rate was unknown already, and the third can't
  // be converted without a size.
  expect([totals.qty, missingSize]).toEqual([0.15, 1]);
  expect(lines.map(({ figures }) => figures.rate)).toEqual([2000, Number.NaN, Number.NaN]);
});

test('what moved with an account stands by date, within a day as it is traded', () => {
  const answers = (['purchases', 'sales-returns', 'sales'] as const).map(
    (kind): [BillLineKind, BillLine[]] => [kind, [line('1', 1, 1, { date: '2025-06-02' })]],
  );
  // The purchase return is given last but dated a day earlier, so it has to come first. All four
  // lines have the same id, so the kind is asked by position.
  const merged = mergeBillLineKinds([...answers, ['purchase-returns', [line('1', 4, 1)]]]);
  expect(merged.lines.map((_, place) => merged.kindAt(place))).toEqual([
    'purchase-returns',
    'purchases',
    'sales-returns',
    'sales',
  ]);
  const { totals } = statement({ group: '' }, movementKind, merged);
  // Each quantity is counted under the kind that its line came from, hence the 4 under purchase
  // returns alone.
  expect(totals).toMatchObject({ purchases: 1, salesReturns: 1, sales: 1, purchaseReturns: 4 });
});

test('an address holds only what its statement has', () => {
  const search = { account: 'a', party: 'p', place: 'x', match: 'Dealer', pay: 'cash', group: 'none' };
  // `none` is no grouping, so each kind falls back to its own default. A movement drops the party,
  // match and payment choices; sales returns keep those and drop the account. Neither of them has
  // places.
  expect(parseBillLineStatementSearch(movementKind, search)).toMatchObject({
    ...{ account: 'a', party: [], place: [], match: '', pay: '', group: 'item', summary: true },
  });
  expect(parseBillLineStatementSearch(salesReturnsStatementKind, search)).toMatchObject({
    ...{ account: '', party: ['p'], place: [], match: 'Dealer', pay: 'cash', group: 'party', summary: false },
  });
});

test('paper has the marked lines with averages of their own', () => {
  const search = parseBillLineStatementSearch(purchaseStatementKind, {
    ...{ summary: false, sel: ['1', '4'], start_date: '2025-06-01', end_date: '2025-06-30', item: 'urea' },
  });
  const view = statement({});
  const names = new Map([['urea', 'Urea']]);
  const [paper] = printedReports(
    {
      ...{ title: '', things: 'lines', view, search, sortKeys: billLineSortKeys, firstSort: 'date' },
      ...{ hasHeadings: true, emptyText: '' },
      table: billLineColumns(purchaseStatementKind, search),
    },
    printed => [
      billLineStatementPaper(printed, {
        kind: purchaseStatementKind,
        search,
        names,
        category: '',
        account: '',
      }),
    ],
  );
  expect(paper?.totals?.[0]).toMatchObject({
    label: 'Total · 2 lines',
    values: { qty: '3', rate: '83.33', amount: '250.00' },
  });
  expect(paper?.lines?.map(({ label, value }) => [label, value])).toEqual([
    ['Product Name : Urea', undefined],
    ['Date Range : 01-06-2025  To : 30-06-2025', 'Quantities in units · Marked lines only'],
  ]);
  expect(paper?.choices?.filter(Boolean)).toEqual(['Grouped by item']);
});
