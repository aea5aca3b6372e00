/*
 * Merges items in copies of a sample year and checks that the books say the same afterwards. The
 * sample is built once and serialized; each test opens its own copy, changes it as its case needs,
 * takes figures, merges through the routes and compares. Covered are the figures by item, batches,
 * godown entries, drafts, printed bills, the value of opening stock and the refusals. The pairs of
 * items are picked from the sample when the module loads.
 */
import { blankBillLine } from '@zarvo/bill-model/bill-line';
import { lineForItem } from '@zarvo/bill-model/item-line';
import { setLineRate, setLineUnits } from '@zarvo/bill-model/line-changes';
import type { ItemMerge } from '@zarvo/native-contract/books/items/item-merge';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { expectBooksToAgree, itemsOf } from '../../testing/agreeing-books';
import { answeringBooks } from '../../testing/answering-books';
import { stockPeriod } from '../figures/stock-period';
import { stockWorth, valueStock, valueStockOf } from '../figures/value-stock';
import { yearBounds } from '../figures/year-bounds';
import { moveStock } from '../journals/move-stock';
import { openSample } from '../sample/open-sample';
import { changeBooks } from '../sample/random-change';
import { SMALL_YEAR } from '../sample/sample-books';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';
import * as items from './routes';

const sample = openSample(SMALL_YEAR);
/**
 * Taken before any test runs, so that no merge shows in the copy of another test.
 */
const file = sample.database.serialize();
const stocked = itemsOf(sample.database).filter(item => item.entry_type === 'ITEM');
const charge = itemsOf(sample.database).find(item => item.entry_type !== 'ITEM');

/** Two items of one packing, the busiest first. */
const pairs = stocked.flatMap((from, index) =>
  stocked
    .slice(index + 1)
    .filter(into => into.packing_label === from.packing_label)
    .map(into => ({ from, into })),
);
const [pair] = pairs;
const other = stocked.find(item => item.packing_label !== pair?.from.packing_label);
// Ends the run before a test is registered, and lets the tests below use the three as defined.
if (!pair || !other || !charge) throw new Error('The sample has no two items of one packing.');

function openCopy() {
  const database = new Database(file);
  // SQLite sets this for each connection and doesn't store it in the file, so every copy has to
  // turn it on again.
  database.pragma('foreign_keys = ON');
  const { write } = answeringBooks(database, [items]);
  return {
    database,
    merge: async (from: string, into: string): Promise<ItemMerge> =>
      (await write('POST', `items/${from}/merge`, { into })).data,
    preview: async (from: string, into: string): Promise<ItemMerge> =>
      (await write('POST', `items/${from}/merge-preview`, { into })).data,
  };
}

const KINDS = [
  'opening',
  'purchases',
  'sales_returns',
  'sales',
  'purchase_returns',
  'leakage',
  'closing',
] as const;

/** The figures of each item over a half of the year, with the two items added up. */
function joinedFigures(database: BooksDatabase, from: string, into: string) {
  // Only the start is moved; the end stays that of the year.
  const period = { ...yearBounds(database), start: '2025-10-01' };
  const sums = new Map<string, number[]>();
  for (const row of stockPeriod(database, period)) {
    // Before the merge the rows of both items fall under the kept one: closings of 3 and 5 give 8.
    // Afterwards there is a single row, which must say 8 by itself, so the two maps can be
    // compared directly.
    const item = row.item === from ? into : row.item;
    const known = sums.get(item);
    sums.set(
      item,
      KINDS.map((kind, index) => row[kind] + (known?.[index] ?? 0)),
    );
  }
  return sums;
}

test.each(pairs.slice(0, 4))(
  '$from.name takes all its goods along to $into.name, and every figure of the books stays',
  async ({ from, into }) => {
    const { database, merge, preview } = openCopy();
    const before = joinedFigures(database, from.id, into.id);
    // Has to come before the merge, after which the first item is gone and the preview would
    // refuse.
    const told = await preview(from.id, into.id);
    expect(told).toMatchObject({ from_name: from.name, into_name: into.name, into: into.id });
    expect(await merge(from.id, into.id)).toEqual(told);
    expect(joinedFigures(database, from.id, into.id)).toEqual(before);

    const left = itemsOf(database);
    const kept = left.find(item => item.id === into.id);
    expect(left).toHaveLength(itemsOf(sample.database).length - 1);
    expect(kept?.quantity_on_hand).toBe(told.stock_on_hand);
    expect(kept?.opening_stock).toBe(from.opening_stock + into.opening_stock);
    // A batch that joins an equal one adds none: of three batches with one equal, the kept item
    // gains two.
    expect(kept?.batches).toHaveLength(into.batches.length + told.batches_moved);
    expectBooksToAgree(database, '2025-09-30');
    // Lists each row that points to a missing one, so an empty answer means that no reference to
    // the deleted item or its batches was left behind.
    expect(database.pragma('foreign_key_check')).toEqual([]);
    // Documents of the merged item are corrected and deleted as before.
    for (let time = 0; time < 20; time += 1) {
      // Even turns delete an adjustment and odd ones an invoice, ten of each.
      changeBooks(database, sample.masters, sample.random, time % 2 ? 'deleteInvoice' : 'deleteAdjustment');
    }
    expectBooksToAgree(database, '2025-09-30');
  },
);

