/*
 * Checks that longestFigures measures a column over the whole list, even for a few of its lines.
 */
import { expect, test, vi } from 'vitest';
import { longestFigures } from './longest-figures';

const lines = Array.from({ length: 10_002 }, (_, place) => ({ id: String(place), amount: place * 10 }));
type Line = (typeof lines)[number];

test('the longest figure of a long list is known of all its lines after one reading', () => {
  const figure = vi.fn((row: object) => ('amount' in row ? Number(row.amount) : 0));
  const longestOf = (rows: readonly Line[]) =>
    longestFigures([{ key: 'amount', figure, format: String }], rows, lines).get('amount')?.();
  // The full list has to come first: its 10,002 rows exceed LONG_LIST, so its range is kept for
  // the shorter calls.
  expect(longestOf(lines)).toBe('100010');
  expect(longestOf(lines.slice(0, -1))).toBe('100010');
  expect(longestOf(lines.slice(0, 5))).toBe('100010');
  expect(figure).toHaveBeenCalledTimes(lines.length);
});
