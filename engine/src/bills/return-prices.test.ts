/*
 * Checks that prices worked out for returned goods add up to the billed amounts to the paisa. The
 * first test draws random sales, computes them as bill lines, and sends every return through the
 * same steps: price what is left, choose the original bill, set the units. The other two give
 * withReturnPrices fixed figures, for goods returned at a lower price and for two lines at one
 * price.
 */
import type { BillTax } from '@zarvo/bill-model/bill-line';
import { setLineUnits } from '@zarvo/bill-model/line-changes';
import { chooseOriginalBill } from '@zarvo/bill-model/original-bills';
import { sampleLine } from '@zarvo/bill-model/sample-bill';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { paise, thousandths, units } from '../figures/amounts';
import { type BilledGoods, type OriginalGoods, withReturnPrices } from './return-prices';

type Computed = ReturnType<typeof sampleLine>;

/**
 * Turns a computed line into the thousandths and paise that withReturnPrices expects. With the
 * batch empty on both sides, every batch matches.
 */
function goodsOf(line: Computed): BilledGoods {
  return {
    batch_id: '',
    quantity: thousandths(line.quantity),
    taxable_amount: paise(line.taxable_amount),
    net_amount: paise(line.net_amount),
  };
}

function billed(line: Computed, { isIgst }: BillTax): OriginalGoods {
  return { ...goodsOf(line), tax_rate: line.gst_rate, is_igst: Number(isIgst) };
}

/** A return of so many units, at the price that the page takes from the original bill. */
function bringBack(original: OriginalGoods, before: BilledGoods[], quantity: number, tax: BillTax) {
  // The prices are written onto the original itself, but its quantity and amounts stay as billed,
  // so the same object can be passed again for the next part.
  const [priced] = withReturnPrices([original], before);
  if (!priced) throw new Error('The bill has a line.');
  const { unit_price, included_unit_price, tax_rate, left } = priced;
  const listed = { key: 'k', product_id: 'item', invoice_no: 'S-1', invoice_date: '2025-06-01' };
  const batch = { batch: '', batch_id: '', manufactured: '', expiry: '' };
  const sums = {
    billed_rate: 0,
    quantity: units(original.quantity),
    bill_quantity: units(original.quantity),
    returned: 0,
    left,
    taken_off: 0,
    state_code: '',
  };
  const prices = { unit_price, included_unit_price, tax_rate };
  const ref_invoices = [{ ...listed, ...batch, ...sums, ...prices, year: '' }];
  // The line starts at 28, which is none of the rates in anySale, so it differs from the
  // original's until the bill is chosen.
  const chosen = chooseOriginalBill(sampleLine({ ref_invoices, gst_rate: 28 }, tax), 'k', tax);
  // The quantity comes in thousandths, while the line counts in units.
  return goodsOf(setLineUnits(chosen, units(quantity), tax));
}

/**
 * Prices run from 1.00 to 2000.00 and discounts from 0 to 20 percent, both in steps of a
 * hundredth.
 */
const anySale = fc.record({
  quantity: fc.integer({ min: 1, max: 40 }),
  price: fc.integer({ min: 100, max: 200_000 }).map(value => value / 100),
  gst_rate: fc.constantFrom(0, 5, 12, 18),
  discount: fc.integer({ min: 0, max: 2000 }).map(value => value / 100),
  hasGstin: fc.boolean(),
  isIgst: fc.boolean(),
  parts: fc.array(fc.integer({ min: 1, max: 12 }), { minLength: 1, maxLength: 8 }),
});

test('all goods together give back what was billed, and no way of bringing them gives back more', () => {
  fc.assert(
    fc.property(anySale, ({ quantity, price, gst_rate, discount, hasGstin, isIgst, parts }) => {
      const tax = { hasGstin, isIgst };
      const sold = sampleLine(
        {
          ...{ quantity, unit_price: price, included_unit_price: price, gst_rate },
          discount_tax_basis: hasGstin ? 'exclusive' : 'inclusive',
          discounts: [{ basis: 'percent', value: discount }],
        },
        tax,
      );
      const original = billed(sold, tax);
      // Everything returned at once must equal the sale itself.
      expect(bringBack(original, [], original.quantity, tax)).toEqual(goodsOf(sold));

      const back: BilledGoods[] = [];
      let left = quantity;
      // The full quantity at the end takes whatever the random parts left. Of 10 units with parts
      // 4 and 3, the last return has 3; once nothing is left, further parts are skipped.
      for (const part of [...parts, quantity]) {
        const units = Math.min(part, left);
        // Each part is priced against those before it, so the order of the returns matters.
        if (units > 0) back.push(bringBack(original, back, units * 1000, tax));
        left -= units;
      }
      const given = (figure: 'taxable_amount' | 'net_amount') =>
        back.reduce((sum, { [figure]: amount }) => sum + amount, 0);
      expect(given('net_amount')).toBe(original.net_amount);
      expect(given('taxable_amount')).toBe(original.taxable_amount);
    }),
    { numRuns: 300 },
  );
});

test('goods taken back for less, as was agreed, leave the price of the others alone', () => {
  // Ten units were billed at 1000.00 before tax, and five came back at 400.00 instead of 500.00.
  // That leaves 600.00 open, but the other five are worth only their share, 500.00, so a unit
  // stays at 100.
  const original = { batch_id: 'a', quantity: 10_000, taxable_amount: 100_000, net_amount: 118_000 };
  const half = { batch_id: 'a', quantity: 5_000, taxable_amount: 40_000, net_amount: 47_200 };
  const sold = [
    { ...original, tax_rate: 18, is_igst: 0 },
    // Given along with the others.
    { ...original, batch_id: 'b', taxable_amount: 0, net_amount: 0, tax_rate: 18, is_igst: 0 },
  ];
  expect(withReturnPrices(sold, [half])).toMatchObject([
    { unit_price: 100, included_unit_price: 118 },
    { unit_price: 0, included_unit_price: 0 },
  ]);
});

test('goods of two lines at one price give back what both had, whichever they are taken from', () => {
  const line = { batch_id: 'a', tax_rate: 18, is_igst: 0 };
  const sold = [
    { ...line, quantity: 11_000, taxable_amount: 93_220, net_amount: 110_000 },
    { ...line, quantity: 2_000, taxable_amount: 16_950, net_amount: 20_000 },
  ];
  // Eleven units come back, which use up the first line. Their taxable values add up to 93,222
  // paise against 93,220 billed, so the line ends at -2. This passes to the second line, whose
  // 16,948 paise make 84.74 a unit for two units.
  const back = [3_000, 6_000, 2_000].map(quantity => {
    const taxable_amount = { 3000: 25_424, 6000: 50_848, 2000: 16_950 }[quantity] ?? 0;
    return { batch_id: 'a', quantity, taxable_amount, net_amount: quantity * 10 };
  });
  expect(withReturnPrices(sold, back)).toMatchObject([
    { left: 0 },
    { left: 2, unit_price: 84.74, included_unit_price: 100 },
  ]);
});