/** Rupees that the opening stock of an item counts at. */
function openingValue(database: BooksDatabase, item: StockItem): number {
  // A lot counts at its own cost, kept in hundredths of a rupee, and only without one at the
  // item's price: 2000 thousandths at a price of 150 are 300 rupees.
  const sql = `SELECT total(coalesce(cost_exclusive / 100.0, lot.quantity / 1000.0 * price))
    FROM inventory_opening_lots lot JOIN stock ON stock.id = lot.item WHERE lot.item = ?`;
  return Number(value(database, sql, item.id));
}

test('equal batches become one; opening value, godowns, drafts and printed names stay', async () => {
  const { from, into } = pair;
  const { database, merge } = openCopy();
  const change = new Change(database);
  const [batch] = from.batches;
  // Equal to the first batch of the other item but for the case of its number, so the two have to
  // be recognized as one.
  const twin = change.insert('stock_batches', {
    item: into.id,
    number: batch?.number.toLowerCase() ?? '',
    manufacturing_date: batch?.manufacturing_date ?? '',
    expiry_date: batch?.expiry_date ?? '',
  });
  const location = change.insert('godowns', { name: 'Store' });
  // Points to the item through source_id, with the kind of source beside it, so the merge has to
  // move it apart from the plain references to items.
  change.insert('inventory_stock_allocations', {
    source_type: 'opening_balance',
    source_id: from.id,
    location,
    quantity: 1000,
  });
  const found = JSON.stringify({ lines: [{ product_id: from.id, batch_id: batch?.id }] });
  change.insert('entry_drafts', { value: found, revision: 1, updated: '' });
  // With different prices, the moved stock would change in value if it simply took the price of
  // the kept item. The merge has to fix its cost first.
  change.update('stock', into.id, { price: from.price + 7 });
  // Taken after the price was changed and before the merge, so it is the value that has to
  // survive.
  const valued = openingValue(database, from) + openingValue(database, into);
  const printed = () => rows(database, 'SELECT name, sku, batch_number FROM invoice_items ORDER BY id');
  const bills = printed();

  expect(await merge(from.id, into.id)).toMatchObject({
    batches_joined: 1,
    batches_moved: from.batches.length - 1,
    godown_entries: 1,
    drafts: 1,
  });
  expect(openingValue(database, into)).toBeCloseTo(valued, 2);
  expect(printed()).toEqual(bills);
  // Compared as text: both ids are replaced, the batch by its twin, and nothing else in the draft
  // changes.
  expect(value(database, 'SELECT value FROM entry_drafts')).toBe(
    JSON.stringify({ lines: [{ product_id: into.id, batch_id: twin }] }),
  );
  const placed = database.prepare('SELECT source_id FROM inventory_stock_allocations WHERE location = ?');
  expect(placed.pluck().get(location)).toBe(into.id);
  expectBooksToAgree(database, '2025-09-30');
});

// Price of the item that goes, then of the one that stays. At 0 there is no price to value opening
// stock at, and the first purchase has to serve.
test.each([
  [0, 0],
  [0, 50],
  [50, 0],
])('with prices of %i and %i, opening stock stays worth what it was', async (price, other) => {
  const { from, into } = pair;
  const { database, merge } = openCopy();
  const change = new Change(database);
  change.update('stock', from.id, { price, purchase_price: 0 });
  change.update('stock', into.id, { price: other, purchase_price: 0 });
  const [party] = sample.masters.suppliers;
  for (const [index, { id }] of [from, into].entries()) {
    const item = sample.masters.items.find(one => one.id === id);
    const [batch] = item?.batches ?? [];
    if (!item || !batch || !party) throw new Error('The sample has no such goods.');
    // The rates differ, 100 for the item that goes and 130 for the kept one, so stock valued at
    // the wrong item's purchase would show.
    const lines = [{ item, batch, units: 10, rate: 100 + 30 * index }];
    saveInvoice(change, sample.masters, { type: 'PIN', date: '2025-04-01', party, payment: 'credit', lines });
  }
  // Valued on the day before the year starts, when only opening stock counts, without and with
  // tax.
  const opened = () =>
    (['exclusive', 'inclusive'] as const).map(taxMode =>
      stockWorth(valueStock(database, addDays(yearBounds(database).start, -1), taxMode)),
    );
  const before = opened();
  await merge(from.id, into.id);
  for (const [index, worth] of opened().entries()) {
    // Leaves room for a small difference, up or down.
    expect(Math.abs(worth - (before[index] ?? 0))).toBeLessThan(10);
  }
});

