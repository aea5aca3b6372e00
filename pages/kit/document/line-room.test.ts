/*
 * Checks with plain numbers, without a browser, which columns go behind `exp` as the room shrinks.
 */
import { expect, test } from 'vitest';
import { keepInSight } from './line-room';

const columns = [
  { key: 'code', yields: 1 },
  { key: 'item' },
  { key: 'tax', yields: 2 },
  { key: 'mfg', yields: 3 },
  { key: 'exp' },
  { key: 'accounts', wrap: true },
];
const widths = new Map([['', 1], ...columns.map(({ key }): [string, number] => [key, 10])]);

// `exp` ends at 1 + 5 × 10 = 51; without `code` at 41, without `tax` too at 31.
test.each([
  [51, 'code item tax mfg exp accounts'],
  [50, 'item tax mfg exp code accounts'],
  [40, 'item mfg exp code tax accounts'],
  [10, 'item exp code tax mfg accounts'],
])('in %i rem as many columns give way as the expiry date needs', (roomRem, order) => {
  const placed = keepInSight(columns, 'exp', widths, roomRem);
  expect(placed.map(({ key }) => key).join(' ')).toBe(order);
});
