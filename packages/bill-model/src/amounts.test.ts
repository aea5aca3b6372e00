import fc from 'fast-check';
import { expect, test } from 'vitest';
import {
  addAmounts,
  convertQuantity,
  mulDivAmount,
  multiplyAmounts,
  roundAmount,
  splitInclusive,
  subtractAmounts,
} from './amounts';
import { InvoiceDecimal } from './invoice-decimal';

const exact = InvoiceDecimal.from;

test.each([
  [1.005, 1.01],
  [-1.005, -1.01],
  [0.125, 0.13],
  [-0.125, -0.13],
  [2.675, 2.68],
  [8.165, 8.17],
  [1e-7, 0],
  [-0.001, 0],
  [1e21, 1e21],
  [2 ** 53 / 100, 2 ** 53 / 100],
])('%d rounds to %d', (amount, rounded) => {
  expect(roundAmount(amount)).toBe(rounded);
  expect(exact(amount).round()).toBe(rounded);
});

/** Figures as bills hold them, halves of a paisa among them, and anything else that a number can be. */
const figure = fc
  .oneof(
    {
      weight: 4,
      arbitrary: fc.tuple(fc.integer({ min: -1e11, max: 1e11 }), fc.constantFrom(1, 10, 100, 1000, 2000)),
    },
    {
      weight: 1,
      arbitrary: fc.tuple(
        fc.double({ noNaN: true, noDefaultInfinity: true, min: -1e200, max: 1e200 }),
        fc.constant(1),
      ),
    },
  )
  // No figure of a bill is -0.
  .map(([whole, power]) => whole / power + 0);

test('the quick way gives what exact fractions give', () => {
  fc.assert(
    fc.property(figure, figure, figure, (a, b, c) => {
      expect(roundAmount(a)).toBe(exact(a).round());
      expect(addAmounts(a, b)).toBe(exact(a).add(exact(b)).round());
      expect(subtractAmounts(a, b)).toBe(exact(a).add(exact(-b)).round());
      expect(multiplyAmounts(a, b)).toBe(exact(a).multiply(exact(b)).round());
      if (c !== 0) expect(mulDivAmount(a, b, c)).toBe(exact(a).multiply(exact(b)).divide(exact(c)).round());
    }),
    { numRuns: 5000 },
  );
});

test('figures that are no amounts are refused', () => {
  expect(() => addAmounts(Number.NaN, 1)).toThrow('Invoice amounts must be finite');
  expect(() => multiplyAmounts(1, Number.POSITIVE_INFINITY)).toThrow('Invoice amounts must be finite');
  expect(() => mulDivAmount(1, 1, 0)).toThrow('Invoice divisor must be nonzero');
});

test.each([
  [100, 2.5, { cgst_amount: 2.38, sgst_amount: 2.38, igst_amount: 0, taxable_amount: 95.24 }],
  [118, 9, { cgst_amount: 9, sgst_amount: 9, igst_amount: 0, taxable_amount: 100 }],
])('%d with GST of twice %d% splits to the paisa', (amount, half, split) => {
  expect(splitInclusive(amount, half, half, 0)).toEqual(split);
});

test('quantities convert to the precision of the item', () => {
  expect(convertQuantity(3, 0.25, 3, 12)).toBe(9);
  expect(convertQuantity(1, 0.0005, 3)).toBe(0.001);
  expect(convertQuantity(3, 0.25, 7)).toBe(0);
  expect(convertQuantity(3, 0.25, 2.5)).toBe(0);
});
