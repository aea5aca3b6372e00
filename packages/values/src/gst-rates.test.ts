/*
 * Keeps a printed half, such as 2.5 of 5, from passing for a full rate.
 */
import { expect, test } from 'vitest';
import { PRINTED_GST_RATES } from './gst-rates';

test('no rate that photos are read with is half of another', () => {
  // Zero is half of itself and would always be found.
  const rates = PRINTED_GST_RATES.filter(rate => rate > 0);
  expect(rates.filter(rate => rates.includes(rate / 2))).toEqual([]);
});
