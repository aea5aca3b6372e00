/*
 * Checks how dividedReturn spreads the goods of a return over the lines of the original bill. The
 * table of cases covers new returns, where units, prices, batches and discounts have to land on
 * the right parts. The later tests cover saved returns, which stay as they are until changed, and
 * the rounding left over when several lines share one billed line. Some of them divide the result
 * again and expect the very same array back.
 */
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { expect, test } from 'vitest';
import type { BillLine } from './bill-line';
import { dividedReturn } from './divided-return';
import { setDiscountAmount, setLineRate, setLineTotal, setLineUnits } from './line-changes';
import { chooseOriginalBill } from './original-bills';
import { SAMPLE_BATCH, sampleLine } from './sample-bill';

/**
 * Without a GSTIN, dividedReturn compares a line's rate with the billed price including GST.
 */
const tax = { hasGstin: false, isIgst: false };
const batches = ['B1', 'B2'].map(number => ({ ...SAMPLE_BATCH, id: number, number }));

/**
 * With a tax rate of 0, one price serves both with and without GST. What is left also stands for
 * the billed quantity, as nothing has been returned yet.
 */
function billed(key: string, left: number, price: number, batch = 'B1'): ReturnBillLine {
  return {
    ...{ key, product_id: 'item', invoice_no: 'G-1', invoice_date: '2025-04-02', year: '' },
    ...{ batch, batch_id: batch, manufactured: '', expiry: '', state_code: '37', taken_off: 0 },
    ...{ quantity: left, bill_quantity: 12, returned: 0, left },
    ...{ billed_rate: price, unit_price: price, included_unit_price: price, tax_rate: 0 },
  };
}

/**
 * Together these make a scheme of 12 units, 10 paid and 2 free, which most cases bring back.
 */
const paid = billed('paid', 10, 118);
const free = billed('free', 2, 0);
const otherBatch = billed('other', 2, 118, 'B2');

/** A line that names one of the bill's lines, with what of it comes back. */
function back(ref_invoices: ReturnBillLine[], key: string, units: number): BillLine {
  // The original is chosen first, so the units are set on a line that already has its billed price
  // and batch.
  return setLineUnits(chooseOriginalBill(sampleLine({ ref_invoices, batches }, tax), key, tax), units, tax);
}

const changed = (line: BillLine, change: (line: BillLine) => BillLine) => [change(line)];

// Each row gives the lines and the expected units, amount and batch in order. Where 11 units name
// the paid line and 1 names the free one, both named claims are met first; the eleventh unit then
// takes the last free one. A total of 1000 agreed for 12 units gives 833.33 for 10, and the last
// part takes the remaining 166.67 so that no paisa is lost.
test.each<[string, readonly BillLine[], [units: number, amount: number, batch: string][]]>([
  [
    'goods of a scheme',
    [back([paid, free], 'paid', 12)],
    [
      [10, 1180, 'B1'],
      [2, 0, 'B1'],
    ],
  ],
  [
    'the same, named by their free line',
    [back([paid, free], 'free', 12)],
    [
      [2, 0, 'B1'],
      [10, 1180, 'B1'],
    ],
  ],
  [
    'what is left, on a line that is back already',
    [back([{ ...paid, left: 0 }, free], 'paid', 2)],
    [[2, 0, 'B1']],
  ],
  [
    'two batches',
    [back([paid, otherBatch], 'paid', 11)],
    [
      [10, 1180, 'B1'],
      [1, 118, 'B2'],
    ],
  ],
  ['no more than the line had', [back([paid, free], 'paid', 10)], [[10, 1180, 'B1']]],
  [
    'each line before the rest of another',
    [back([paid, free], 'paid', 11), back([paid, free], 'free', 1)],
    [
      [10, 1180, 'B1'],
      [1, 0, 'B1'],
      [1, 0, 'B1'],
    ],
  ],
  [
    'a price that was agreed for all',
    changed(back([paid, otherBatch], 'paid', 12), line => setLineRate(line, 100, tax)),
    [
      [10, 1000, 'B1'],
      [2, 200, 'B2'],
    ],
  ],
  [
    'a price that was agreed for goods of one batch',
    changed(back([paid, free], 'paid', 12), line => setLineRate(line, 100, tax)),
    [[12, 1200, 'B1']],
  ],
  [
    'a total that was agreed for all',
    changed(back([paid, otherBatch], 'paid', 12), line => setLineTotal(line, 1000, tax)),
    [
      [10, 833.33, 'B1'],
      [2, 166.67, 'B2'],
    ],
  ],
  [
    'a batch that was chosen for all',
    changed(back([paid, { ...otherBatch, included_unit_price: 100 }], 'paid', 12), line => ({
      ...line,
      batch_id: 'B2',
      batch_number: 'B2',
    })),
    [
      [10, 1180, 'B2'],
      [2, 200, 'B2'],
    ],
  ],
  [
    'an amount off for a damaged pack',
    changed(back([free, paid], 'free', 12), line => setDiscountAmount(line, 50, tax)),
    [
      [2, 0, 'B1'],
      [10, 1130, 'B1'],
    ],
  ],
])('a return is divided by the lines of its bill: %s', (_, lines, expected) => {
  const divided = dividedReturn(lines, tax);
  expect(divided.map(line => [line.quantity, line.net_amount, line.batch_number])).toEqual(expected);
  // Taking the discount off a free part could leave an error on it even where the amounts agree.
  expect(divided.every(line => line.discount_error === '')).toBe(true);
});

