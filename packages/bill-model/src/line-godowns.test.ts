/*
 * Checks which godowns a line is offered, which one is proposed, and when the user has to choose.
 * These tests share one stock answer and the map that godownStockMap sums from it, so changing a
 * balance shifts the expected results in several of them. Saved lines are checked apart from that,
 * by their own recorded quantities.
 */
import type { GodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { expect, test } from 'vitest';
import { blankBillLine } from './bill-line';
import {
  defaultGodown,
  godownFromSaved,
  godownOptions,
  godownShort,
  godownStockMap,
  lineGodownText,
  needsGodownChoice,
  setLineGodown,
} from './line-godowns';
import { sampleSavedLine } from './sample-bill';

/**
 * Main holds 4 + 2 = 6 of urea in two rows that must be added up. The empty location is stock in
 * no godown, and 'gone' is not among the locations.
 */
const answer: GodownStock = {
  locations: [
    { id: 'main', code: 'M', name: 'Main' },
    { id: 'road', code: 'R', name: 'Bypass road' },
    { id: 'old', code: 'O', name: 'Old' },
  ],
  last_inward: { urea: 'old', dap: 'gone' },
  last_outward: { urea: 'old' },
  balances: [
    { product: 'urea', location: 'main', quantity: 4 },
    { product: 'urea', location: 'main', quantity: 2 },
    { product: 'urea', location: 'road', quantity: 9 },
    { product: 'urea', location: '', quantity: 1 },
    { product: 'dap', location: 'road', quantity: 3 },
  ],
};
const map = godownStockMap(answer);
const line = { ...blankBillLine('1'), product_id: 'urea' };

test('godowns are offered by stock, stock in none last', () => {
  const labels = (keepOrder: boolean) =>
    godownOptions(answer, map, 'urea', keepOrder).map(({ label, stock }) => `${label} ${stock}`);
  expect(labels(false)).toEqual(['Bypass road 9', 'Main 6', 'Old 0', 'No godown 1']);
  expect(labels(true)).toEqual(['Main 6', 'Bypass road 9', 'Old 0', 'No godown 1']);
});

test('goods leave only a godown that holds some', () => {
  expect(defaultGodown(answer, map, 'urea', true)).toBe('old');
  // Old was used last but holds no urea, and with two other godowns in stock there is no single
  // one to fall back on.
  expect(defaultGodown(answer, map, 'urea', false)).toBeUndefined();
  expect(defaultGodown(answer, map, 'dap', true)).toBe('road');
});

test('a godown is asked for only while several hold the item and none is chosen', () => {
  expect(needsGodownChoice(line, answer, map)).toBe(true);
  expect(needsGodownChoice({ ...line, product_id: 'dap' }, answer, map)).toBe(false);
  const link = { movement_id: 'm', quantity: 4, reference: '', movement_date: '' };
  expect(needsGodownChoice({ ...line, quantity: 4, goods_allocations: [link] }, answer, map)).toBe(false);
  // 'none' is stored as an empty stock_location, which counts as a choice where undefined does
  // not.
  const outside = setLineGodown(line, 'none');
  expect(needsGodownChoice(outside, answer, map)).toBe(false);
  expect(lineGodownText(outside, answer)).toBe('No godown');
  expect(godownShort(setLineGodown(line, 'main'), 6.001, map, false)).toBe(true);
});

test('a saved line keeps its one godown, or shows the several it went to', () => {
  const allocation = { movement_id: 'm', quantity: 4, reference: '', movement_date: '' };
  const location = (quantity: number) => ({ location: 'main', quantity });
  // Of the 14 units 4 came with the linked movement, so a single godown has to account for the
  // other 10.
  const saved = sampleSavedLine({ quantity: 14, goods_allocations: [allocation] });
  expect(godownFromSaved({ ...saved, stock_locations: [location(10)] })).toEqual({ stock_location: 'main' });
  expect(godownFromSaved({ ...saved, stock_locations: [location(6), location(4)] })).toEqual({
    recorded_godowns: [location(6), location(4)],
  });
  expect(godownFromSaved(saved)).toEqual({});
});
