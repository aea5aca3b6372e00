/*
 * Checks `visibleRows` with one list of words, whose spelling alone says which are groups and how
 * deep they stand.
 */
import { expect, test } from 'vitest';
import { visibleRows } from './folding';

test.each([
  ['', 'top Ravi North a South b Suresh North c'],
  ['North', 'top Ravi North South b Suresh North'],
  ['Ravi', 'top Ravi Suresh North c'],
  ['Ravi South', 'top Ravi Suresh North c'],
])('with %j folded these rows show: %s', (folded, shown) => {
  const rows = 'top Ravi North a South b Suresh North c'.split(' ');
  const isGroup = (row: string) => /^[A-Z]/.test(row);
  const isFolded = (row: string) => folded.split(' ').includes(row);
  // Folding Ravi at level 0 hides North and South at level 1, until Suresh, again 0, ends it.
  const level = (row: string) => (row.endsWith('th') ? 1 : 0);
  expect(visibleRows(rows, isGroup, isFolded, level).join(' ')).toBe(shown);
});
