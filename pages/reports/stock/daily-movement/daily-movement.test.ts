/*
 * Tests the daily movement view from raw rows and receipts through to the cells of the workbook.
 * The fixtures have one item with purchases and a return, one that only sold, and one that didn't
 * move. Each test builds its view through the real search parser and column table, so the defaults
 * of the parser are tested along with it.
 */
import type { MovementReceipt } from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import { sumColumns } from '~/kit/report/column-sums';
import { paperColumns } from '~/kit/report/list-columns';
import { reportTable } from '~/kit/report/print/report-table';
import { isGroupRow, markedView } from '~/kit/report/report-view';
import { dailyMovementColumns } from './columns';
import { buildDailyMovementView } from './model';
import { parseDailyMovementSearch } from './route';

/**
 * An item at rest, with 9 in stock. The totals aren't worked out from what a test passes in, so
 * inward stays 0 here even with purchases of 2,000.
 */
const row = (item_id: string, moved: Partial<StockRow>): StockRow => ({
  item_id,
  item_name: item_id,
  product_name: item_id,
  company_name: 'Agro',
  technical_name: '',
  packing_label: '',
  packing_factor: 1,
  register_page: '',
  opening_stock: 9,
  purchases: 0,
  sales_returns: 0,
  inward: 0,
  total: 9,
  sales: 0,
  purchase_returns: 0,
  leakage: 0,
  outward: 0,
  closing_stock: 9,
  ...moved,
});
/**
 * The spaces around the name and the empty batch and manufacturing date are there to show that the
 * text of a receipt is trimmed and its blanks left out.
 */
const receipt = (item_id: string, date: string, own: Partial<MovementReceipt>): MovementReceipt => ({
  item_id,
  date,
  party_name: ' Ravi ',
  reference: 'P-1',
  batch_number: '',
  invoice_id: 'bill',
  manufactured: '',
  expiry: '2027-01-31',
  purchases: 0,
  sales_returns: 0,
  ...own,
});
const ROWS = [
  row('Urea', { purchases: 2_000, sales_returns: 5 }),
  row('Still', {}),
  row('Neem', { sales: 1 }),
];
/**
 * The return comes first and dates from between the two purchases, so the expected order can come
 * only from putting purchases first. The receipt of Still belongs to an item whose row shows no
 * movement, and must not appear.
 */
const RECEIPTS = [
  receipt('Urea', '2025-06-03', { sales_returns: 5 }),
  receipt('Urea', '2025-06-02', { purchases: 500 }),
  receipt('Urea', '2025-06-04', { purchases: 1_500 }),
  receipt('Still', '2025-06-02', { purchases: 1 }),
];
const build = (search: object) => {
  const choices = parseDailyMovementSearch({ unit: 'tonnes', ...search });
  return buildDailyMovementView(ROWS, RECEIPTS, new Map(), choices, dailyMovementColumns(choices));
};

test('what moved stands there with its receipts, purchases first, in the unit of the statement', () => {
  const view = build({});
  // Purchases of 2,000 and returns of 5 make 2,005 units, which is 2.005 tonnes; the receipts
  // under Urea add up to the same.
  expect(view.rows.map(line => (isGroupRow(line) ? line.label : [line.name, line.figures.inward]))).toEqual([
    ['Neem', 0],
    ['Urea', 2.005],
    ['[P] -> Ravi  P-1  31/01/2027', 0.5],
    ['[P] -> Ravi  P-1  31/01/2027', 1.5],
    ['[SR]-> Ravi  P-1  31/01/2027', 0.005],
  ]);
  // Had the receipts been counted along with their item, this would be 4.01.
  expect(view.totals.inward).toBe(2.005);
  expect(build({ sources: false }).rows).toHaveLength(2);
  // The receipts of Urea go with their item, though the search never looks at them.
  expect(build({ q: 'neem' }).rows).toHaveLength(1);
});

test('a marked item keeps its receipts, which count for nothing of their own', () => {
  const table = dailyMovementColumns(parseDailyMovementSearch({}));
  const marked = markedView(build({ group: 'manufacturer' }), new Set(['Urea']), items =>
    sumColumns(table, items),
  );
  expect(marked).toMatchObject({ count: 1, totals: { inward: 2.005 } });
  // The id of a receipt begins with "source:", that of an item is its bare id, so the part before
  // the first colon tells them apart.
  expect(marked.rows.map(({ id }) => id.split(':')[0])).toEqual([
    'group',
    'Urea',
    'source',
    'source',
    'source',
  ]);
  expect(marked.rows[0]).toMatchObject({ count: 1, figures: { inward: 2.005 } });
});

test('in the workbook a receipt stands beside the columns whose sums it is part of', () => {
  const search = parseDailyMovementSearch({ unit: 'units' });
  const view = build({ unit: 'units' });
  const columns = paperColumns(dailyMovementColumns(search), search, view.rows);
  const model = { title: '', footer: '', columns, rows: view.rows };
  const table = runAtOnce(reportTable(model, 'export'));
  const inColumn = (key: string) => {
    const place = table.columns.findIndex(column => column.key === key);
    // An empty cell is falsy and gives way to an empty list, which flatMap drops; the text "0"
    // stays.
    return table.rows.flatMap(row => (row.kind === 'line' && row.values[place]) || []);
  };
  // The three receipts make up the 2,005 beside them, while Neem, which only sold, has 0 and no
  // receipt.
  expect([inColumn('inward'), inColumn('received')]).toEqual([
    ['0', '2,005'],
    ['500', '1,500', '5'],
  ]);
});
