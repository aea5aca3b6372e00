/*
 * Checks the closing stock valuation on a sample shop, with quantities and prices chosen so that
 * the sums can be done by hand. The first test follows one item through a purchase and a sale,
 * under both methods and below zero. The second sends goods out and in without a bill, and holds
 * the valuation against the closing stock list. Both replace the item's opening lots and post them
 * with moveStock before anything else moves.
 */
import { setLineRate } from '@zarvo/bill-model/line-changes';
import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';
import { takeEntry } from '../../figures/take-number';
import { moveStock } from '../../journals/move-stock';
import { plainBatch } from '../../journals/plain-batch';
import { Change } from '../../writing/change';
import { closingStock } from './closing-stock';
import { closingStockValuation } from './closing-stock-valuation';

test('an item tells what its value is made of, and stands there at zero and below, too', async () => {
  const { database, masters, books, page } = sampleShop();
  const change = new Change(database);
  const [item] = masters.items;
  if (!item) throw new Error('The sample has no items.');
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  // Quantities are kept in thousandths, so this is 2.5 units.
  change.insert('inventory_opening_lots', {
    item: item.id,
    batch: plainBatch(change, item.id),
    quantity: 2_500,
  });
  // Two different prices tell the methods apart: the layers value the opening stock at 100, the
  // current cost values everything at 115.
  change.update('stock', item.id, { price: 100, purchase_price: 115 });
  moveStock(change, { kind: 'opening_balance', id: item.id });
  const bill = await page.plainBill('PIN', '2025-05-01', 4);
  await page.save({ ...bill, lines: bill.lines.map(line => setLineRate(line, 120, bill.tax)) });
  await page.save(await page.plainBill('SIN', '2025-07-01', 7));

  const valued = async (day: string, method = '') => {
    const query = `as_on_date=${day}&tax_mode=exclusive${method}`;
    const { data } = await books.read(`stock-reports/closing-stock-valuation?${query}`);
    return data.find((row: { item_id: string }) => row.item_id === item.id);
  };
  // 4 × 120 + 2.5 × 100 = 730, and 730 / 6.5 gives 112.31 to the paisa. The newer purchase stands
  // first.
  expect(await valued('2025-06-30', '&method=purchase_layers')).toMatchObject({
    quantity_on_hand: 6.5,
    cost_rate: 112.31,
    valuation: 730,
    cost_layers: '[4 × 120.00, 2.5 × 100.00]',
  });
  // With no method in the query the purchase price counts: 6.5 × 115 = 747.50.
  expect(await valued('2025-06-30')).toMatchObject({ valuation: 747.5, cost_layers: '[6.5 × 115.00]' });
  // Selling 7 of 6.5 leaves -0.5. No layer remains to be valued, so rate and value are 0, yet the
  // item keeps its row.
  expect(await valued('2025-07-01')).toMatchObject({
    quantity_on_hand: -0.5,
    cost_rate: 0,
    valuation: 0,
    cost_layers: '[]',
  });
});

test('goods out on a delivery note still count, at the rate of all that is valued, and both lists say so', () => {
  const { database, masters } = sampleShop();
  const change = new Change(database);
  const [item, another] = masters.items;
  const [batch] = item?.batches ?? [];
  if (!item || !batch || !another) throw new Error('The sample has no goods.');
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  change.insert('inventory_opening_lots', { item: item.id, batch: batch.id, quantity: 10_000 });
  change.update('stock', item.id, { price: 118 });
  moveStock(change, { kind: 'opening_balance', id: item.id });
  // The sign decides the kind: below zero is a delivery for a sale, otherwise a receipt for a
  // purchase. The movement must be inserted first, as moveStock needs its id.
  const moveGoods = (goods: { product: string; stock_batch: string; quantity_change: number }) => {
    const kind = goods.quantity_change < 0 ? 'sale' : 'purchase';
    const movement_type = kind === 'sale' ? 'delivery' : 'receipt';
    const entry = takeEntry(change);
    const movement = { ...goods, entry, movement_type, business_purpose: kind, movement_date: '2025-05-01' };
    moveStock(change, { kind: 'inventory_movement', id: change.insert('inventory_movements', movement) });
  };
  moveGoods({ product: item.id, stock_batch: batch.id, quantity_change: -4_000 });
  // A second item that came in without a bill puts an unpriced quantity into both lists, for the
  // last comparison.
  moveGoods({ product: another.id, stock_batch: plainBatch(change, another.id), quantity_change: 3_000 });

  const day = '2025-05-01';
  const choice = { as_on_date: day, method: 'purchase_layers', tax_mode: 'exclusive' } as const;
  const valuation = closingStockValuation(database, choice);
  // 10 - 4 leaves 6 on hand, but all 10 are still valued: 10 × 118 = 1,180. The rate is 1,180 /
  // 10, not 1,180 / 6.
  expect(valuation.find(row => row.item_id === item.id)).toMatchObject({
    quantity_on_hand: 6,
    cost_rate: 118,
    valuation: 1_180,
    gone_unbilled: 4,
  });
  const listed = closingStock(database, { end_date: day, tax_basis: 'exclusive' });
  expect(listed.find(row => row.item_id === item.id)).toMatchObject({
    ...{ closing_stock: 6, rate: 118, value: 1_180, gone_unbilled: 4 },
  });
  // What came without its bill has no rate yet, not even 0.00.
  expect(valuation.map(row => row.cost_layers)).toEqual(listed.map(row => `[${row.cost_layers}]`));
});
