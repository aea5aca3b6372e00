/*
 * Compares the texts of two values: the order of members and an undefined member make no
 * difference, the order of a list does.
 */
import { expect, test } from 'vitest';
import { stableStringify } from './stable-json';

test.each([
  ['members in another order', { b: 1, a: { d: [1], c: null } }, { a: { c: null, d: [1] }, b: 1 }, true],
  ['lists in another order', { a: [1, 2] }, { a: [2, 1] }, false],
  ['a member without a value', { a: 1, b: undefined }, { a: 1 }, true],
])('%s', (_, one, other, same) => {
  expect(stableStringify(one) === stableStringify(other)).toBe(same);
});
