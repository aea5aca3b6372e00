/*
 * Checks sorts as texts: each is parsed, perhaps toggled, and formatted again, so one expected
 * string covers keys, directions and order.
 */
import { expect, test } from 'vitest';
import { compareEmptyLast, formatSortSpec, parseSortSpec, toggleSortKey } from './sort-keys';

const KEYS = ['amount', 'date', 'a', 'b', 'c', 'd'];
const read = (text: unknown) => parseSortSpec(text, KEYS);

// The minus is cut off before the key is trimmed. So '- date' still reads as descending, while '
// -date' leaves the unknown key '-date' and is dropped.
test.each([
  ['-amount,date,-amount', '-amount,date'],
  ['amount,total', 'amount'],
  ['total', ''],
  ['- date', '-date'],
  [' -date', ''],
  ['a,b,c,d,amount', 'a,b,c,d'],
  [7, ''],
])('the sort %s reads as "%s"', (text, clean) => {
  expect(formatSortSpec(read(text))).toBe(clean);
});

// With largest first as default, adding clicks take a from '-a' to 'a' to gone; a sole key is
// reversed instead, and a fifth replaces the last.
test.each([
  ['', 'date', false, true, '-date'],
  ['date,a', 'date', false, false, '-date,a'],
  ['date,a', 'a', false, true, '-a'],
  ['date', 'a', true, true, 'date,-a'],
  ['date,-a', 'a', true, true, 'date,a'],
  ['date,a', 'a', true, true, 'date'],
  ['a', 'a', true, true, '-a'],
  ['a,b,c,d', 'date', true, false, 'a,b,c,date'],
])('"%s", a click on %s (adding: %s, largest first: %s) gives "%s"', (sort, key, adding, desc, next) => {
  expect(formatSortSpec(toggleSortKey(read(sort), key, adding, desc))).toBe(next);
});

test('lines without a value stand last in both directions', () => {
  const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));
  const sorted = (desc: boolean) => ['', 'b', 'a'].sort((a, b) => compareEmptyLast(a, b, compare, desc));
  expect(sorted(false)).toEqual(['a', 'b', '']);
  expect(sorted(true)).toEqual(['b', 'a', '']);
});
