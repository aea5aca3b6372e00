import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { addAmounts, mulDivAmount, multiplyAmounts, subtractAmounts } from './amounts';
import { findBillDoubts, findBillProblems } from './bill-checks';
import { BLANK_PARTY } from './bill-draft';
import type { BillLine } from './bill-line';
import { billTotals } from './bill-totals';
import { setChargeAmount, setLineUnits } from './line-changes';
import { findRoundOffDoubts } from './round-off';
import { sampleLine } from './sample-bill';

test('a corrected bill that still has its old round off is asked about', () => {
  const tax = { hasGstin: false, isIgst: false };
  const goods = sampleLine({ quantity: 3, included_unit_price: 33.25 }, tax);
  const charge = sampleLine({ id: '2', line_type: 'ADD', name: 'Round Off (Add)' }, tax);
  const lines = [goods, setChargeAmount(charge, 0.25, tax)];
  const doubts = (bill: typeof lines) => findRoundOffDoubts(bill, billTotals(bill, tax));
  expect(doubts(lines)).toEqual([]);
  const corrected = [setLineUnits(goods, 2, tax), ...lines.slice(1)];
  expect(doubts(corrected)).toMatchObject([
    { text: expect.stringContaining('comes to ₹66.75'), at: 'amount', line: '2' },
  ]);
  expect(doubts([goods])).toEqual([]);
});

const TAX = { hasGstin: true, isIgst: false };
const HEADER = {
  ...{
    transaction_type: 'purchase',
    document_series: 'PP',
    invoice_number: 'S/1',
    payment_mode: 'credit' as const,
  },
  ...{ invoice_date: '2025-06-01', posting_date: '2025-06-01', due_date: '2025-06-01' },
  party: { ...BLANK_PARTY, account_id: 'supplier', name: 'Vindhya' },
};

interface Goods {
  units: number;
  paise: number;
  gst_rate: number;
  /** Units that come with them for nothing, on a line of their own. */
  free: number;
}

/** A purchase that is typed from the paper of a supplier who counts GST on the sum of each rate. */
function typedPurchase(goods: readonly Goods[], mistyped = 0): BillLine[] {
  const lines = goods.flatMap(({ units: quantity, paise, gst_rate, free }, index) => {
    const item = { id: `${index}`, product_id: `item ${index}`, gst_rate };
    const paid = sampleLine({ ...item, quantity, unit_price: paise / 100 }, TAX);
    return free ? [paid, sampleLine({ ...item, id: `free ${index}`, quantity: free }, TAX)] : [paid];
  });
  const sums = new Map<number, number>();
  for (const { units, paise, gst_rate } of goods) {
    sums.set(gst_rate, addAmounts(sums.get(gst_rate) ?? 0, multiplyAmounts(paise / 100, units)));
  }
  const total = [...sums].reduce(
    (sum, [rate, taxable]) => addAmounts(sum, addAmounts(taxable, 2 * mulDivAmount(taxable, rate, 200))),
    0,
  );
  const rounding = addAmounts(subtractAmounts(Math.round(total), total), mistyped);
  if (!rounding && !mistyped) return lines;
  const line_type = rounding < 0 ? 'LESS' : 'ADD';
  const charge = sampleLine({ id: 'charge', product_id: '', line_type, name: 'Round Off' }, TAX);
  return [...lines, setChargeAmount(charge, Math.abs(rounding), TAX)];
}

function doubtsOfNew(lines: readonly BillLine[]) {
  return [
    ...findBillProblems(HEADER, lines, 'PIN'),
    ...findBillDoubts(HEADER, lines, 'PIN'),
    ...findRoundOffDoubts(lines, billTotals(lines, TAX), true),
  ];
}

test('a new purchase with free goods and the round off of its paper is saved without a question', () => {
  const goods = fc.record({
    units: fc.integer({ min: 2, max: 60 }),
    paise: fc.integer({ min: 500, max: 250_000 }),
    gst_rate: fc.constantFrom(0, 5, 12, 18),
    free: fc.constantFrom(0, 0, 1),
  });
  const bills = fc.sample(fc.array(goods, { minLength: 1, maxLength: 12 }), { seed: 101, numRuns: 1000 });
  const asked = (mistyped: number) =>
    bills.filter(bill => doubtsOfNew(typedPurchase(bill, mistyped)).length > 0).length;
  expect(asked(0)).toBeLessThanOrEqual(10);
  // 0.52 in place of 0.25.
  expect(asked(0.27)).toBe(1000);
});
