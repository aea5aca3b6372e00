/*
 * Saves bills, goods movements and damage into a sample shop, reads the stock reports back by
 * their paths and compares them with figures worked out by hand. Each test begins with its own
 * `shelf`, which leaves one item with ten units and hands out helpers bound to that item and its
 * database. What a test saves stays for its later reads, so the order of saves and expectations
 * within a test matters. Quantities written straight into tables are thousandths of a unit, while
 * bills and reports speak of whole units.
 */
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { goodsReceipt } from '../../../testing/goods-receipt';
import { sampleShop } from '../../../testing/sample-shop';
import { moveStock } from '../../journals/move-stock';
import { plainBatch } from '../../journals/plain-batch';
import { saveGstRate, savePrices } from '../../sample/random-change';
import { openingStockAccounts } from '../../stock-basis';
import { Change } from '../../writing/change';

/** Ten units of one item at the start of the year, all bought before anybody kept what they cost. */
function shelf() {
  const shop = sampleShop();
  const { database, masters, page, books } = shop;
  const change = new Change(database);
  const [item] = masters.items;
  if (!item) throw new Error('The sample has no items.');
  const batch = plainBatch(change, item.id);
  // The item's opening lots from the sample must go first, or they would add to the ten units on
  // which the sums below rest.
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  // Lots are kept in thousandths, so 10_000 is ten units. The lot is given no cost, which leaves
  // its worth to the prices of the item.
  change.insert('inventory_opening_lots', { item: item.id, batch, quantity: 10_000 });
  change.update('stock', item.id, { price: 0, purchase_price: 115 });
  // This call is told just the kind and the item, so the lots have to be in their table before it
  // runs.
  moveStock(change, { kind: 'opening_balance', id: item.id });
  const read = async (path: string) => (await books.read(`stock-reports/${path}`)).data;
  return {
    ...shop,
    item,
    save: async (type: 'SIN' | 'PIN' | 'PR', date: string, units: number) =>
      page.save(await page.plainBill(type, date, units)),
    // Damage is written as a stock adjustment and moved at once, without a page or a bill. It
    // takes from the same batch that holds the opening units.
    damage: (date: string, units: number) => {
      const entry = { entry: 9_000, product: item.id, stock_batch: batch, reason: 'damage' };
      // One damaged unit becomes -1000: the sign takes it off the shelf and the factor turns units
      // into thousandths.
      const moved = { adjustment_date: date, quantity_change: -units * 1000 };
      const id = change.insert('stock_adjustments', { ...entry, ...moved });
      moveStock(change, { kind: 'adjustment', id });
    },
    read,
    ofItem: async (path: string) => {
      const answer = await read(path);
      // Some of these reports answer with an object that holds `rows`, others with the bare list.
      // Both end up as one list here, cut down to the item of the shelf.
      const rows: Record<string, unknown>[] = answer.rows ?? answer;
      return rows.filter(row => row.item_id === item.id);
    },
  };
}

test('a ledger tells the receipts of a day before its sales, and these before damage', async () => {
  const { item, save, damage, read } = shelf();
  // The damage is saved first and the purchase after two sales, so the order expected below can't
  // come from the order of saving.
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
    // Damage has no bill, so its empty `invoice_id` gives way to the text in `particulars`. The
    // three figures are the stock before the entry, the stock with its receipts added, and what is
    // left.
    return entries.map(entry => [
      entry.invoice_id || entry.particulars,
      ...[entry.opening_stock, entry.total, entry.closing_stock],
    ]);
  };
  // Traced from ten: 10 + 5 = 15, then 15 - 4 = 11, 11 - 3 = 8, 8 - 1 = 7, and on the next day 7 -
  // 2 = 5. Each opening is the closing of the line before.
  expect(await ledger('bill_wise')).toEqual([
    [purchase, 10, 15, 15],
    [sale, 15, 15, 11],
    [expect.any(String), 11, 11, 8],
    ['Damage', 8, 8, 7],
    [expect.any(String), 7, 7, 5],
  ]);
  // The summary joins the two sales of 1 June into one line of 4 + 3 = 7, from 15 to 8. The
  // purchase keeps a line with its own id, and the two days aren't joined.
  expect(await ledger('summary')).toEqual([
    [purchase, 10, 15, 15],
    ['Sales of the day', 15, 15, 8],
    ['Damage', 8, 8, 7],
    ['Sales of the day', 7, 7, 5],
  ]);
  // An unknown item has to be refused with this message, not answered with an empty ledger.
  await expect(read('ledger?item=gone&start_date=2025-06-01&end_date=2025-06-02')).rejects.toThrow(
    'This item was deleted or merged meanwhile. Choose another.',
  );
});

