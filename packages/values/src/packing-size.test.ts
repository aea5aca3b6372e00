/*
 * Tries the label parser and the check of a typed size against tables of real spellings. Sizes
 * come out in the order in which the parser gives them, the whole pack first.
 */
import { expect, test } from 'vitest';
import { checkPackingSize, parsePackingSizes } from './packing-size';

test.each([
  ['500 ml', '500 ml'],
  ['1.5LT', '1.5 l'],
  ['1LTR(2)', '1 l'],
  ['20X250GM', '5000 g, 250 g'],
  ['1L+500ML', '1500 ml'],
  ['1KG+500ML', ''],
  ['1L+1L+1L', ''],
  ['100ML/G', '100 ml, 100 g'],
  ['10SEEDS', '10 nos'],
  ['BAG', ''],
  ['5KG BAG', ''],
  ['0ML', ''],
  ['0X100ML', ''],
])('%s holds %s', (label, sizes) => {
  const shown = parsePackingSizes(label).map(({ quantity, unit }) => `${quantity} ${unit}`);
  expect(shown.join(', ')).toBe(sizes);
});

// Two amounts fit 20X250GM: one pack of 250 g, or the whole 20 × 250 g = 5 kg. A label without a
// readable size accepts what is typed.
test.each([
  ['1.5LT', 1.5, 'l', ''],
  ['1.5LT', 1500, 'ml', ''],
  [' 1.5lt', 1.5, 'ml', '1.5LT says 1.5 l; the size is 1.5 ml.'],
  ['20X250GM', 250, 'g', ''],
  ['20X250GM', 5, 'kg', ''],
  ['1L+1L+1L', 3, 'kg', ''],
  ['BAG', 50, 'kg', ''],
  ['BAG', 50, '', 'Choose the unit of the size.'],
  ['BAG', 0, 'kg', 'Enter how much one pack holds, more than zero.'],
  ['BAG', Number.NaN, 'kg', 'Enter how much one pack holds, more than zero.'],
])('%s with a size of %d %s: "%s"', (label, quantity, unit, message) => {
  expect(checkPackingSize(label, quantity, unit)).toBe(message);
});
