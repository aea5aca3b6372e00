/*
 * Checks the plain functions behind the grid, which read whole numbers, find the next editable
 * cell and swap rows, with their refusals and ends.
 */
import { expect, test } from 'vitest';
import { nextEditableCell, swapRows } from './cell-moves';
import { parseWholeNumber } from './whole-number';

test.each([
  ['1,200', {}, 1200],
  [' 12 ', {}, 12],
  ['5x', {}, { error: 'Enter a whole number.' }],
  ['-3', {}, { error: 'Enter a whole number.' }],
  ['1.5', { label: 'copy count' }, { error: 'Enter a whole copy count.' }],
  ['0', { min: 1, label: 'copy count' }, { error: 'The copy count must be 1 or more.' }],
])('%j with %j reads as %j', (text, rules, outcome) => {
  expect(parseWholeNumber(text, rules)).toEqual(outcome);
});

test('the next cell to fill in may stand in another row, and there may be none', () => {
  // Two rows of three columns, where column 0 can't be edited: a step on from row 0, column 2
  // passes over column 0 of row 1 and lands on column 1.
  const next = (row: number, column: number, step: 1 | -1) =>
    nextEditableCell({ row, column }, step, 2, 3, cell => cell.column > 0);
  expect(next(0, 2, 1)).toEqual({ row: 1, column: 1 });
  expect(next(1, 1, -1)).toEqual({ row: 0, column: 2 });
  expect([next(1, 2, 1), next(0, 1, -1)]).toEqual([null, null]);
});

test('rows swap places, but not over the ends', () => {
  expect(swapRows(['a', 'b', 'c'], 1, 1)).toEqual(['a', 'c', 'b']);
  // A swap past either end leaves the order as it was.
  expect(swapRows(['a', 'b'], 0, -1)).toEqual(['a', 'b']);
  expect(swapRows(['a', 'b'], 1, 1)).toEqual(['a', 'b']);
});
