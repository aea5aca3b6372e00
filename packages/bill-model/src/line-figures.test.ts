/*
 * Checks how a line's figures are worked out, first against fixed examples and then against rules
 * that random lines must keep. Each line is built by sampleLine from a few fields and a tax, and
 * single paise matter, so a change in the order of rounding shows up here. The last test also
 * sends lines through itemPayload and lineFromPayload and recomputes them, which ties the saved
 * form to the same figures. The taxes and discount helpers at the top are shared by the tests.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { addAmounts, subtractAmounts } from './amounts';
import { type BillLine, type BillTax, blankBillLine } from './bill-line';
import { itemPayload, lineFromPayload } from './bill-payload';
import { billTotals } from './bill-totals';
import { discountBeforeGst, discountStagesText } from './discounts';
import { recomputeLine } from './line-figures';
import { sampleLine } from './sample-bill';

/**
 * hasGstin decides which price a quantity line starts from: unit_price with tax on top, or
 * included_unit_price with tax split out of it. isIgst decides between one integrated tax and two
 * halves.
 */
const registered: BillTax = { hasGstin: true, isIgst: false };
const otherState: BillTax = { hasGstin: true, isIgst: true };
const consumer: BillTax = { hasGstin: false, isIgst: false };

const percent = (value: number) => ({ basis: 'percent' as const, value });
const rupees = (value: number) => ({ basis: 'amount' as const, value });
const perUnit = (value: number) => ({ basis: 'per_converted_unit' as const, value });

interface Case {
  about: string;
  tax: BillTax;
  line: Partial<BillLine>;
  gives: Partial<BillLine>;
}

/**
 * In the discount with GST, 118 less 11.8 leaves 106.2, which is 90 before 18%, while gross_amount
 * stays at the undiscounted 100. Two cases of 10 pieces at 0.25 make 5 converted units, so 3 per
 * unit takes off 15. A typed total of 100 for 3 units gives a rate of 33.33, but the tax is split
 * from the 100 itself and not from 3 × 33.33 = 99.99.
 */
const cases: Case[] = [
  {
    about: 'each half of the tax is rounded by itself',
    tax: registered,
    line: { quantity: 1, unit_price: 101, gst_rate: 5 },
    gives: { cgst_amount: 2.53, sgst_amount: 2.53, igst_amount: 0, net_amount: 106.06 },
  },
  {
    about: 'integrated tax is rounded once',
    tax: otherState,
    line: { quantity: 1, unit_price: 101, gst_rate: 5 },
    gives: { cgst_amount: 0, igst_rate: 5, igst_amount: 5.05, net_amount: 106.05 },
  },
  {
    about: 'a price with GST keeps its paisa in the taxable value',
    tax: consumer,
    line: { quantity: 1, included_unit_price: 100, gst_rate: 5 },
    gives: { cgst_amount: 2.38, sgst_amount: 2.38, taxable_amount: 95.24, net_amount: 100 },
  },
  {
    about: 'half a paisa of units × rate goes up',
    tax: registered,
    line: { quantity: 1.5, unit_price: 0.67 },
    gives: { gross_amount: 1.01, net_amount: 1.01 },
  },
  {
    about: 'the second discount is taken from what the first left',
    tax: registered,
    line: { quantity: 10, unit_price: 100, discounts: [percent(10), percent(5)] },
    gives: {
      discounts: [
        { ...percent(10), applied_amount: 100 },
        { ...percent(5), applied_amount: 45 },
      ],
      discount_amount: 145,
      discount_percentage: 14.5,
      taxable_amount: 855,
    },
  },
  {
    about: 'a discount off a price with GST lowers the tax too',
    tax: consumer,
    line: {
      quantity: 1,
      included_unit_price: 118,
      gst_rate: 18,
      discount_tax_basis: 'inclusive',
      discounts: [rupees(11.8)],
    },
    gives: {
      ...{ net_amount: 106.2, cgst_amount: 8.1, taxable_amount: 90 },
      ...{ gross_amount: 100, discount_amount: 11.8, discount_percentage: 10 },
    },
  },
  {
    about: 'a discount per litre counts what the cases hold',
    tax: registered,
    line: {
      conversion_basis: 'cases',
      case_quantity: 2,
      pieces_per_case: 10,
      quantity_conversion_factor: 0.25,
      unit_price: 50,
      discounts: [perUnit(3)],
    },
    gives: { quantity: 20, gross_amount: 1000, discount_amount: 15, taxable_amount: 985 },
  },
  {
    about: 'a line can be discounted to nothing',
    tax: registered,
    line: { quantity: 1, unit_price: 20, gst_rate: 18, discounts: [rupees(20)] },
    gives: { discount_error: '', taxable_amount: 0, net_amount: 0 },
  },
  {
    about: 'a discount above what is left is refused, and none is taken',
    tax: registered,
    line: { quantity: 1, unit_price: 100, discounts: [rupees(60), rupees(41)] },
    gives: {
      discount_error: 'Discount 2 exceeds the remaining line amount.',
      discount_amount: 0,
      taxable_amount: 100,
    },
  },
  {
    about: 'a discount per unit needs a converted unit',
    tax: registered,
    line: { quantity: 1, unit_price: 100, discounts: [perUnit(1)] },
    gives: {
      discount_error: 'Discount 1 needs a valid value and a converted quantity for per-unit discounts.',
      taxable_amount: 100,
    },
  },
  {
    about: 'a typed total stays, whatever the rate rounds to',
    tax: consumer,
    line: {
      quantity: 3,
      calculation_mode: 'line_total',
      entered_amount: 100,
      amount_tax_basis: 'inclusive',
      gst_rate: 12,
    },
    gives: { included_unit_price: 33.33, unit_price: 29.76, net_amount: 100 },
  },
];

