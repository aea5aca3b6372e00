/*
 * Runs a few made-up sales lines through saleBatchLines and buildSaleBatches, with the choices
 * parsed as from an address, to check their order, filter and counts.
 */
import type { BillLine } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { expect, test } from 'vitest';
import { buildSaleBatches, saleBatchLines } from './model';
import { parseSaleBatchesSearch } from './route';

const line = (id: string, item_id: string, batch: string, bill: string): BillLine => ({
  ...{ id, bill_id: 'b', date: '2025-06-01', bill, ref: '', party_id: '', party: 'Ravi', place: '', item_id },
  ...{ batch, receipt: false, qty: 1, rate: 1, price: 1, amount: 1, value: 1, sale: null },
});
const batch = {
  id: 'x',
  number: 'B1',
  manufacturing_date: '',
  expiry_date: '',
  opening_stock: 0,
  closing_stock: 0,
};
/**
 * Urea has a numbered batch and Rope's has a blank number, so a line without a batch counts as
 * missing for Urea but not for Rope.
 */
const items = new Map([
  ['urea', { name: 'Urea', batches: [batch] }],
  ['rope', { name: 'Rope', batches: [{ ...batch, number: '' }] }],
]);
const lines = saleBatchLines(
  [
    line('1', 'urea', 'B1', 'P-10'),
    line('2', 'urea', ' ', 'P-2'),
    line('3', 'rope', '', 'P-3'),
    line('4', 'gone', '', 'P-1'),
  ],
  items,
);

// All dates are equal, so date order falls to the bill number, compared by value: P-2 stands
// before P-10.
test.each([
  [{}, '4 2 3 1'],
  [{ order: 'item' }, '4 3 2 1'],
  [{ batch: 'none', q: 'no batch' }, '4 2 3'],
  [{ batch: 'with' }, '1'],
])('with %j the sales stand as %s, and all that miss a batch are counted', (search, ids) => {
  const view = buildSaleBatches(lines, parseSaleBatchesSearch(search), {});
  expect(view.lines.map(({ id }) => id).join(' ')).toBe(ids);
  expect([view.without, view.missing]).toEqual([3, 1]);
});
