/*
 * Checks the models behind three goods reports: rate differences, the godown stock pool and
 * pending delivery notes. Small rows go through the same column tables and builders as the pages
 * use, and the tests compare lines, group headings, totals and the changes sent back to the books.
 */
import type { PendingDeliveryNote } from '@zarvo/native-contract/books/reports/goods/pending-delivery-notes';
import type { RateDifferenceRow } from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { expect, test } from 'vitest';
import { groupLevel, isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { pendingDeliveryColumns } from './pending-delivery-notes/columns';
import { buildPendingDeliveryLines, pendingDeliveryParties } from './pending-delivery-notes/model';
import { buildPoolReportView, poolColumns } from './pool-report';
import { rateDifferenceColumns } from './rate-difference/columns';
import {
  agreedPriceChanges,
  buildRateDifferenceLines,
  isRateDifferenceOpen,
  rateDifferenceNets,
  rateDifferencePrintRows,
  roundDifference,
  withRateDifference,
} from './rate-difference/model';

const ALL = { q: '', sort: '' };

/**
 * By default a sale of 3 units billed at 10 with no agreed price. The changes are spread last, so
 * they win over these values.
 */
function billed(changes: Partial<RateDifferenceRow>): RateDifferenceRow {
  return {
    ...{
      line_id: 'a',
      invoice_id: 'i',
      invoice_number: 'P-1',
      invoice_date: '2025-06-01',
      date: '2025-06-02',
    },
    ...{ kind: 'SIN', account_id: 'p', product_id: 'u', product_name: 'Urea', company: 'IFFCO', batch: '' },
    ...{ quantity: 3, billed_rate: 10, agreed_rate: 0, credited_note_id: '', year: '' },
    ...changes,
  };
}

/**
 * The first differs by 0.125 on 3 units, which is 0.375 and rounds to 0.38. The return differs by
 * 1 on 3 units. The purchase has no agreed price and so no difference until one is typed.
 */
const rows = [
  billed({ agreed_rate: 9.875 }),
  billed({ line_id: 'b', kind: 'SR', agreed_rate: 9, product_name: 'Dap', company: '' }),
  billed({ line_id: 'c', kind: 'PIN' }),
];

test('a difference follows the typed price, the saved one, or is none; Find leaves the kinds whole', () => {
  // Typed prices go by line id and come before saved ones: 8 on the purchase gives 2 x 3 = 6.
  const view = buildRateDifferenceLines(rows, ALL, rateDifferenceColumns, new Map([['c', 8]]));
  expect(view.lines.map(({ figures }) => figures.diff)).toEqual([0.38, 3, 6]);
  expect(view.byKind).toEqual({ PIN: 6, PR: 0, SIN: 0.38, SR: 3 });
  // Returns are taken off their own side, so sales come to 0.38 - 3 = -2.62.
  expect(rateDifferenceNets(view.byKind)).toEqual({ purchases: 6, sales: -2.62 });
  // Find leaves the two Urea lines, 6 units in all. The typed 0 puts aside the saved 9.875 and
  // leaves no difference, while the sales return, which Find hides, still counts in its kind.
  const found = buildRateDifferenceLines(
    rows,
    { ...ALL, q: 'urea' },
    rateDifferenceColumns,
    new Map([['a', 0]]),
  );
  expect(found.totals).toEqual({ qty: 6, diff: 0 });
  expect(found.byKind.SR).toBe(3);
  // The nearest binary value to 1.005 lies just below it, so plain rounding of the hundredfold
  // would give 1.00.
  expect(roundDifference(1.005)).toBe(1.01);
});

test('lines are printed by kind and company, and sent as the page had read them', () => {
  const { lines } = buildRateDifferenceLines(rows, ALL, rateDifferenceColumns);
  const printed = rateDifferencePrintRows(lines).rows;
  // Companies stand in the kinds: so a page that goes on with one names both.
  const named = (row: ReportRow) =>
    isGroupRow(row) ? `${'> '.repeat(groupLevel(row))}${row.label}` : row.id;
  // The return has no company and stands straight under its kind, without a heading between. The
  // purchase is printed although it has no difference.
  expect(printed.map(named)).toEqual([
    ...['PURCHASES', '> IFFCO', 'c'],
    ...['SALES', '> IFFCO', 'a'],
    ...['SALES RETURNS', 'b'],
  ]);
  // Only the line with a typed price is sent. The price and quantity that the page had read go
  // along as the expected ones, and a typed 0 is sent as a real change.
  expect(agreedPriceChanges(rows, new Map([['b', 0]]))).toMatchObject([
    { line_id: 'b', expected_agreed_price: 9, expected_quantity: 3, agreed_price: 0 },
  ]);
});

test('sales with a difference can be credited once, and a return takes its part back', () => {
  const credited = billed({ line_id: 'd', agreed_rate: 9, credited_note_id: 'n' });
  const { lines } = buildRateDifferenceLines(
    [...rows, credited],
    ALL,
    rateDifferenceColumns,
    new Map([['c', 8]]),
  );
  // The purchase has a difference of 6 but is no sale, and the fourth line already has its credit
  // note, so neither is open.
  expect(lines.filter(isRateDifferenceOpen).map(({ id }) => id)).toEqual(['a', 'b']);
  // Lines keep the order of the rows, so the second of both is the sales return.
  const [, returned] = lines;
  const [, row] = rows;
  // The difference itself stays 3; only the net one turns negative, because it is a return.
  expect(row && returned && withRateDifference(row, returned)).toMatchObject({
    ...{ difference_rate: 1, difference: 3, net_difference: -3 },
  });
});

test('godowns head their items from two on, what lies in none first', () => {
  const text = (key: string) => ({ key, label: key, numeric: false });
  const columns = [
    text('item_name'),
    text('location_name'),
    { key: 'quantity', label: 'Stock', numeric: true },
  ];
  const table = poolColumns(columns, {}, 'units');
  const row = (item_name: string, location_name: string, quantity: unknown) => ({
    ...{ item_id: item_name, item_name, location_name, quantity },
  });
  // One quantity is no number. It keeps its row but adds nothing, so the total is 2 + 1.5 = 3.5.
  const list = [row('Urea', 'Store', 2), row('Dap', '', 1.5), row('Urea', '', 'none')];
  const shown = (all: typeof list) =>
    buildPoolReportView(
      { columns, rows: all },
      { ...ALL, sort: '-quantity', groupKey: 'location_name' },
      table,
    );
  const view = shown(list);
  expect(view.rows.map(found => (isGroupRow(found) ? found.label : found.name))).toEqual([
    ...['Unassigned', 'Dap', 'Urea'],
    ...['Store', 'Urea'],
  ]);
  expect(view.totals).toEqual({ quantity: 3.5 });
  // A single godown needs no heading, so one item gives one row.
  expect(shown(list.slice(0, 1)).rows).toHaveLength(1);
});

test('goods without an account stand under the name of their party', () => {
  // Has no account and no document reference: the party is known by its trimmed name, and the
  // number shown falls back to R 7.
  const note: PendingDeliveryNote = {
    ...{ id: '1', business_purpose: 'purchase', account_id: '', account_name: ' Coastal ', item_id: 'u' },
    ...{ item_name: 'Urea', date: '2025-06-01', document_reference: '', reference: 'R 7', sku: '' },
    ...{ pending_quantity: 2, quoted_unit_price: 5, pending_value: 10 },
  };
  // The second spells the party in capitals and still joins the first. The third is a return, so
  // it is missing from the totals of 4 units and 20.
  const notes = [
    note,
    { ...note, id: '2', account_name: 'COASTAL' },
    { ...note, id: '3', business_purpose: 'purchase_return' },
  ];
  const view = buildPendingDeliveryLines(
    notes,
    { ...ALL, kind: 'purchase', party: [] },
    pendingDeliveryColumns,
  );
  expect(view.rows.map(row => (isGroupRow(row) ? row.label : row.text.dc))).toEqual([
    'Coastal',
    'R 7',
    'R 7',
  ]);
  expect(view.totals).toEqual({ units: 4, amount: 20 });
  // The key holds the name in capitals, while the label keeps the spelling met first.
  expect(pendingDeliveryParties(notes, 'purchase')).toEqual([{ value: 'name:COASTAL', label: 'Coastal' }]);
});
