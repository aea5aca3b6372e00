/*
 * Checks the side for several type names; 'bank(l) ' shows that capitals and outer spaces don't
 * count.
 */
import { expect, test } from 'vitest';
import { usualOpeningSide } from './opening-side';

test.each([
  ['Bank', 'debit'],
  ['bank(l) ', 'credit'],
  ['Fixed Assets', 'debit'],
  ['Customer', 'debit'],
  ['Customer - Supplier', 'credit'],
  ['', 'debit'],
])('the opening balance of the type %j is mostly one in %s', (type, side) => {
  expect(usualOpeningSide(type)).toBe(side);
});
