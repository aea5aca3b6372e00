/*
 * Checks that an edit to one field of a bill line carries through to its units, rates, taxes and
 * totals, and that a saved line keeps its worth when its party gains or loses a GSTIN. Tables of
 * finished lines cover the single edits, and a property test runs random lines through the tax
 * change and back. The tables start from a few shared lines, so the setters must return new lines
 * and leave the given one as it was. The two tax settings decide whether a typed rate is read as
 * before GST or with it.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import type { BillLine, BillTax } from './bill-line';
import { amountBeforeStage, stagePercent } from './discounts';
import {
  setChargeAmount,
  setChargeType,
  setDiscountAmount,
  setDiscountPercent,
  setLineCases,
  setLineGstRate,
  setLineInclusiveRate,
  setLineRate,
  setLineTotal,
  setLineUnits,
  setSavedLineTax,
} from './line-changes';
import { lineRate } from './line-figures';
import { sampleLine } from './sample-bill';

const registered: BillTax = { hasGstin: true, isIgst: false };
const consumer: BillTax = { hasGstin: false, isIgst: false };
const line = sampleLine({ quantity: 2, unit_price: 100, included_unit_price: 118, gst_rate: 18 }, registered);
/**
 * The total is rounded to 250.00, which over 2 units gives the rate of 125 expected below.
 */
const fixed = setLineTotal(line, 250.004, registered);

/**
 * The changed lines are computed while this table is built, so a setter that throws stops the
 * whole file before a test runs. Some numbers: 200 before GST at 18% is 236 with it; 1.2345 cases
 * round to 1.235, times 3 pieces is 3.705 units, or 370.50 at 100; and 118 with GST at 5% is
 * 112.38 before it.
 */
const changes: [string, BillLine, Partial<BillLine>][] = [
  [
    'units leave the cases',
    setLineUnits(setLineCases(line, 3, registered), 5, registered),
    { quantity: 5, case_quantity: 0, conversion_basis: 'units' },
  ],
  [
    'cases without pieces count one by one',
    setLineCases(line, 3, registered),
    { quantity: 3, gross_amount: 300 },
  ],
  [
    'units are kept in thousandths',
    setLineUnits(line, 1.2345, registered),
    { quantity: 1.235, gross_amount: 123.5 },
  ],
  [
    'and so are cases',
    setLineCases({ ...line, pieces_per_case: 3 }, 1.2345, registered),
    { case_quantity: 1.235, quantity: 3.705, gross_amount: 370.5 },
  ],
  ['a rate before GST', setLineRate(line, 200, registered), { unit_price: 200, included_unit_price: 236 }],
  ['a rate with GST', setLineRate(line, 236, consumer), { unit_price: 200, included_unit_price: 236 }],
  ['a rate including GST on any bill', setLineInclusiveRate(line, 236, registered), { unit_price: 200 }],
  [
    'a total fixes the line',
    fixed,
    { calculation_mode: 'line_total', entered_amount: 250, unit_price: 125, taxable_amount: 250 },
  ],
  [
    'a rate frees it again',
    setLineRate(fixed, 100, registered),
    { calculation_mode: 'quantity', entered_amount: 0, taxable_amount: 200 },
  ],
  [
    'no total goes back to units × rate',
    setLineTotal(fixed, null, registered),
    { calculation_mode: 'quantity', taxable_amount: 250 },
  ],
  [
    'an amount without units stays one',
    setLineTotal({ ...line, calculation_mode: 'amount' }, null, registered),
    { calculation_mode: 'amount', entered_amount: 0, net_amount: 0 },
  ],
  [
    'another GST rate keeps the rate that the bill shows',
    setLineGstRate(line, 5, consumer),
    { included_unit_price: 118, unit_price: 112.38 },
  ],
  [
    'a charge is one amount',
    setChargeAmount({ ...line, line_type: 'ADDG' }, 50, registered),
    { quantity: 1, taxable_amount: 50, net_amount: 59 },
  ],
  [
    'plain charges carry no GST',
    setChargeType({ ...line, line_type: 'ADDG' }, 'LESS', registered),
    { gst_rate: 0, cgst_amount: 0 },
  ],
];

test.each(changes)('%s', (_about, changed, gives) => {
  // Just the listed fields are compared, so each row names only what its edit is about.
  expect(changed).toMatchObject(gives);
});

/**
 * Saved without a GSTIN, so the rate that counts is 118 with GST, and ten units come to 1180.
 */
const taken = sampleLine({ quantity: 10, unit_price: 100, included_unit_price: 118, gst_rate: 18 }, consumer);

