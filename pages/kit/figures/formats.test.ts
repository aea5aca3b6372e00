/*
 * Pins down how figures are written in reports and how typed amounts are read back, with one table
 * for each direction and a last test for addresses.
 */
import { expect, test } from 'vitest';
import { parseAmountText, searchAmount } from './amount-text';
import {
  blankZero,
  formatAmountOrBlank,
  formatDrCr,
  formatFixedAmount,
  formatReportAmount,
  formatReportQuantity,
  formatThreeDecimals,
} from './formats';

// The calls run while the table is built, so the test only compares texts. Halves round upwards:
// 0.125 gives 0.13, but -0.125 gives −0.12. The expected minus is the true sign, not a hyphen.
test.each([
  [formatFixedAmount(-1234567.5), '−12,34,567.50'],
  [formatFixedAmount(-0.125), '−0.12'],
  [formatFixedAmount(0.125), '0.13'],
  [formatFixedAmount(-0.004), '0.00'],
  [formatFixedAmount(Number.NaN), '0.00'],
  [formatAmountOrBlank(0.004), ''],
  [formatAmountOrBlank(0.005), '0.01'],
  [formatDrCr(-250, false), '250.00 Dr'],
  [formatDrCr(250, true), '250.00 Cr'],
  [formatDrCr(0.001, true), ''],
  [formatReportAmount(undefined), '0.00'],
  [formatReportQuantity(-2.5), '−2.5'],
  [formatReportQuantity(0), '0'],
  [formatReportQuantity(-0.0001), '0'],
  [formatThreeDecimals(null), '0.000'],
  [blankZero(formatReportAmount)(0), ''],
  [blankZero(formatReportAmount)(1), '1.00'],
])('%j is written %j', (text, expected) => {
  expect(text).toBe(expected);
});

// `Number` alone would read '0x10' as 16 and '' as 0; the decimal pattern refuses both.
test.each([
  ['1,23,456.789', 123456.79],
  [' 12 ', 12],
  [-2.5, -2.5],
  ['12 kg', undefined],
  ['0x10', undefined],
  ['', undefined],
  [true, undefined],
])('the text %j is the amount %s', (text, amount) => {
  expect(parseAmountText(text)).toBe(amount);
});

test('an address keeps an amount as it was typed', () => {
  // '1e999' fits the pattern but becomes infinite, so it's dropped like '-1'.
  expect([' 12.50 ', 7, '50,00,000', '-1', '1e999', 'all'].map(searchAmount)).toEqual([
    ...['12.50', '7', '5000000'],
    ...['', '', ''],
  ]);
});
