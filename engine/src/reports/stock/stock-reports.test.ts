import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';
import { Change } from '../../change';
import { moveStock } from '../../journals/move-stock';
import { plainBatch } from '../../journals/plain-batch';

/** Ten units of one item at the start of the year, all bought before anybody kept what they cost. */
function shelf() {
  const shop = sampleShop();
  const { database, masters, page, books } = shop;
  const change = new Change(database);
  const [item] = masters.items;
  if (!item) throw new Error('The sample has no items.');
  const batch = plainBatch(change, item.id);
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  change.insert('inventory_opening_lots', { item: item.id, batch, quantity: 10_000 });
  change.update('stock', item.id, { price: 0, purchase_price: 115 });
  moveStock(change, { kind: 'opening_balance', id: item.id });
  const read = async (path: string) => (await books.read(`stock-reports/${path}`)).data;
  return {
    ...shop,
    item,
    save: async (type: 'SIN' | 'PIN' | 'PR', date: string, units: number) =>
      page.save(await page.plainBill(type, date, units)),
    damage: (date: string, units: number) => {
      const entry = { entry: 9_000, product: item.id, stock_batch: batch, adjustment_date: date };
      const id = change.insert('stock_adjustments', { ...entry, quantity_change: -units * 1000 });
      moveStock(change, { kind: 'adjustment', id });
    },
    read,
    ofItem: async (path: string) => {
      const answer = await read(path);
      const rows: Record<string, unknown>[] = answer.rows ?? answer;
      return rows.filter(row => row.item_id === item.id);
    },
  };
}

test('a ledger tells the receipts of a day before its sales, and these before damage', async () => {
  const { item, save, damage, read } = shelf();
  damage('2025-06-01', 1);
  const sale = await save('SIN', '2025-06-01', 4);
  await save('SIN', '2025-06-01', 3);
  const purchase = await save('PIN', '2025-06-01', 5);
  await save('SIN', '2025-06-02', 2);

  const ledger = async (type: string) => {
    const days = 'start_date=2025-06-01&end_date=2025-06-02';
    const entries: Record<string, unknown>[] = await read(
      `ledger?item=${item.id}&${days}&report_type=${type}`,
    );
    return entries.map(entry => [entry.invoice_id, entry.opening_stock, entry.total, entry.closing_stock]);
  };
  expect(await ledger('bill_wise')).toEqual([
    [purchase, 10, 15, 15],
    [sale, 15, 15, 11],
    [expect.any(String), 11, 11, 8],
    ['', 8, 8, 7],
    [expect.any(String), 7, 7, 5],
  ]);
  expect(await ledger('summary')).toEqual([
    [purchase, 10, 15, 15],
    ['', 15, 15, 8],
    ['', 8, 8, 7],
    ['', 7, 7, 5],
  ]);
  await expect(read('ledger?item=gone&start_date=2025-06-01&end_date=2025-06-02')).rejects.toThrow(
    'This item is no longer there.',
  );
});

test('the board shows the shelf before the first bill of the day', async () => {
  const { save, ofItem } = shelf();
  await save('SIN', '2025-04-01', 4);
  const quantity = async (choices: string) =>
    (await ofItem(`stock-board?${choices}`)).map(row => [row.board_quantity, row.outward_qty]);
  expect(await quantity('as_of=2025-04-01')).toEqual([[10, 0]]);
  expect(await quantity('as_of=2025-04-02')).toEqual([[6, 4]]);
  expect(await quantity('as_of=2025-04-01&balance_at=end')).toEqual([[6, 4]]);
  await save('SIN', '2025-04-01', 6);
  expect(await quantity('as_of=2025-04-02')).toEqual([]);
  expect(await quantity('as_of=2025-04-02&include_zero=true')).toEqual([[0, 10]]);
});

test('units whose cost nobody recorded add nothing to the closing stock, but are worth their price', async () => {
  const { item, save, ofItem } = shelf();
  await save('PIN', '2025-06-01', 5);
  const day = 'start_date=2025-07-01&end_date=2025-07-01&tax_basis=exclusive';
  const [row] = await ofItem(`extended?variant=closing_stock&${day}`);
  expect(row).toMatchObject({ closing_stock: 15, unknown_quantity: 10 });
  expect(row?.cost_layers).toMatch(/^5 × [\d.]+$/);
  const [valued] = await ofItem(
    'closing-stock-valuation?as_on_date=2025-07-01&method=purchase_layers&tax_mode=exclusive',
  );
  expect(valued?.valuation).toBe(Number(row?.value) + 1150);

  const rates = async (rate: number) =>
    (await ofItem(`extended?variant=gst_closing_stock&${day}&gst_rate=${rate}`)).map(
      ({ unknown_quantity }) => unknown_quantity,
    );
  expect(await rates(item.gst_rate)).toEqual([10]);
  expect(await rates(item.gst_rate + 1)).toEqual([]);
});

test('batches are found by the days on which they expire, and only those with a balance', async () => {
  const { database, item, ofItem } = shelf();
  const change = new Change(database);
  for (const [number, expiry_date, quantity] of [
    ['A', '2026-01-31', 3_000],
    ['B', '2026-02-01', -2_000],
    ['C', '2026-02-02', 0],
  ] as const) {
    const batch = change.insert('stock_batches', { item: item.id, number, expiry_date });
    if (quantity) change.insert('inventory_opening_lots', { item: item.id, batch, quantity });
  }
  moveStock(change, { kind: 'opening_balance', id: item.id });
  const batches = async (choices: string) =>
    (await ofItem(`batch-wise-stock?${choices}`)).map(row => `${row.batch_number} ${row.quantity}`).join();
  expect(await batches('balance=all')).toBe('A 3,B -2, 10');
  expect(await batches('balance=positive')).toBe('A 3, 10');
  expect(await batches('expiry_from=2026-02-01')).toBe('B -2');
  expect(await batches('expiry_to=2026-01-31')).toBe('A 3');
});
