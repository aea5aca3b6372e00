import type { InventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { goodsReceipt } from '../../testing/goods-receipt';
import { sampleShop } from '../../testing/sample-shop';

const DAY = '2025-09-12';

test('goods that came are in stock at once, and a purchase bill takes them without moving them again', async () => {
  const shop = sampleShop();
  const { books, page, stock } = shop;
  const party_account = shop.masters.suppliers[0]?.account ?? '';
  const goods = { ...goodsReceipt(shop, DAY), party_account };
  const before = stock(goods.product);
  const { data: id } = await books.write('POST', 'inventory-movements', goods);
  expect(stock(goods.product)).toBe(before + 10);
  const list = async () => (await books.read(`inventory-movements?product=${goods.product}`)).data;
  const [entry] = await list();
  expect(entry).toMatchObject({
    manufactured: '2025-06-01',
    conversion_basis: 'cases',
    pending_quantity: 10,
  });

  const bill = await page.plainBill('PIN', DAY, 8);
  const taken = { movement_id: id, quantity: 6, reference: 'DC 7', movement_date: DAY };
  const lines = bill.lines.map(line => ({ ...line, goods_allocations: [taken] }));
  const draft = { ...bill.draft, invoice_number: 'S/1' };
  const invoice_id = await page.save({ ...bill, draft, lines });
  expect(stock(goods.product)).toBe(before + 12);
  const invoice_allocations = [{ invoice_id, invoice_number: 'S/1' }];
  expect(await list()).toMatchObject([{ pending_quantity: 4, allocated_quantity: 6, invoice_allocations }]);

  const change = (changes: Partial<InventoryMovement>) =>
    books.write('PUT', `inventory-movements/${id}`, { ...entry, ...changes });
  await expect(change({ quantity_change: 5 })).rejects.toThrow('at least as many');
  await expect(change({ movement_type: 'delivery' })).rejects.toThrow('stay as they are');
  await expect(books.write('DELETE', `inventory-movements/${id}`)).rejects.toThrow(
    'A bill has taken these goods',
  );
  const unbilled = async () =>
    (await books.read(`inventory-movements?unbilled_of=${party_account}`)).data.length;
  expect(await unbilled()).toBe(1);
  await change({ quantity_change: 6 });
  expect(stock(goods.product)).toBe(before + 8);
  expect(await unbilled()).toBe(0);

  await books.write('DELETE', `invoice/${invoice_id}`);
  await books.write('DELETE', `inventory-movements/${id}`);
  expect(stock(goods.product)).toBe(before);
  expect(value(shop.database, "SELECT count(*) FROM stock_batches WHERE number = 'NEW1'")).toBe(0);
});

test('the bills that took goods stand in the order in which they were made', async () => {
  const shop = sampleShop();
  const { books, page } = shop;
  const { data: movement_id } = await books.write('POST', 'inventory-movements', goodsReceipt(shop, DAY));
  const taken = { movement_id, quantity: 2, reference: '', movement_date: DAY };
  const made: string[] = [];
  for (const invoice_number of ['S/3', 'S/1', 'S/2']) {
    const bill = await page.plainBill('PIN', DAY, 2);
    const lines = bill.lines.map(line => ({ ...line, goods_allocations: [taken] }));
    made.push(await page.save({ ...bill, draft: { ...bill.draft, invoice_number }, lines }));
  }
  await page.save(await page.openBill(made[0] ?? ''));
  const [entry] = (await books.read('inventory-movements')).data;
  expect(entry.invoice_allocations.map((bill: { invoice_id: string }) => bill.invoice_id)).toEqual(made);
});

test.each([
  ['no quantity', { quantity_change: 0 }, 'Enter the quantity.'],
  ['dates without a batch number', { batch_number: '' }, 'stock without a batch has no dates'],
  ['an expiry before the making', { expiry: '2025-01-01' }, 'Batch: the expiry date is before'],
  ['a day outside the year', { movement_date: '2024-01-01' }, 'is not in these books'],
  ['a price that makes no amount', { unit_cost: 1e300 }, 'is too large'],
  ['a barcode in place of the quantity', { quantity_change: 8_901_234_567_890 }, 'is too large'],
  ['cases beyond all numbers', { case_quantity: 1e308 }, 'is too large'],
  ['a batch of other goods', { stock_batch: 'gone' }, 'This batch was deleted meanwhile'],
])('refuses %s', async (_, changes, reason) => {
  const shop = sampleShop();
  const entry = { ...goodsReceipt(shop, DAY), ...changes };
  await expect(shop.books.write('POST', 'inventory-movements', entry)).rejects.toThrow(reason);
});