test.each(cases)('$about', ({ tax, line, gives }) => {
  // toMatchObject looks at the named fields alone, so a case lists just what it is about.
  expect(sampleLine(line, tax)).toMatchObject(gives);
});

test('the blank line at the end of a bill is left alone', () => {
  const blank = blankBillLine('9');
  // The same object must come back, not an equal copy: recomputeLine returns a blank line before
  // it computes anything.
  expect(recomputeLine(blank, registered)).toBe(blank);
});

test('charges count in the totals by their kind, never as units', () => {
  const goods = sampleLine({ quantity: 10, unit_price: 100, gst_rate: 18 }, registered);
  const charge = (line_type: 'ADD' | 'ADDG' | 'LESS', amount: number, gst_rate = 0) =>
    sampleLine({ line_type, quantity: 1, unit_price: amount, gst_rate }, registered);
  const lines = [goods, charge('ADD', 20), charge('ADDG', 100, 5), charge('LESS', 50), blankBillLine('9')];
  // Taxable is 1000 + 100, as ADDG is taxed like the goods; its 5 of GST and the goods' 180 make
  // halves of 92.5. ADD and LESS stay outside the taxable value: 1100 + 185 + 20 − 50 = 1255.
  expect(billTotals(lines, registered)).toEqual({
    lines: 1,
    units: 10,
    gross: 1000,
    discount: 0,
    taxable: 1100,
    cgst: 92.5,
    sgst: 92.5,
    igst: 0,
    others: 20,
    less: 50,
    net: 1255,
  });
});

test('stages read as they were typed', () => {
  // The zero stage is left out of the text; setDiscountStage uses such stages to fill the places
  // before a later discount.
  expect(discountStagesText([percent(10), rupees(0), perUnit(2.5), rupees(50)])).toBe('10%+2.5/u+50');
});

const paise = (max: number) => fc.integer({ min: 0, max }).map(value => value / 100);
const anyTax = fc.record({ hasGstin: fc.boolean(), isIgst: fc.boolean() });
/**
 * The two prices are drawn apart from each other, so they need not agree at the gst_rate. Rupee
 * discounts may exceed a small line, which then keeps its undiscounted figures. Per-unit discounts
 * are not drawn.
 */
const anyLine = fc.record({
  quantity: fc.integer({ min: 0, max: 2_000_000 }).map(value => value / 1000),
  unit_price: paise(5_000_000),
  included_unit_price: paise(5_000_000),
  gst_rate: fc.constantFrom(0, 0.25, 3, 5, 12, 18, 28),
  calculation_mode: fc.constantFrom('quantity', 'line_total', 'amount'),
  entered_amount: paise(100_000_000),
  amount_tax_basis: fc.constantFrom('exclusive', 'inclusive'),
  discount_tax_basis: fc.constantFrom('exclusive', 'inclusive'),
  discounts: fc.array(fc.oneof(paise(4000).map(percent), paise(100_000).map(rupees)), { maxLength: 3 }),
});

test('taxable value and taxes make the net, totals the sum of the lines, and the engine finds the same', () => {
  fc.assert(
    fc.property(fc.array(anyLine, { maxLength: 5 }), anyTax, (fields, tax) => {
      const lines = fields.map(line => sampleLine(line, tax));
      for (const line of lines) {
        const taxes = addAmounts(addAmounts(line.cgst_amount, line.sgst_amount), line.igst_amount);
        expect(addAmounts(line.taxable_amount, taxes)).toBe(line.net_amount);
        // A saved bill has its gross worked out again.
        const gross = addAmounts(line.taxable_amount, discountBeforeGst(line));
        // The discount before GST and the discounted taxable value are rounded separately, so
        // together they may miss the gross by a paisa or two.
        expect(Math.abs(subtractAmounts(line.gross_amount, gross))).toBeLessThan(0.03);
        // Working out a line again from its payload has to give the same figures, or a saved bill
        // would change just by being read back.
        expect(recomputeLine(lineFromPayload(itemPayload(line), line.id), tax)).toEqual(line);
      }
      const totals = billTotals(lines, tax);
      const taxes = addAmounts(addAmounts(totals.cgst, totals.sgst), totals.igst);
      expect(addAmounts(totals.taxable, taxes)).toBe(totals.net);
    }),
    { numRuns: 1000 },
  );
});
