import type { BillLine } from '@zarvo/bill-model/bill-line';
import { setLineBatch } from '@zarvo/bill-model/line-batches';
import type { SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import type {
  InventoryMovement,
  ListedInventoryMovement,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import type { GodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { goodsReceipt } from '../../testing/goods-receipt';
import { sampleShop } from '../../testing/sample-shop';
import { moveStock } from '../journals/move-stock';
import { Change } from '../writing/change';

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
  const unbilled = async (exclude = '') =>
    (await books.read(`inventory-movements?unbilled_of=${party_account}&exclude_invoice=${exclude}`)).data;
  expect(await unbilled()).toHaveLength(1);
  await change({ quantity_change: 6 });
  expect(stock(goods.product)).toBe(before + 8);
  expect(await unbilled()).toEqual([]);
  // For the bill's own edit they wait again.
  expect(await unbilled(invoice_id)).toMatchObject([{ pending_quantity: 6 }]);
  // A mistyped number or day is corrected in one place.
  const corrected = { document_reference: 'DC 8', movement_date: '2025-09-11' };
  await change({ quantity_change: 6, ...corrected });
  const [line] = (await books.read(`invoice/${invoice_id}`)).items;
  expect(line.goods_allocations).toMatchObject([{ reference: 'DC 8', movement_date: '2025-09-11' }]);

  await books.write('DELETE', `invoice/${invoice_id}`);
  await books.write('DELETE', `inventory-movements/${id}`);
  expect(stock(goods.product)).toBe(before);
  expect(value(shop.database, "SELECT count(*) FROM stock_batches WHERE number = 'NEW1'")).toBe(0);
});

test('whoever receives goods hears of a purchase that has brought them since the day before', async () => {
  const shop = sampleShop();
  const { books, page, masters } = shop;
  const { account = '' } = masters.suppliers[0] ?? {};
  const bill = await page.plainBill('PIN', DAY, 24);
  const party = { ...bill.draft.party, account_id: account };
  const id = await page.save({ ...bill, draft: { ...bill.draft, invoice_number: 'GF/2', party } });
  const product = bill.lines[0]?.product_id;
  const found = async (date: string, units = 10) =>
    (await books.read(`received-bill?account=${account}&product=${product}&date=${date}&units=${units}`))
      .data;
  expect(await found(DAY)).toEqual({ number: 'GF/2', date: DAY, units: 24 });
  expect(await found('2025-09-13')).toMatchObject({ units: 24 });
  expect(await found('2025-09-14')).toBeNull();
  expect(await found('2025-09-11')).toBeNull();
  // A bill that came some days before its lorry has just what is received now.
  expect(await found('2025-09-19', 24)).toMatchObject({ number: 'GF/2' });
  expect(await found('2025-09-20', 24)).toBeNull();

  // Goods that the bill has linked came with a delivery note of their own.
  const { data: movement_id } = await books.write('POST', 'inventory-movements', {
    ...goodsReceipt(shop, DAY),
    party_account: account,
  });
  const saved = await page.openBill(id);
  const taken = { movement_id, quantity: 10, reference: '', movement_date: DAY };
  await page.save({
    ...saved,
    lines: saved.lines.map(line => ({ ...line, goods_allocations: [taken] })),
  });
  expect(await found(DAY)).toMatchObject({ units: 14 });
});

test('two who change the same goods at once both have their changes, and the second hears what was there', async () => {
  const shop = sampleShop();
  const { books } = shop;
  const { data: id } = await books.write('POST', 'inventory-movements', goodsReceipt(shop, DAY));
  const [known] = (await books.read('inventory-movements')).data;
  const change = (changes: Partial<InventoryMovement>) =>
    books.write('PUT', `inventory-movements/${id}`, { ...known, ...changes, laid_over: known });
  await change({ quantity_change: 12, narration: 'Van' });
  const { before } = await change({ quantity_change: 15, reference: 'LR 5' });
  expect(before).toMatchObject({ quantity_change: 12, narration: 'Van' });
  expect((await books.read('inventory-movements')).data).toMatchObject([
    { quantity_change: 15, narration: 'Van', reference: 'LR 5' },
  ]);
});

/** Books that receive goods of an item, and sell and bill them by batch. */
function shopWithBatches() {
  const shop = sampleShop();
  const { books, page, masters, database } = shop;
  const { id: item = '' } = masters.items[0] ?? {};
  const batchId = (number: string) =>
    String(value(database, 'SELECT id FROM stock_batches WHERE item = ? AND number = ?', item, number) ?? '');
  const typed = { batch_number: '', manufactured: '', expiry: '' };
  return {
    ...shop,
    batchId,
    held: (number: string) =>
      Number(
        value(database, 'SELECT total(quantity) / 1000 FROM stock_moves WHERE batch = ?', batchId(number)),
      ),
    async receive(changes: Partial<InventoryMovement> = {}): Promise<InventoryMovement> {
      const goods = { ...goodsReceipt(shop, DAY), ...typed, ...changes };
      return { ...goods, id: (await books.write('POST', 'inventory-movements', goods)).data };
    },
    async sell(units: number, number: string): Promise<string> {
      const bill = await page.plainBill('SIN', DAY, units);
      return page.save({ ...bill, lines: bill.lines.map(line => setLineBatch(line, batchId(number))) });
    },
    async buy(units: number, changes: Partial<BillLine>): Promise<SavedInvoiceLine | undefined> {
      const bill = await page.plainBill('PIN', DAY, units);
      const lines = bill.lines.map(line => ({ ...line, batch_id: '', ...changes }));
      const id = await page.save({ ...bill, draft: { ...bill.draft, invoice_number: 'S/1' }, lines });
      return (await books.read(`invoice/${id}`)).items[0];
    },
    taken: ({ id }: InventoryMovement, quantity: number): Partial<BillLine> => ({
      goods_allocations: [{ movement_id: id, quantity, reference: '', movement_date: DAY }],
    }),
  };
}

test('a bill says which batch its goods are that came before it, and what was sold of them goes along', async () => {
  const { books, batchId, held, receive, sell, buy, taken } = shopWithBatches();
  const goods = await receive();
  const sale = await sell(4, '');
  const billed = await buy(6, { batch_number: 'B1', expiry: '31/05/2027', ...taken(goods, 6) });
  expect([held('B1'), held('')]).toEqual([2, 4]);
  const [sold] = (await books.read(`invoice/${sale}`)).items;
  expect(sold).toMatchObject({ batch_id: batchId('B1'), batch_number: 'B1', expiry: '2027-05-31' });
  // The goods are called by their delivery note, also where the bill didn't note it.
  expect(billed?.goods_allocations).toMatchObject([{ quantity: 6, reference: 'DC 7' }]);

  const [rest, ...others] = (await books.read('inventory-movements')).data;
  expect([rest, ...others]).toMatchObject([
    { id: goods.id, pending_quantity: 4, batch_number: '' },
    { pending_quantity: 0, batch_number: 'B1' },
  ]);
  await buy(4, { batch_number: 'B1', ...taken(goods, 4) });
  expect([held('B1'), held('')]).toEqual([6, 0]);

  // Both name a batch: the bill's counts.
  const other = await receive({ batch_number: 'X1' });
  await sell(3, 'X1');
  await buy(10, { batch_number: 'X2', ...taken(other, 10) });
  expect([held('X2'), batchId('X1')]).toEqual([7, '']);
});

test('a load that was counted twice is corrected by one edit of its bill', async () => {
  const { page, held, batchId, receive, taken } = shopWithBatches();
  const goods = await receive({ quantity_change: 20 });
  const bill = await page.plainBill('PIN', DAY, 20);
  const id = await page.save({ ...bill, lines: bill.lines.map(line => setLineBatch(line, '')) });
  expect(held('')).toBe(40);
  const saved = await page.openBill(id);
  const named = { batch_id: '', batch_number: 'B1', expiry: '31/05/2027', ...taken(goods, 20) };
  await page.save({ ...saved, lines: saved.lines.map(line => ({ ...line, ...named })) });
  expect([held('B1'), batchId('')]).toEqual([20, '']);
});

test.each([
  ['becomes one again with its bill deleted', 0, [[10, '']]],
  [
    'stays divided where some were sold of the batch that the bill named',
    2,
    [
      [4, ''],
      [6, 'B1'],
    ],
  ],
])('a goods entry that was divided for a bill %s', async (_, sold, left) => {
  const { books, receive, sell, buy, taken } = shopWithBatches();
  await buy(6, { batch_number: 'B1', ...taken(await receive(), 6) });
  if (sold) await sell(sold, 'B1');
  const [{ invoice_allocations }] = (await books.read('inventory-movements')).data.slice(-1);
  await books.write('DELETE', `invoice/${invoice_allocations[0].invoice_id}`);
  const entries: ListedInventoryMovement[] = (await books.read('inventory-movements')).data;
  expect(entries.map(entry => [entry.pending_quantity, entry.batch_number])).toEqual(left);
});

test.each([
  ['go into the batch of their bill, too', 10, [6, 0]],
  ['stay gone where more went out without a bill', -2, [0, -6]],
])('goods that came last year %s', async (_, opened, left) => {
  const { database, held, masters, receive, sell, buy, taken } = shopWithBatches();
  const goods = await receive();
  const change = new Change(database);
  change.update('inventory_movements', goods.id, { movement_date: '2025-03-20' });
  const { id: item = '' } = masters.items[0] ?? {};
  const batch = String(value(database, 'SELECT stock_batch FROM inventory_movements'));
  const lot = { item, batch, quantity: opened * 1000, cost_exclusive: 0, cost_inclusive: 0 };
  change.insert('inventory_opening_lots', lot);
  moveStock(change, { kind: 'inventory_movement', id: goods.id });
  moveStock(change, { kind: 'opening_balance', id: item });
  await sell(4, '');
  await buy(10, { batch_number: 'B1', ...taken(goods, 10) });
  expect([held('B1'), held('')]).toEqual(left);
});

test('a line that sold more than the billed goods keeps its batch, and so do as many of them', async () => {
  const { held, receive, sell, buy, taken } = shopWithBatches();
  const goods = await receive();
  await sell(8, '');
  await buy(7, { batch_number: 'B1', ...taken(goods, 7) });
  expect([held('B1'), held('')]).toEqual([0, 2]);
});

test('billed goods lie where the storekeeper has put them, unless a godown was chosen for them by hand', async () => {
  const { books, database, page, receive, buy, taken } = shopWithBatches();
  const [store, shop] = ['Store', 'Shop'].map(name => new Change(database).insert('godowns', { name }));
  const put = async () => {
    const goods = await receive();
    const place = {
      source_type: 'inventory_movement',
      source_id: goods.id,
      location: store,
      trade_channel: '',
    };
    await books.write('POST', 'stock-pools/allocations', { ...place, quantity: 10 });
    return goods;
  };
  const bill = async (changes: Partial<BillLine>) => {
    const line = await buy(6, { batch_number: 'B1', ...taken(await put(), 6), ...changes });
    return line?.stock_locations;
  };
  expect(await bill({ stock_location: shop ?? '' })).toEqual([{ location: store, quantity: 6 }]);
  expect(await bill({ stock_location: shop ?? '', godown_chosen: true })).toEqual([
    { location: shop, quantity: 6 },
  ]);
  expect(await bill({ stock_location: '', godown_chosen: true })).toEqual([]);
  const lying = async () => {
    const { balances }: GodownStock = (await books.read('stock-pools/godown-stock')).data;
    return [store, shop].map(place => balances.find(({ location }) => location === place)?.quantity);
  };
  expect(await lying()).toEqual([18, 6]);

  // Goods that the bill lets go of and brings itself go to the same godown.
  const first = value(database, "SELECT id FROM invoice_master WHERE invoice_type = 'PIN' ORDER BY entry");
  const saved = await page.openBill(String(first));
  await page.save({ ...saved, lines: saved.lines.map(line => ({ ...line, goods_allocations: [] })) });
  expect(await lying()).toEqual([24, 6]);
});

test('a corrected batch takes along what was sold of it, and a known number has its dates', async () => {
  const { books, batchId, held, receive, sell } = shopWithBatches();
  const goods = await receive({ batch_number: 'X1', expiry: '31/05/2027' });
  const correct = (changes: Partial<InventoryMovement>) =>
    books.write('PUT', `inventory-movements/${goods.id}`, { ...goods, ...changes });
  await sell(4, 'X1');
  await correct({ batch_number: 'X2' });
  expect([held('X2'), batchId('X1')]).toEqual([6, '']);
  await receive({ batch_number: 'x2' });
  expect(held('X2')).toBe(16);

  // Others came in this batch, too: only what it would lack goes along.
  await sell(3, 'X2');
  await sell(5, 'X2');
  await correct({ batch_number: 'X3' });
  expect([held('X2'), held('X3')]).toEqual([2, 6]);
});

test('goods that came from nobody named wait for the bill of any supplier', async () => {
  const { books, masters, receive } = shopWithBatches();
  const [one, other] = masters.suppliers.map(({ account }) => account);
  await receive();
  await receive({ party_account: one ?? '' });
  const waiting = async (supplier = 'nobody') =>
    (await books.read(`inventory-movements?unbilled_of=${supplier}`)).data.length;
  expect([await waiting(one), await waiting(other), await waiting()]).toEqual([2, 1, 1]);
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
