/*
 * Checks when an expiry date counts as past, and how the list numbers repeated batches and orders
 * undated ones, using the real columns and model together.
 */
import { expect, test } from 'vitest';
import { nearExpiryColumns } from './columns';
import { buildNearExpiryLines, isPastExpiry } from './model';

test.each([
  ['30/06/2025', true],
  ['01/07/2025', false],
  ['', false],
  ['soon', false],
])('on 1 July 2025 the expiry "%s" is past: %s', (expiry, isPast) => {
  expect(isPastExpiry(expiry, '2025-07-01')).toBe(isPast);
});

test('the same batch twice on a bill makes two lines, and one without a date stays last', () => {
  const row = (batch_number: string, expiry: string) => ({
    invoice_id: 'bill',
    item_id: 'urea',
    item_name: 'Urea',
    batch_number,
    manufactured: '',
    expiry,
  });
  const rows = [row('A', '2026-01-31'), row('A', '2026-01-31'), row('B', '2025-12-31'), row('C', '')];
  const ids = (sort: string) =>
    buildNearExpiryLines(rows, { sort, q: '' }, nearExpiryColumns('')).lines.map(line => line.id);
  // Without a sort key the rows keep the order they came in. Sorting by expiry moves B ahead,
  // while the two equal A lines stay in order.
  expect(ids('')).toEqual(['bill:urea:A', 'bill:urea:A:2', 'bill:urea:B', 'bill:urea:C']);
  expect(ids('exp')).toEqual(['bill:urea:B', 'bill:urea:A', 'bill:urea:A:2', 'bill:urea:C']);
});