// Rounding 10 / 1.18 to 8.47 would bring 1000 units to 9994.60 with GST instead of 10,000, hence
// the five decimals in 8.47458. The discount row takes 80 from 1180. The freight row holds 59 for
// both prices, and 59 / 1.18 gives 50 before GST.
test.each<[string, BillLine, Partial<BillLine>]>([
  ['of ten units at 118.00', taken, { net_amount: 1180, taxable_amount: 1000, unit_price: 100 }],
  [
    'whose price needs more decimals before GST',
    setLineUnits(setLineRate(taken, 10, consumer), 1000, consumer),
    { net_amount: 10_000, unit_price: 8.47458, included_unit_price: 10 },
  ],
  ['with a typed total', setLineTotal(taken, 1100, consumer), { net_amount: 1100, entered_amount: 1100 }],
  [
    'with 80.00 off the price with GST',
    setDiscountAmount({ ...taken, discount_tax_basis: 'inclusive' }, 80, consumer),
    { net_amount: 1100, discount_amount: 80, discount_tax_basis: 'inclusive' },
  ],
  [
    'of freight that has one price for both',
    sampleLine(
      { line_type: 'ADDG', quantity: 1, unit_price: 59, included_unit_price: 59, gst_rate: 18 },
      consumer,
    ),
    { net_amount: 59, unit_price: 50 },
  ],
])('a saved line %s comes to the same once its party has a GSTIN', (_, saved, gives) => {
  // The new tax setting comes first, then the one that the line was saved under.
  expect(setSavedLineTax(saved, registered, consumer)).toMatchObject(gives);
});

test('whatever a saved line comes to with GST stays but for the rounded taxes, and choosing back leaves its rate', () => {
  // The limit is counted in paise: 500,000 allows rates up to 5000.00.
  const paise = (most: number) => fc.integer({ min: 1, max: most }).map(amount => amount / 100);
  fc.assert(
    fc.property(
      fc.record({
        units: fc.integer({ min: 1, max: 2_000_000 }).map(units => units / 1000),
        rate: paise(500_000),
        gst: fc.constantFrom(0, 5, 12, 18, 28),
        discount: fc.integer({ min: 0, max: 99 }),
        total: fc.option(paise(5_000_000)),
        isIgst: fc.boolean(),
      }),
      fc.boolean(),
      ({ units, rate, gst, discount, total, isIgst }, hasGstin) => {
        // Only the GSTIN flips between the two; isIgst stays the same, so a difference can't come
        // from the kind of tax.
        const [before, after] = [hasGstin, !hasGstin].map(has => ({ hasGstin: has, isIgst }));
        // The array has two elements, so this return is not taken; the check just rules out
        // undefined.
        if (!before || !after) return;
        const discount_tax_basis = hasGstin ? 'exclusive' : 'inclusive';
        const rated = setLineRate(
          sampleLine({ quantity: units, gst_rate: gst, discount_tax_basis }, before),
          rate,
          before,
        );
        // The total is set before the discount, so the percentage comes off the typed total where
        // there is one. A null total leaves the line at units times rate.
        const saved = setDiscountPercent(
          total ? setLineTotal(rated, total, before) : rated,
          discount,
          before,
        );
        const taxed = setSavedLineTax(saved, after, before);
        // A gap of 0.02 passes and one of 0.03 fails, which leaves room for taxes that are rounded
        // separately.
        expect(Math.abs(taxed.net_amount - saved.net_amount)).toBeLessThan(0.025);
        const back = setSavedLineTax(taxed, before, after);
        expect(lineRate(back, before)).toBe(lineRate(saved, before));
        // The way back has no tolerance: rate and net amount must be exactly those saved, or
        // switching to and fro would make a bill drift.
        expect(back.net_amount).toBe(saved.net_amount);
      },
    ),
  );
});

test('a special discount keeps its place behind an empty first one, and empty ends are dropped', () => {
  // The last argument is the place of the discount, counted from 0, so 1 is the second. The first
  // is filled with a zero amount to hold that place.
  const special = setDiscountAmount(line, 10, registered, 1);
  expect(special.discounts).toEqual([
    { basis: 'amount', value: 0, applied_amount: 0 },
    { basis: 'amount', value: 10, applied_amount: 10 },
  ]);
  // Clearing the second leaves two empty stages, and both go.
  expect(setDiscountAmount(special, 0, registered, 1).discounts).toEqual([]);
});

test('a discount is read as a percent of what stood before it', () => {
  // The line is 200 gross; 10% leaves 180, and 45 of that 180 is 25%, not the 22.5% it would be of
  // 200.
  const both = setDiscountAmount(setDiscountPercent(line, 10, registered), 45, registered, 1);
  expect(amountBeforeStage(both, 1)).toBe(180);
  // Place 2 has no discount, so it reads as 0.
  expect([stagePercent(both), stagePercent(both, 1), stagePercent(both, 2)]).toEqual([10, 25, 0]);
});
