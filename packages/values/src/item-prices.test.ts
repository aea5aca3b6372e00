/*
 * Checks typed prices against each other and against those saved before, which excuse a breach
 * that was already there.
 */
import { expect, test } from 'vitest';
import { checkItemPrices } from './item-prices';

const prices = (sale_price: number, alternate_sale_price: number | null, mrp: number) => ({
  sale_price,
  alternate_sale_price,
  mrp,
});

// A tenth of a paisa over the MRP passes, two tenths don't. In the last row the newly set MRP
// brings its rule back.
test.each([
  [prices(100.001, null, 100), undefined, ''],
  [prices(100.002, null, 100), undefined, 'Urea: the sale price 100.00 is above the MRP 100.00.'],
  [prices(90, 95, 0), undefined, 'Urea: the price before GST 95.00 is above the price with GST 90.00.'],
  [prices(0, 95, 0), undefined, ''],
  [prices(120, 130, 100), prices(120, 130, 100), ''],
  [prices(120, 130, 100), prices(120, 130, 0), 'Urea: the sale price 120.00 is above the MRP 100.00.'],
])('prices %j after %j', (typed, saved, message) => {
  expect(checkItemPrices('Urea', typed, saved)).toBe(message);
});
