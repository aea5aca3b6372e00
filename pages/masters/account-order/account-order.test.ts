/*
 * Checks how `orderAfter` reads a new order from rows made by `typeRows`, both from a typed place
 * and from rows that changed seats.
 */
import { expect, test } from 'vitest';
import { orderAfter } from '~/kit/edit-grid/row-order';
import { typeRows } from './model';

const rows = typeRows(
  [...'abcde'].map(id => ({ id, name: id })),
  [{ account_type: 'b' }, { account_type: 'b' }],
);

// A place past the end means the last one: c at 99 gives abdec.
test.each([
  ['c', 99, 'abdec'],
  ['c', 1, 'cabde'],
  ['a', 3, 'bcade'],
  ['b', 2, 'abcde'],
])('%s, given place %i, makes the order %s', (id, position, order) => {
  // Only the number changes here; the rows keep their old sequence.
  const after = rows.map(row => (row.id === id ? { ...row, position } : row));
  expect(orderAfter(rows, after).join('')).toBe(order);
});

test('two rows swapped by their key stay swapped', () => {
  const [first, second, ...others] = rows;
  expect(first && second && orderAfter(rows, [second, first, ...others]).join('')).toBe('bacde');
  expect(rows.map(({ accounts }) => accounts)).toEqual([0, 2, 0, 0, 0]);
});
