/*
 * Checks that a typed price becomes a rounded amount, null or a refusal.
 */
import { expect, test } from 'vitest';
import { parseMoneyCell } from './item-line';

// In binary 1.005 lies just below the half, yet it must round up.
test.each([
  ['1,00,000,000', 100_000_000],
  ['12.345', 12.35],
  ['1.005', 1.01],
  ['8.575', 8.58],
  [' ', null],
  ['0', 0],
  ['100000000.01', { error: 'MRP is too large.' }],
  ['-1', { error: 'MRP must be a number of 0 or more.' }],
  ['12a', { error: 'MRP must be a number of 0 or more.' }],
])('a price typed as "%s"', (text, amount) => {
  expect(parseMoneyCell('MRP', text)).toEqual(amount);
});