test('goods that no bill has taken yet are told by the number of their delivery note', async () => {
  const { books, masters, item, read, ofItem } = shelf();
  const goods = goodsReceipt({ masters }, '2025-06-01');
  await books.write('POST', 'inventory-movements', goods);
  // The second receipt has no document reference, so the reports must fall back on its
  // `reference`.
  await books.write('POST', 'inventory-movements', {
    ...goods,
    document_reference: '',
    reference: 'Lorry 4',
  });
  const days = 'start_date=2025-06-01&end_date=2025-06-01';
  const numbers = [await read(`ledger?item=${item.id}&${days}`)].flat();
  expect(numbers.map(({ invoice_number, invoice_id }) => [invoice_number, invoice_id])).toEqual([
    ['DC 7', ''],
    ['Lorry 4', ''],
  ]);
  // The statement of daily sources has to name the same two receipts in the same order as the
  // ledger.
  const statement = await ofItem(`extended?variant=daily_sources&${days}`);
  expect(statement.map(({ reference }) => reference)).toEqual(['DC 7', 'Lorry 4']);
});

test('the board shows the shelf before the first bill of the day', async () => {
  const { save, ofItem } = shelf();
  await save('SIN', '2025-04-01', 4);
  const quantity = async (choices: string) =>
    (await ofItem(`stock-board?${choices}`)).map(row => [row.board_quantity, row.outward_qty]);
  // Without `balance_at` the board shows the stock as the day begins, so the sale of 1 April is
  // missing on that day and counted on the next: 10 - 4 = 6.
  expect(await quantity('as_of=2025-04-01')).toEqual([[10, 0]]);
  expect(await quantity('as_of=2025-04-02')).toEqual([[6, 4]]);
  expect(await quantity('as_of=2025-04-01&balance_at=end')).toEqual([[6, 4]]);
  await save('SIN', '2025-04-01', 6);
  // After 4 + 6 = 10 units sold, nothing is left and the item drops off the board. With
  // `include_zero` it comes back, with its ten units of issues.
  expect(await quantity('as_of=2025-04-02')).toEqual([]);
  expect(await quantity('as_of=2025-04-02&include_zero=true')).toEqual([[0, 10]]);
});

test('stock stands under the rate that its product has now, at what it cost, whatever is typed later', async () => {
  const { database, item, save, ofItem } = shelf();
  await save('PIN', '2025-06-01', 5);
  const day = 'start_date=2025-07-01&end_date=2025-07-01&tax_basis=exclusive';
  const listed = async (choice: string) =>
    (await ofItem(`extended?variant=${choice}&${day}`)).map(row => [row.value, row.unknown_quantity]);
  // The valuation report sets the standard: the other variants have to come to the same value,
  // with no quantity of unknown cost.
  const [valued] = await ofItem(
    'closing-stock-valuation?as_on_date=2025-07-01&method=purchase_layers&tax_mode=exclusive',
  );
  const all = [[valued?.valuation, 0]];
  expect(await listed('closing_stock')).toEqual(all);
  expect(await listed(`gst_closing_stock&gst_rate=${item.gst_rate}`)).toEqual(all);

  const change = new Change(database);
  // These three changes come after the stock was valued. Neither the balance typed for opening
  // stock nor the new purchase price may move the value, and the new GST rate may move just the
  // heading under which it stands.
  change.update('accounts_master', openingStockAccounts(database)[0]?.id ?? '', { opening_balance: 1 });
  savePrices(change, item.id, { purchase_price: 900 });
  // The new rate must differ from the old one, whatever the sample holds: 5 becomes 12, and
  // anything else becomes 5.
  saveGstRate(change, item.listed.group, item.gst_rate === 5 ? 12 : 5);
  expect(await listed('closing_stock')).toEqual(all);
  expect(await listed(`gst_closing_stock&gst_rate=${item.gst_rate}`)).toEqual([]);
  expect(await listed(`gst_closing_stock&gst_rate=${item.gst_rate === 5 ? 12 : 5}`)).toEqual(all);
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
    // Batch C gets no lot, so it exists without a balance and must stay out of the lists, even
    // where its expiry date fits.
    if (quantity) change.insert('inventory_opening_lots', { item: item.id, batch, quantity });
  }
  // The opening has to be moved again, since lots were added after `shelf` did so.
  moveStock(change, { kind: 'opening_balance', id: item.id });
  const batches = async (choices: string) =>
    (await ofItem(`batch-wise-stock?${choices}`)).map(row => `${row.batch_number} ${row.quantity}`).join();
  // The last entry is the shelf's own batch, whose number is empty, so just a space and its 10 are
  // left. A negative balance counts as a balance here, but not under `balance=positive`.
  expect(await batches('balance=all')).toBe('A 3,B -2, 10');
  expect(await batches('balance=positive')).toBe('A 3, 10');
  // Both bounds include their own day: B expires on the first day asked for, and A below on the
  // last. The batch without a number is in neither answer.
  expect(await batches('expiry_from=2026-02-01')).toBe('B -2');
  expect(await batches('expiry_to=2026-01-31')).toBe('A 3');
});