test('a saved return is divided once its units or its bill are changed', () => {
  // The 12 units exceed the 10 left on the paid line, so this line would be divided if it were
  // new.
  const line = { ...back([paid, free], 'paid', 12), invoice_item_id: 'saved' };
  const saved = [{ ...line, id: 'saved' }];
  expect(dividedReturn([line], tax, saved)).toEqual([line]);
  // The first part keeps the link to the saved line. The copy gets a new id and no link, so that
  // two lines don't claim the same saved one.
  expect(dividedReturn([setLineUnits(line, 11, tax)], tax, saved)).toMatchObject([
    { id: '1', quantity: 10, invoice_item_id: 'saved' },
    { id: '2', quantity: 1, invoice_item_id: '', net_amount: 0 },
  ]);
});

test('what a saved return had divided stays where it was when another of its lines is changed', () => {
  const originals = [paid, free, { ...free, key: 'free too' }];
  // The last two lines both name a free line with only 2 units left. They pass because their units
  // and original match what was saved.
  const saved = [back(originals, 'paid', 10), back(originals, 'free', 2), back(originals, 'free', 2)].map(
    (line, place) => ({ ...line, id: `${place}`, invoice_item_id: `${place}` }),
  );
  const lines = saved.map(line => (line.id === '0' ? setLineUnits(line, 9, tax) : line));
  expect(dividedReturn(lines, tax, saved)).toEqual(lines);
});

test.each([
  ['before GST', { hasGstin: true, isIgst: false }],
  ['with GST', tax],
])('lines that share what a line of the bill has left give back no more than that, priced %s', (_, tax) => {
  // Three units for 2.00, and 2.36 with GST.
  const third = { ...billed('third', 3, 0), unit_price: 2 / 3, included_unit_price: 2.36 / 3, tax_rate: 18 };
  const lines = ['1', '2', '3'].map(id => {
    const line = sampleLine({ id, ref_invoices: [third], batches }, tax);
    return setLineUnits(chooseOriginalBill(line, 'third', tax), 1, tax);
  });
  const sum = (of: readonly BillLine[]) =>
    of.reduce((paise, line) => paise + Math.round(line.net_amount * 100), 0);
  // Each unit rounds to 0.79 by itself, which makes 2.37, a paisa more than the 2.36 billed.
  expect(sum(lines)).toBe(237);
  const divided = dividedReturn(lines, tax);
  expect(sum(divided)).toBe(236);
  // The same array, not just an equal one: a second run must find nothing left to divide.
  expect(dividedReturn(divided, tax)).toBe(divided);
});

test('the last of many lines keeps the rest that they leave it', () => {
  const cheap = { ...billed('cheap', 40, 0), unit_price: 0.2525, included_unit_price: 0.2525 };
  const lines = Array.from({ length: 40 }, (_, place) => ({
    ...back([cheap], 'cheap', 1),
    id: `${place + 1}`,
  }));
  const divided = dividedReturn(lines, tax);
  // 40 units at 0.2525 come to 10.10, and 39 lines at 0.25 take 9.75 of it. The 0.35 left is
  // further from the billed price than the rounding tolerance, so the second run has to recognise
  // the line by its takes_gst_left mark.
  expect(divided.at(-1)?.net_amount).toBe(0.35);
  expect(dividedReturn(divided, tax)).toBe(divided);
});
