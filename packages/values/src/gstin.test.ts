import { expect, test } from 'vitest';
import { gstinFormatProblem, gstinStateCode } from './gstin';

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