test('a day’s receipts stand under their item, with its issues on the item’s line or on its last one', async () => {
  const { save, damage, ofItem } = shelf();
  await save('PIN', '2025-06-01', 5);
  await save('PIN', '2025-06-02', 8);
  await save('SIN', '2025-06-03', 9);
  await save('PR', '2025-06-04', 1);
  damage('2025-06-04', 3);
  const lines = async (choices: string) =>
    (await ofItem(`extended?variant=daily_sources&start_date=2025-06-01&end_date=2025-06-30&${choices}`)).map(
      row => [row.detail, row.opening_stock, row.inward, row.total, row.outward, row.closing_stock],
    );
  // The total runs on from 10 + 5 = 15 to 15 + 8 = 23. Outward holds the sale and the return, 9 +
  // 1 = 10, and leaves out the 3 damaged units, but closing counts them: 23 - 10 - 3 = 10.
  expect(await lines('group_by=product')).toEqual([
    [false, 10, 5, 15, 10, 10],
    [true, 0, 8, 23, 0, 0],
  ]);
  // By company the issues stand on the last line instead, so the first closes at 15 and the second
  // opens with that.
  expect(await lines('group_by=company')).toEqual([
    [false, 10, 5, 15, 0, 15],
    [true, 15, 8, 23, 10, 10],
  ]);
  expect(await lines('company=Nobody')).toEqual([]);
});

test('goods that nobody sold show no profit, and damaged ones a loss', async () => {
  const { database, item, damage, save, ofItem } = shelf();
  new Change(database).update('stock', item.id, { price: 100 });
  const year = 'start_date=2025-04-01&end_date=2025-06-30';
  const values = async () => (await ofItem(`extended?variant=values&${year}`))[0];
  // The price of 100 is without GST, so adding the rate in per cent gives the cost with GST: at 5
  // per cent, 105.
  const withGst = 100 + item.gst_rate;
  expect(await values()).toMatchObject({ opening_value: 10 * withGst, gross_profit: 0 });
  damage('2025-06-01', 2);
  // Two damaged units leave the stock without any income, so the profit falls by their cost: 8 -
  // 10 = -2 times the price.
  expect(await values()).toMatchObject({ closing_value: 8 * withGst, gross_profit: -2 * withGst });

  await save('PIN', '2025-06-02', 4);
  const bought = await values();
  // What one bought unit cost with GST, taken from the report itself, so the test needn't know the
  // price on the bill.
  const rate = Number(bought?.purchase_value) / 4;
  // Eight opening units keep their old cost and the four new ones count at theirs. The purchase
  // thus adds as much to closing as to purchases, and the loss stays as it was.
  expect(bought?.closing_value).toBeCloseTo(4 * rate + 8 * withGst, 1);
  expect(bought?.gross_profit).toBe(-2 * withGst);
  const price = async (variant: string, day: string) =>
    (await ofItem(`extended?variant=${variant}&start_date=${day}&end_date=${day}`))[0]?.rate;
  expect(await price('bank', '2025-06-02')).toBe(115);
  // `bank_old` tells prices with GST: 115 and its tax is 1.15 times `withGst`. From the day of the
  // purchase it tells the cost on that bill instead.
  expect(await price('bank_old', '2025-06-01')).toBeCloseTo(1.15 * withGst, 2);
  expect(await price('bank_old', '2025-06-02')).toBeCloseTo(rate, 1);

  // Nobody typed a purchase price: the bank is told what the item last cost, or else what its opening does.
  new Change(database).update('stock', item.id, { purchase_price: 0 });
  expect(await price('bank', '2025-06-01')).toBe(100);
  // `bank` leaves GST out, so the cost with GST is divided by `withGst` over 100.
  expect(await price('bank', '2025-06-02')).toBeCloseTo((rate * 100) / withGst, 1);
  expect(await price('bank_old', '2025-06-01')).toBe(withGst);
});

