/*
 * Checks how a line gets its batch, from choosing an item to picking, typing, splitting and
 * copying, and the prices that an item starts with. Sample items and lines are varied per test,
 * with small stocks that make the expected split easy to work out by hand. The line of ten units
 * is shared by many cases, so they rely on functions that return new lines and leave their input
 * alone. Picking gets the bill's lines as a whole, because stock used by other lines reduces what
 * a batch can still give.
 */
import { expect, test } from 'vitest';
import type { BillLine, BillTax, StockBatch } from './bill-line';
import { lineForItem, purchasePrice, salePrice } from './item-line';
import {
  batchCopyLine,
  otherBatches,
  patchLineBatch,
  pickBatch,
  setLineBatchNumber,
  sortBatches,
} from './line-batches';
import { SAMPLE_BATCH, sampleItem, sampleLine } from './sample-bill';

const tax: BillTax = { hasGstin: true, isIgst: false };
/**
 * The number is the id in capitals, so tests can type "a" or "A" and expect the batch with id "a".
 */
const batch = (id: string, closing_stock: number, expiry_date = '2027-01-09'): StockBatch => ({
  ...SAMPLE_BATCH,
  id,
  number: id.toUpperCase(),
  closing_stock,
  expiry_date,
});
/**
 * For bills that took no units before: a batch then offers its closing stock less what other lines
 * take.
 */
const none: ReadonlyMap<string, number> = new Map();

test('what expires first is sold first; expired and sold-out batches come last', () => {
  // The three batches of 2026-01-01 tie on expiry: the one with 4 units leads, and the equal
  // stocks fall back to the number, where B2 comes before B10. The undated one sorts as year 9999.
  // The sold-out one is last although its expiry is still ahead.
  const batches = [
    batch('empty', 0, '2025-07-01'),
    batch('expired', 9, '2025-05-31'),
    batch('b10', 3, '2026-01-01'),
    batch('undated', 3, ''),
    batch('b2', 3, '2026-01-01'),
    batch('more', 4, '2026-01-01'),
  ];
  expect(sortBatches(batches, '2025-06-01').map(({ id }) => id)).toEqual([
    'more',
    'b2',
    'b10',
    'undated',
    'expired',
    'empty',
  ]);
});

test('a sale takes the only batch in stock at once, a purchase return only an only batch', () => {
  const item = sampleItem({ batches: [batch('a', 0), batch('b', 5)] });
  const line = sampleLine({}, tax);
  expect(lineForItem(line, item, 'SIN', tax)).toMatchObject({
    batch_id: 'b',
    batch_number: 'B',
    quantity: 0,
  });
  expect(lineForItem(line, item, 'PR', tax).batch_id).toBe('');
  expect(lineForItem(line, { ...item, batches: [batch('a', 0)] }, 'PR', tax).batch_id).toBe('a');
});

test('a purchase keeps the batch that was typed before the item', () => {
  // The empty product id matters: a line that already had an item would start with a blank batch.
  const typed = { ...sampleLine({}, tax), product_id: '', batch_number: 'N7', expiry: '1/1/27' };
  const line = lineForItem(typed, sampleItem({ batches: [SAMPLE_BATCH] }), 'PIN', tax);
  expect(line).toMatchObject({
    batch_number: 'N7',
    expiry: '1/1/27',
    batch_id: '',
    batches: [],
    unit_price: 240,
  });
});

test('prices come from what the item master gives', () => {
  // 100 before GST at 18% gives 118 with it.
  expect(salePrice(sampleItem({ sale_price: 0, alternate_sale_price: 100, gst_rate: 18 }))).toEqual({
    included: 118,
    excluded: 100,
  });
  expect(salePrice(sampleItem({ sale_price: 118, alternate_sale_price: 99 })).excluded).toBe(99);
  expect(purchasePrice(sampleItem({ purchase_price_tax_basis: '' }), true)).toBeNull();
  // The basis that gave null above plays no part without a GSTIN.
  expect(purchasePrice(sampleItem({ purchase_price_tax_basis: '' }), false)?.included).toBe(240);
});

/**
 * The total and the discount are amounts for the whole line, so a split has to share them out.
 */
const ten: BillLine = {
  ...sampleLine(
    {
      quantity: 10,
      calculation_mode: 'line_total',
      entered_amount: 100,
      discounts: [{ basis: 'amount', value: 0.25 }],
    },
    tax,
  ),
  batches: [batch('a', 4), batch('b', 20)],
};

test('units beyond a batch go to a new line, and no paisa is lost', () => {
  // Batch "a" covers 4 of 10 units, so it gets 100 × 4 / 10 = 40 and 0.25 × 4 / 10 = 0.10. The new
  // line gets what is left by subtraction, 60 and 0.15, so the sums hold exactly.
  const { items, rest } = pickBatch([ten], '1', 'a', '2', 'SIN', tax, none);
  expect(rest).toBe('2');
  expect(items).toMatchObject([
    { id: '1', batch_id: 'a', quantity: 4, entered_amount: 40, discounts: [{ value: 0.1 }] },
    {
      id: '2',
      batch_id: '',
      batch_number: '',
      quantity: 6,
      entered_amount: 60,
      discounts: [{ value: 0.15 }],
    },
  ]);
});

