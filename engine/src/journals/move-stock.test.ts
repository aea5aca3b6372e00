/*
 * Checks the goods journal from end to end: documents are saved in a sample database, and the rows
 * they leave in stock_moves are compared as short texts. The tests share one database, so each
 * looks up only the documents it made itself. Bills go through the sample's save and delete, while
 * goods entries and damage are inserted here and then handed to the journal.
 */
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import { rows, tuples } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { takeEntry } from '../figures/take-number';
import { openSample } from '../sample/open-sample';
import { type BillToType, deleteInvoice, saveInvoice } from '../sample/save-invoice';
import type { GoodsLine } from '../sample/typed-lines';
import { Change } from '../writing/change';
import { moveStock, unmoveStock } from './move-stock';

const { database, masters } = openSample();
const [item] = masters.items;
const [batch] = item?.batches ?? [];
const [supplier] = masters.suppliers;
if (!item || !batch || !supplier) throw new Error('The sample has no goods.');
/**
 * The first two digits of a GSTIN are its state code, so the town is given the same 37.
 */
const party = { ...supplier, gstin: '37AAAAA0000A1Z5', town: { ...supplier.town, state_code: '37' } };

const line = (units: number, more: Partial<GoodsLine> = {}): GoodsLine => ({
  item,
  batch,
  units,
  rate: 100,
  gst_rate: 18,
  ...more,
});

function saveBill(type: BillType, lines: BillToType['lines'], saved?: string): string {
  const draft = { type, date: '2025-06-10', payment: 'credit', party, lines } as const;
  return saveInvoice(new Change(database), masters, draft, saved);
}

/**
 * Quantities are in whole units here, like those of the lines, and not in thousandths.
 */
const taken = (movement_id: string, quantity: number) => ({
  taken: [{ movement_id, quantity, reference: '', movement_date: '' }],
});

/**
 * The row must be stored before its goods are moved, as the journal reads it back by id. The
 * fallbacks for item and batch are for the type checker, which does not carry the guard above into
 * a function declaration.
 */
function receiveGoods(date: string, units: number): string {
  const change = new Change(database);
  const id = change.insert('inventory_movements', {
    entry: takeEntry(change),
    product: item?.id ?? '',
    stock_batch: batch?.id ?? '',
    movement_type: 'receipt',
    business_purpose: 'purchase',
    movement_date: date,
    quantity_change: units * 1000,
  });
  moveStock(change, { kind: 'inventory_movement', id });
  return id;
}

/** Date, kind, units and cost before and with tax of the moves that belong to a document. */
function moves(column: 'invoice' | 'source_id', id: string): string[] {
  // Thousandths and paise become units and rupees; n settles the order of moves on the same day.
  const rows = tuples(
    database,
    `SELECT date, kind, quantity / 1000.0, cost_exclusive / 100.0, cost_inclusive / 100.0 FROM stock_moves
       WHERE ${column} = ? ORDER BY date, n`,
    id,
  );
  // Nulls are left out, so a move of unknown cost ends after its units.
  return rows.map(row => row.filter(value => value !== null).join(' '));
}

// Four units at 100 cost 400, or 472 with 18% tax. Only the purchase shows a cost, and goods that
// leave are negative.
test.each<[BillType, string[]]>([
  ['SIN', ['2025-06-10 sales -4']],
  ['SR', ['2025-06-10 sales_returns 4']],
  ['PIN', ['2025-06-10 purchases 4 400 472']],
  ['PR', ['2025-06-10 purchase_returns -4']],
])('%s moves its goods', (type, expected) => {
  expect(moves('invoice', saveBill(type, [line(4)]))).toEqual(expected);
});

test('a charge moves nothing but belongs to the cost of the goods, to the last paisa', () => {
  const bill = saveBill('PIN', [line(1), line(1), line(1), { charge: masters.charges.freight, amount: 10 }]);
  // A freight of 10 over three equal lines is 3.33 each, and the last takes the odd paisa: the
  // three costs add up to exactly 310.00.
  expect(moves('invoice', bill)).toEqual([
    '2025-06-10 purchases 1 103.33 121.93',
    '2025-06-10 purchases 1 103.33 121.93',
    '2025-06-10 purchases 1 103.34 121.94',
  ]);
});

test('goods that came before their bill move once, on their own day, with their share of its cost', () => {
  const goods = receiveGoods('2025-06-01', 10);
  expect(moves('source_id', goods)).toEqual(['2025-06-01 purchases 10']);

  const bill = saveBill('PIN', [line(7, { rate: 99.99, ...taken(goods, 4) })]);
  // The line costs 7 × 99.99 = 699.93, split into 399.96 for the four units taken and 299.97 for
  // the other three.
  expect(moves('invoice', bill)).toEqual([
    '2025-06-01 purchases 4 399.96 471.95',
    '2025-06-10 purchases 3 299.97 353.96',
  ]);
  // The six units that no bill has taken stay on the entry's day without a cost.
  expect(moves('source_id', goods)).toEqual([
    '2025-06-01 purchases 4 399.96 471.95',
    '2025-06-01 purchases 6',
  ]);

  // Saved again without the taking, the bill no longer points to the entry. Only its former rows
  // in the journal still do, so they must be read before they are removed.
  saveBill('PIN', [line(7)], bill);
  expect(moves('source_id', goods)).toEqual(['2025-06-01 purchases 10']);
  saveBill('PIN', [line(7, taken(goods, 7))], bill);
  // With all seven units taken, the bill's own remainder is zero and leaves no row.
  expect(moves('invoice', bill)).toEqual(['2025-06-01 purchases 7 700 826']);
  deleteInvoice(new Change(database), bill);
  expect(moves('source_id', goods)).toEqual(['2025-06-01 purchases 10']);
});

test("last year's goods are in the opening stock and can only be billed", () => {
  const goods = receiveGoods('2025-03-30', 10);
  const bill = saveBill('PIN', [line(12, taken(goods, 10))]);
  // The entry is dated before the start of the sample's year, so even its billed part stays out of
  // the journal. The bill moves only the 2 of its 12 units that it did not take.
  expect(moves('source_id', goods)).toEqual([]);
  expect(moves('invoice', bill)).toEqual(['2025-06-10 purchases 2 200 236']);
});

test('goods without a batch lie in the one batch of their item that has no number', () => {
  const loose = { item, units: 1 };
  // Two bills are needed to show that the second finds the batch used by the first instead of
  // adding another.
  const [first, second] = [saveBill('PIN', [loose]), saveBill('PIN', [loose])];
  const batches = rows(
    database,
    `SELECT DISTINCT number, stock_batches.id FROM stock_moves JOIN stock_batches ON stock_batches.id = batch
       WHERE invoice IN (?, ?)`,
    first,
    second,
  );
  expect(batches).toEqual([expect.objectContaining({ number: '' })]);
});

test('damage is leakage on its day, and gone with its entry', () => {
  const change = new Change(database);
  const id = change.insert('stock_adjustments', {
    entry: takeEntry(change),
    product: item.id,
    stock_batch: batch.id,
    adjustment_date: '2025-07-01',
    quantity_change: -2500,
  });
  moveStock(change, { kind: 'adjustment', id });
  // -2500 thousandths are -2.5 units.
  expect(moves('source_id', id)).toEqual(['2025-07-01 leakage -2.5']);
  // The adjustment itself is still stored at this point; only its journal rows go.
  unmoveStock(change, { kind: 'adjustment', id });
  expect(moves('source_id', id)).toEqual([]);
});