test('what was bought before the period is its opening, whatever was sold of it', async () => {
  const { database, item, save, read } = shelf();
  await save('PIN', '2025-05-01', 5);
  await save('PR', '2025-05-02', 2);
  await save('SIN', '2025-05-03', 9);
  await save('PIN', '2025-06-01', 3);
  const june = 'start_date=2025-06-01&end_date=2025-06-30';
  const bought = async (companies: string[]) => {
    const { rows } = await read(
      `extended?variant=net_purchases&${june}&companies=${encodeURIComponent(JSON.stringify(companies))}`,
    );
    // The rows are per product, not per item. The June purchase of 3 is what makes the wanted row
    // recognisable.
    return rows.find((row: { purchases: number }) => row.purchases > 0);
  };
  const all = await bought([]);
  expect(all.purchases).toBeGreaterThan(0);
  // Packings without stock are asked for too, so that the item's own row is found whatever its
  // balance.
  const before = await read(`extended?variant=statement&${june}&include_zero=true`);
  const packings = before.rows.filter((row: { product_name: string }) => row.product_name === all.group);
  const own = packings.find((row: { item_id: string }) => row.item_id === item.id);
  const others = packings
    .filter((row: { item_id: string }) => row !== own)
    .reduce((sum: number, row: { opening_stock: number; packing_factor: number }) => {
      // Packings of different sizes can be added up only after each count is multiplied by its
      // size.
      return sum + row.opening_stock * row.packing_factor;
    }, 0);
  // The item's share is 10 + 5 - 2 = 13 packings. The 9 sold in May aren't taken off, though the
  // statement above does so for its own opening.
  expect(all.opening_stock).toBeCloseTo(others + 13 * own.packing_factor, 5);
  expect(await bought(['Nobody'])).toBeUndefined();

  // Without a packing there is no size to multiply by, so the report has to name the item in
  // `without_size`.
  new Change(database).update('stock', item.id, { packing: null });
  const { rows } = await read(`extended?variant=net_purchases&${june}&companies=[]`);
  expect(rows.flatMap(({ without_size }: { without_size: string[] }) => without_size)).toHaveLength(1);
});

test('sales of a period are told by how they were paid and by party, those of the year beside them', async () => {
  const shop = shelf();
  const { database, books, item, page, save, ofItem } = shop;
  await save('SIN', '2025-05-01', 4);
  const delivery = {
    ...goodsReceipt(shop, '2025-06-01'),
    ...{ movement_type: 'delivery', business_purpose: 'sale', quantity_change: -3 },
    ...{ batch_number: '', manufactured: '', expiry: '' },
  };
  const { data: movement_id } = await books.write('POST', 'inventory-movements', delivery);
  const taken = { movement_id, quantity: 3, reference: '', movement_date: '2025-06-01' };
  const delivered = await page.plainBill('SIN', '2025-06-02', 3);
  // The bill takes the three units that were delivered the day before, so they must count as sold
  // once, not twice.
  const lines = delivered.lines.map(line => ({ ...line, goods_allocations: [taken] }));
  await page.save({ ...delivered, lines });
  const bill = await page.plainBill('SIN', '2025-06-02', 2);
  await page.save({ ...bill, draft: { ...bill.draft, payment_mode: 'cash' } });
  const june = 'start_date=2025-06-01&end_date=2025-06-30';
  const [sold] = await ofItem(`extended?variant=cumulative&${june}`);
  // June has 3 units on the bill not marked as cash and 2 for cash, 5 in all. With the 4 of May
  // the year comes to 9.
  expect(sold).toMatchObject({ sales: 5, dealer_sales: 3, cash_sales: 2, cumulative_sales: 9 });

  const group = value(database, 'SELECT "group" FROM stock WHERE id = ?', item.id);
  const units = async (choices: string) => {
    const { data } = await books.read(`analytical-reports/group-analysis?${june}&type=SIN&${choices}`);
    return data.map((row: { quantity: number }) => row.quantity);
  };
  expect(await units(`group=${group}`)).toEqual([5]);
  expect(await units(`group=${group}&payment_mode=cash`)).toEqual([2]);
  expect(await units('group=other')).toEqual([]);

  // Two buyers of one name, without accounts, are told apart by where they live.
  for (const place of ['Ongole', 'Tenali', 'ONGOLE']) {
    const party = { ...bill.draft.party, account_id: '', address_id: '', place };
    await page.save({ ...bill, draft: { ...bill.draft, payment_mode: 'cash', party } });
  }
  // Each of the three bills has 2 units. Ongole counts as one place in either spelling, so it gets
  // 2 + 2 = 4, Tenali 2, and the earlier buyer keeps 5.
  expect(await units(`group=${group}`)).toEqual([4, 2, 5]);
});