// 101 units at 29,290.00 cost 290.00 each. With 100 taken off, one is left at 290.00, or at
// nothing if all were free.
test.each([
  ['at their cost', 101_000, 29_290_00, 290_00],
  ['of which all were free', 101_000, 0, 0],
])('what last year sold under a duplicate is taken off the goods %s', async (_, units, cost, worth) => {
  const { from, into } = pair;
  const { database, merge } = openCopy();
  const change = new Change(database);
  const open = ({ id, batches: [batch] }: StockItem, quantity: number, cost_exclusive: number | null) => {
    // The lots of the sample go first, so that the single lot below is all the opening stock of
    // the item.
    change.deleteWhere('inventory_opening_lots', { item: id });
    const lot = { item: id, batch: batch?.id ?? '', quantity };
    change.insert('inventory_opening_lots', { ...lot, cost_exclusive, cost_inclusive: cost_exclusive });
    // Comes after the lot is replaced, so that the stock moves are written from the new quantity.
    moveStock(change, { kind: 'opening_balance', id });
  };
  open(into, units, cost);
  // Less than nothing in stock, and no cost: 100 units were sold under this item that had come in
  // under the other.
  open(from, -100_000, null);
  // A price that must not be used: 100 units at 300 would take off 30,000, more than the 29,290
  // that all the goods cost.
  change.update('stock', from.id, { price: 0, purchase_price: 300 });
  await merge(from.id, into.id);
  const [left] = valueStockOf(database, [into.id], addDays(yearBounds(database).start, -1), 'exclusive');
  expect(left).toMatchObject({ quantity: 1_000, value: worth });
});

test('a bill under entry goes on with the kept item, at the rates that were typed', async () => {
  const { from, into } = pair;
  const { database, merge } = openCopy();
  const tax = { hasGstin: false, isIgst: false };
  const line = (id: string) => setLineUnits(lineForItem(blankBillLine(id), from, 'SIN', tax), 2, tax);
  // One line at the item's own rate, one with a typed rate of 7, and one that belongs to a saved
  // bill line.
  const lines = [line('1'), setLineRate(line('2'), 7, tax), { ...line('3'), invoice_item_id: 'saved' }];
  const bill = { invoice: {}, lines, shipTo: false, tax };
  const entry = { family: 'bill', kind: 'SIN', revision: 1, updated: '' };
  new Change(database).insert('entry_drafts', { ...entry, value: JSON.stringify(bill) });
  await merge(from.id, into.id);
  const stored = JSON.parse(String(value(database, 'SELECT value FROM entry_drafts')));
  const { name, sku, sale_price } = into;
  // The first line takes the kept item's sale price, the second keeps 7 and so comes to 14 for its
  // two units. The saved line moves to the kept item too, but keeps the name and sku it had.
  expect(stored.lines).toMatchObject([
    { product_id: into.id, name, sku, included_unit_price: sale_price, net_amount: 2 * sale_price },
    { product_id: into.id, name, sku, included_unit_price: 7, net_amount: 14 },
    { product_id: into.id, name: from.name, sku: from.sku },
  ]);
});

// In turn: an item into itself, two sizes, a charge, and an id that no item has.
test.each([
  [pair.from.id, pair.from.id, 'two different items'],
  [pair.from.id, other.id, 'of the same size'],
  [charge.id, pair.from.id, 'A charge cannot be merged'],
  [pair.from.id, 'nothing', 'meanwhile'],
])('the preview refuses what the merge refuses: %s into %s', async (from, into, sentence) => {
  const { merge, preview } = openCopy();
  // Both calls use one copy, and each must be refused with the same sentence.
  await expect(preview(from, into)).rejects.toThrow(sentence);
  await expect(merge(from, into)).rejects.toThrow(sentence);
});
