import { setLineRate } from '@zarvo/bill-model/line-changes';
import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';
import { Change } from '../change';
import { moveStock } from '../journals/move-stock';
import { plainBatch } from '../journals/plain-batch';
import { type TaxMode, valueStock } from './value-stock';

test('stock is worth what its newest purchases cost, less what went back, and then its opening', async () => {
  const { database, masters, page } = sampleShop();
  const change = new Change(database);
  const [item] = masters.items;
  if (!item) throw new Error('The sample has no items.');
  const batch = plainBatch(change, item.id);
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  change.insert('inventory_opening_lots', { item: item.id, batch, quantity: 10_000 });
  change.update('stock', item.id, { price: 100, purchase_price: 115 });
  moveStock(change, { kind: 'opening_balance', id: item.id });

  const save = async (type: 'SIN' | 'PIN' | 'PR', date: string, units: number, rate?: number) => {
    const bill = await page.plainBill(type, date, units);
    const lines = rate ? bill.lines.map(line => setLineRate(line, rate, bill.tax)) : bill.lines;
    await page.save({ ...bill, lines });
  };
  const layers = (taxMode: TaxMode = 'exclusive', day = '2025-09-01', rate?: number) =>
    valueStock(database, day, taxMode, rate)
      .find(value => value.item === item.id)
      ?.layers.map(({ quantity, value, isRecorded }) => [quantity / 1000, value / 100, isRecorded]);

  await save('PIN', '2025-05-01', 5, 120);
  await save('PIN', '2025-06-01', 4, 130);
  await save('PR', '2025-06-20', 2);
  await save('SIN', '2025-07-01', 9);
  expect(layers()).toEqual([
    [2, 260, true],
    [5, 600, true],
    [1, 100, true],
  ]);
  const withTax = (value: number) => Math.round(value * (100 + item.gst_rate)) / 100;
  expect(layers('inclusive')).toEqual([
    [2, withTax(260), true],
    [5, withTax(600), true],
    [1, withTax(100), true],
  ]);
  expect(layers('exclusive', '2025-05-31')).toEqual([
    [5, 600, true],
    [10, 1000, true],
  ]);
  expect(layers('exclusive', '2025-09-01', item.gst_rate + 1)).toEqual([
    [2, 230, false],
    [5, 575, false],
    [1, 100, true],
  ]);

  await save('SIN', '2025-08-01', 12);
  expect(layers()).toEqual([]);
});
