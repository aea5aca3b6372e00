/*
 * Tests the form of a GSTIN apart from its check character: the first table needs only the
 * pattern, the second also the right last character.
 */
import { expect, test } from 'vitest';
import { gstinDoubt, gstinFormatProblem, gstinStateCode, isPossibleGstin } from './gstin';

test.each([
  ['29ABCDE1234F1Z5', '29', ''],
  [' 29abcde1234f1z5 ', '29', ''],
  ['29ABCDE1234F1Z', '', 'A GSTIN has 15 characters.'],
  ['29ABCDE1234F1Y5', '', 'This GSTIN is not in the standard format.'],
  ['  ', '', ''],
])('GSTIN "%s" lies in state "%s"; problem: "%s"', (gstin, state, problem) => {
  expect(gstinStateCode(gstin)).toBe(state);
  expect(gstinFormatProblem(gstin)).toBe(problem);
});

// One changed digit, 9 to 8, already asks for another last character.
test.each([
  [' 27aapfu0939f1zv ', true],
  ['27AAPFU0939F1Z1', false],
  ['27AAPFU0938F1ZV', false],
  ['27AAPFU0939F1Z', false],
  ['', false],
])('GSTIN "%s" can exist: %s', (gstin, canExist) => {
  expect(isPossibleGstin(gstin)).toBe(canExist);
  // Only 15 characters raise a doubt; shorter texts get none.
  expect(gstinDoubt(gstin) !== '').toBe(!canExist && gstin.length === 15);
});
