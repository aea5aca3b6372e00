/*
 * Checks the dated registers, and the seed stock built on them, against figures that can be
 * followed by hand. `register` sets up one item with known purchases, sales, damage and a return,
 * and hands back a reader that turns each register row into the balance it leaves. The tests
 * compare the rows of the different registers, the parts of one register with its whole, and the
 * retail pool with its allocations and transfers.
 */
import {
  type RegisterEntry,
  type RegisterItem,
  type RegisterPart,
  stockAfter,
  THIRDS,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';
import { moveStock } from '../../journals/move-stock';
import { plainBatch } from '../../journals/plain-batch';
import { openSample } from '../../sample/open-sample';
import { Change } from '../../writing/change';
import { seedStock } from './seed-stock';
import { REGISTERS, stockRegister } from './stock-registers';

/** Three days of one item: bought twice, sold and damaged on the first, something returned on the second. */
async function register() {
  const { database, masters, page, books } = sampleShop();
  const change = new Change(database);
  const [item] = masters.items;
  if (!item) throw new Error('The sample has no items.');
  // The item's opening lots go, and its opening move is made anew, so that it starts from zero;
  // the balances expected below count on that.
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  moveStock(change, { kind: 'opening_balance', id: item.id });
  // Filled in the order of saving: two sales, two purchases, one return. The first test takes the
  // numbers apart in that order.
  const numbers: string[] = [];
  const save = async (type: 'SIN' | 'PIN' | 'PR', date: string, units: number) => {
    const bill = await page.plainBill(type, date, units);
    // As the list of accounts names it.
    bill.draft.party.name += `, ${bill.draft.party.place}`;
    const id = await page.save(bill);
    const { document } = await books
      .read(`invoice/${id}`)
      .then(answer => ({ document: answer.data ?? answer }));
    numbers.push(document.invoice_number);
    return id;
  };
  const batch = plainBatch(change, item.id);
  // Quantities in the tables are thousandths, so -1000 is one damaged unit.
  const damage = change.insert('stock_adjustments', {
    entry: 9_000,
    product: item.id,
    stock_batch: batch,
    adjustment_date: '2025-06-01',
    quantity_change: -1000,
  });
  moveStock(change, { kind: 'adjustment', id: damage });
  // Damage and sales are entered before the purchases of the same day, yet the registers are
  // expected to show the purchases first.
  const sold = [await save('SIN', '2025-06-01', 4), await save('SIN', '2025-06-01', 3)];
  const bought = [await save('PIN', '2025-06-01', 20), await save('PIN', '2025-06-01', 5)];
  const returned = await save('PR', '2025-06-02', 2);
  return {
    books,
    database,
    item,
    change,
    ...{ sold, bought, returned, numbers },
    /** What was there before the period, and each entry with what it left. */
    rows: async (choices: string): Promise<(RegisterEntry & { closing_stock: number })[]> => {
      const days = 'start_date=2025-06-01&end_date=2025-06-30';
      const { data } = await books.read(`stock-reports/extended?variant=${choices}&${days}`);
      const row = data.rows.find(({ item_id }: RegisterItem) => item_id === item.id);
      if (!row) return [];
      let closing_stock = row.opening_stock;
      // The entry with an empty date moves nothing, so its balance is the opening stock itself.
      return [{ date: '' }, ...row.entries].map((entry: RegisterEntry) => {
        closing_stock = stockAfter(closing_stock, entry);
        return { ...entry, closing_stock };
      });
    },
  };
}

test('each register has its own rows for the same days, and a reason for all that went', async () => {
  const { database, item, rows, sold, bought, returned, numbers } = await register();
  const [sale, secondSale, purchase, secondPurchase, back] = numbers;
  // Joins a row as day, balance, bill, reference, sale reference and remarks. `slice(8)` leaves 01
  // of 2025-06-01, and nothing of the opening's empty date.
  const told = async (choices: string) =>
    (await rows(choices)).map(row =>
      [
        row.date.slice(8),
        row.closing_stock,
        row.invoice_id,
        row.reference,
        row.sale_reference,
        row.remarks,
      ].join('|'),
    );
  const opening = '|0||||';
  // Form N has one row a day: 20 + 5 - 7 - 1 = 17. The first day spans several bills and so names
  // no `invoice_id`; the second has a single bill and does.
  expect(await told('form_n')).toEqual([
    opening,
    `01|17||${purchase}, ${secondPurchase}, Damage||`,
    `02|15|${returned}|${back}||`,
  ]);
  // Each purchase has its own row, the two sales share one without a bill: 20, 25, 18, 17 after
  // the damage, then 15.
  const bookDays = [
    opening,
    `01|20|${bought[0]}|${purchase}||`,
    `01|25|${bought[1]}|${secondPurchase}||`,
    '01|18||||',
    '01|17||Damage||',
    `02|15|${returned}|${back}||`,
  ];
  expect(await told('retail_register')).toEqual(bookDays);
  expect(await told('appendix_b&summary=true')).toEqual([
    ...bookDays.slice(0, 3),
    `01|18|||${sale}, ${secondSale}|`,
    '01|17||||Damage',
    expect.stringMatching(`^02.15.${returned}..${back}, .+.Purchase return$`),
  ]);
  // Without the summary each sale stands alone, 25 - 4 = 21 and 21 - 3 = 18, with the buyer after
  // its number. The slice skips the opening and both purchases.
  expect((await told('appendix_b')).slice(3, 5)).toEqual([
    expect.stringMatching(`^01.21.${sold[0]}..${sale}, [^,]+, [^,]+$`),
    expect.stringMatching(`^01.18.${sold[1]}..${secondSale}, [^,]+, [^,]+$`),
  ]);
  // Read from the generator directly, not through a route. The damaged unit is the entry with an
  // outward quantity of 1.
  const seeds = seedStock(database, { start_date: '2025-06-01', end_date: '2025-06-30' });
  const damaged = [...seeds].find(row => row.item_id === item.id)?.entries.find(row => row.outward === 1);
  expect(damaged).toMatchObject({ account_name: 'Damage' });
});

test('the thirds of a register are the whole, in its order, and its beginning comes alone', () => {
  const { database } = openSample();
  const days = { start_date: '2025-04-01', end_date: '2026-03-31' };
  const rows = (third?: RegisterPart) => [
    ...stockRegister(database, REGISTERS.appendixB, { ...days, third }),
  ];
  expect(rows('first').length).toBeGreaterThan(0);
  // Joined in the order of `THIRDS`, the parts must neither repeat nor lose an item.
  expect(THIRDS.flatMap(third => rows(third))).toEqual(rows());
  const beginning = rows('beginning');
  expect(beginning.length).toBeGreaterThan(0);
  expect(beginning).toEqual(rows().slice(0, beginning.length));
});

test('the retail register is of the retail pool: what was placed there, sold there and moved in or out', async () => {
  const { books, database, item, change, bought, rows } = await register();
  // Nothing has been placed in the retail pool yet, so the item has no row at all there.
  expect(await rows('retail_fertilizer')).toEqual([]);
  const year = 'start_date=2025-04-01&end_date=2026-03-31';
  const { notes } = (await books.read(`stock-reports/outside-pools?${year}`)).data;
  expect(notes).toEqual([expect.stringMatching(/^Stock that is in neither pool.* and [\d,]+ more items\./)]);
  const line = String(
    database.prepare('SELECT id FROM invoice_items WHERE invoice = ?').pluck().get(bought[0]),
  );
  const placed = { source_type: 'invoice_item', source_id: line, trade_channel: 'retail' };
  // Places 8 of the 20 units of the first purchase in the retail pool; the register shows those 8
  // alone.
  change.insert('inventory_stock_allocations', { ...placed, quantity: 8000 });
  const transfer = (from_channel: string, to_channel: string, transfer_date: string, quantity: number) =>
    change.insert('inventory_stock_transfers', {
      ...{ product: item.id, from_channel, to_channel, transfer_date, quantity },
    });
  // Dated before June, this transfer belongs to the opening stock of 2 and gets no row.
  transfer('wholesale', 'retail', '2025-05-01', 2000);
  transfer('retail', 'wholesale', '2025-06-03', 1000);
  const told = (await rows('retail_fertilizer')).map(row => [
    ...[row.date, row.purchases, row.purchase_returns, row.closing_stock, row.reference],
  ]);
  // 2 + 8 = 10, then 10 - 1 = 9. The transfer out stands among the purchase returns, with
  // 'Transfer' as its reference.
  expect(told).toEqual([
    ['', undefined, undefined, 2, undefined],
    ['2025-06-01', 8, undefined, 10, expect.any(String)],
    ['2025-06-03', undefined, 1, 9, 'Transfer'],
  ]);
});