test('a return over several batches gives back what one line would', () => {
  const consumer = { hasGstin: false, isIgst: false };
  // The ref_key makes the split share the gross amount too. Six units come to 100.00; at the
  // unrounded rate, lines of 1, 1 and 4 units would come to 16.67 + 16.67 + 66.67 = 100.01.
  const price = { included_unit_price: 16.666667, gst_rate: 5, ref_key: 'k' };
  const back = {
    ...sampleLine({ quantity: 6, ...price }, consumer),
    batches: [batch('a', 1), batch('b', 1), batch('c', 4)],
  };
  const first = pickBatch([back], '1', 'a', '2', 'PR', consumer, none).items;
  // The second line stands at 83.33 for 5 units, a rate of 16.666. One unit takes 16.67 and leaves
  // 66.66.
  const { items } = pickBatch(first, '2', 'b', '3', 'PR', consumer, none);
  expect(items.map(({ net_amount }) => net_amount)).toEqual([16.67, 16.67, 66.66]);
});

test.each<[string, BillLine[], string, 'SIN' | 'SR', ReadonlyMap<string, number>]>([
  ['the batch covers the line', [ten], 'b', 'SIN', none],
  ['goods come in', [ten], 'a', 'SR', none],
  ['the edited bill took the missing units itself', [ten], 'a', 'SIN', new Map([['a', 6]])],
  [
    'no other batch has stock left',
    [ten, { ...ten, id: '3', quantity: 20, batch_id: 'b' }],
    'a',
    'SIN',
    none,
  ],
])('a line stays whole when %s', (_when, lines, picked, docType, saved) => {
  const { items, rest } = pickBatch(lines, '1', picked, '2', docType, tax, saved);
  expect(rest).toBeUndefined();
  expect(items).toHaveLength(lines.length);
  expect(items[0]).toMatchObject({ batch_id: picked, quantity: 10 });
});

test('typed numbers and dates find the item’s batch only when they agree', () => {
  expect(setLineBatchNumber(ten, ' a ').batch_id).toBe('a');
  expect(setLineBatchNumber(ten, 'new')).toMatchObject({ batch_id: '', batch_number: 'NEW', expiry: '' });
  // Typed dates are read day first: 9/1/27 is the batch's 2027-01-09.
  const typed = patchLineBatch(ten, { batch_number: 'A', manufactured: '10/1/25', expiry: '9/1/27' });
  expect(typed.batch_id).toBe('a');
  // Text that is no date matches no batch, even though the number still does.
  expect(patchLineBatch(typed, { expiry: 'soon' }).batch_id).toBe('');
});

test.each([
  ['no dates', {}, 'a'],
  ['its month', { expiry: '01/2027' }, 'a'],
  ['its month as a photo gives it', { expiry: '2027-01' }, 'a'],
  ['another month', { expiry: '02/2027' }, ''],
  ['another day', { expiry: '31/01/2027' }, ''],
])('the number of a known batch with %s', (_, typed, batchId) => {
  const item = { ...ten, batches: [batch('a', 4), batch('b', 4)] };
  const line = patchLineBatch({ ...item, manufactured: '', expiry: '' }, { batch_number: 'a', ...typed });
  expect([line.batch_id, otherBatches(line, item.batches).length]).toEqual([batchId, batchId ? 0 : 1]);
  // With two batches of one number, leaving out the dates no longer tells which is meant.
  const twice = { ...item, batches: [batch('a', 4), { ...batch('a', 4, '2029-01-01'), id: 'a2' }] };
  expect(patchLineBatch({ ...twice, manufactured: '', expiry: '' }, { batch_number: 'A' }).batch_id).toBe('');
});

test('the batch of a saved purchase is no other one while its date is corrected', () => {
  const saved = { ...ten, invoice_item_id: 'saved', batch_id: 'a', batch_number: 'A' };
  const corrected = patchLineBatch(saved, { expiry: '01/2028' }, [batch('a', 10)]);
  // The saved line brought in 10 units and the batch holds 10, so all of it is taken to be from
  // this bill.
  expect(otherBatches(corrected, [batch('a', 10)], [saved])).toEqual([]);
  // More of it came with other bills: those goods keep its dates.
  expect(otherBatches(corrected, [batch('a', 11)], [saved])).toHaveLength(1);
});

test('a copy for another batch is a line of its own', () => {
  const saved = { ...ten, invoice_item_id: 'saved', position: 4, expiry: '2027-01-01' };
  expect(batchCopyLine(saved, '7', 'PIN', tax)).toMatchObject({
    id: '7',
    invoice_item_id: '',
    position: 0,
    expiry: '2027-01-01',
  });
  // With only one batch to choose from, a copy on a sale takes it again.
  expect(batchCopyLine({ ...saved, batches: [batch('a', 4)] }, '7', 'SIN', tax).batch_id).toBe('a');
});
