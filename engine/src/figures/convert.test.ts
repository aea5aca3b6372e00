/*
 * Checks one packing at a time through factor, unit and conversion: 1.1 g gives 0.0011 kg a pack,
 * so 3000 thousandths come to 0.0033.
 */
import { expect, test } from 'vitest';
import { conversionFactor, convert, convertedUnit } from './convert';

test.each([
  [{ quantity: 500, unit: 'ml' }, 0.5, 'litre', 1.5],
  [{ quantity: 25, unit: 'kg' }, 25, 'kg', 75],
  [{ quantity: 1.1, unit: 'g' }, 0.0011, 'kg', 0.0033],
  [{ quantity: 1, unit: 'nos' }, 0, '', 0],
  [null, 0, '', 0],
])('three packs of %o', (packing, factor, unit, converted) => {
  expect(conversionFactor(packing)).toBe(factor);
  expect(convertedUnit(packing)).toBe(unit);
  expect(convert(factor, 3000)).toBe(converted);
});
