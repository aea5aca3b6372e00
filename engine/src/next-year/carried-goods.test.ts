/*
 * Tests goods that came in March and are billed in April, when both years' books can still change.
 * `march` builds a shop with an old year, a new one and helpers that bill in April and count what
 * still waits. The tests then change or remove March's entry, follow the old year and look at the
 * notices and at the quantity left to bill. The order matters: goods must be billed in April
 * before their entry is lost, or there is no excess to report.
 */
import { followLastYear } from '@zarvo/native-contract/books/next-year/last-year';
import { run, value, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { followYear } from '../../testing/follow-year';
import { goodsReceipt } from '../../testing/goods-receipt';
import { nextBooks } from '../../testing/next-books';
import { createMovement, removeMovement, updateMovement } from '../goods-movements/save-movement';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';
import { followedYear } from './followed-year';

/** Ten units came in March, and a sale of 50 had more of another item than there was. */
function march() {
  const { database: old, masters } = openSample(SMALL_YEAR);
  const change = new Change(old);
  const [item, other] = masters.items;
  const [supplier] = masters.suppliers;
  const [customer] = masters.customers;
  const [batch] = other?.batches ?? [];
  if (!item || !other || !batch || !supplier || !customer) throw new Error('The sample has no goods.');
  const bill = { date: '2026-03-25', payment: 'credit' } as const;
  // Selling 9,999 units takes this item below zero, which is what the first test looks for among
  // the notices.
  const lines = [{ item: other, units: 9_999, batch }];
  saveInvoice(change, masters, { ...bill, type: 'SIN', party: customer, lines });
  const goods = goodsReceipt({ masters }, '2026-03-25');
  const id = createMovement(change, goods);
  // Made after the sale and the receipt, so that the new year opens with both.
  const next = nextBooks(old);
  return {
    ...{ old, next, change, id, goods },
    /** Ten units came, so many of them with the delivery note of March. */
    billInApril(quantity = 10, saved?: string) {
      // Links the bill to March's delivery. With a quantity of 0 the bill keeps its ten units but
      // takes none of them from the delivery.
      const taken = [{ movement_id: id, quantity, reference: '', movement_date: '2026-03-25' }];
      const lines = [{ item, units: 10, taken: quantity ? taken : [] }];
      const april = { ...bill, date: '2026-04-05', party: supplier };
      return saveInvoice(new Change(next), masters, { ...april, type: 'PIN', lines }, saved);
    },
    /** Units of March that wait here for a bill. */
    waiting: () =>
      value(
        next,
        `SELECT total(quantity_change) / 1000 - (SELECT total(quantity) / 1000 FROM invoice_goods_allocations)
         FROM inventory_movements WHERE document_reference = 'DC 7'`,
      ),
  };
}

test('a new year keeps what was told when it was made, without what its users see elsewhere', () => {
  const { next } = march();
  // Read without following again, so these are the notices stored when the year was made.
  const { notices } = followedYear(next);
  expect(notices).toContainEqual(expect.stringMatching(/opens below zero, with -\d+\.$/));
  expect(notices.filter(text => text.includes('series'))).toEqual([]);
});

test.each([
  ['gone', 0, "last year's entry of them is gone: enter 10 there again, or take as many off the bill."],
  ['smaller', 6, "last year's entry has 4 fewer now: enter 4 there again, or take as many off the bill."],
])('goods that are billed here alone say so once their entry is %s', (_, left, advice) => {
  // Ten units are billed in April. With 6 left in March's entry, 4 are missing; with the entry
  // gone, all 10 are.
  const { old, next, change, id, goods, billInApril } = march();
  billInApril();
  if (left) updateMovement(change, id, { ...goods, quantity_change: left });
  else removeMovement(change, id);
  expect(followYear(next, old)).toContain(`The goods of 25-03-2026 (DC 7) are billed here, but ${advice}`);
});

test('goods that wait for their bill open without a cost in their own batch', () => {
  const { database: old, masters } = openSample(SMALL_YEAR);
  const change = new Change(old);
  // Clears the sample's own stock, so that the lots listed at the end come only from the three
  // entries below.
  run(old, 'DELETE FROM inventory_opening_lots');
  run(old, 'DELETE FROM stock_moves');
  const goods = goodsReceipt({ masters }, '2026-03-25');
  const [item, party] = [masters.items[0], masters.suppliers[0]];
  if (!item || !party) throw new Error('The sample has no goods.');
  createMovement(change, { ...goods, quantity_change: 20 });
  // Ten units, as in the receipt, but without a batch: they must open apart from the 20 in NEW1.
  createMovement(change, { ...goods, batch_number: '', manufactured: '', expiry: '' });
  const { batch_number: number, manufactured, expiry } = goods;
  const batch = { id: '', number, manufactured, expiry };
  const bill = { type: 'PIN', date: '2026-03-20', payment: 'credit', party } as const;
  // This bill takes nothing from the receipts, so its 18 units are further stock of NEW1 that has
  // a cost, and the batch opens with two lots.
  saveInvoice(change, masters, { ...bill, lines: [{ item, units: 18, batch }] });
  const opened = `SELECT number || ' ' || (quantity / 1000) || iif(cost_exclusive, '', ' unbilled')
    FROM inventory_opening_lots lot JOIN stock_batches batch ON batch.id = lot.batch ORDER BY number, quantity`;
  expect(values(nextBooks(old), opened)).toEqual([' 10 unbilled', 'NEW1 18', 'NEW1 20 unbilled']);
});

type March = ReturnType<typeof march>;

// Each case names the remedy, then gives the step that loses the goods and the step that mends it,
// either in March's entry or on April's bill.
test.each<[string, (shop: March) => void, (shop: March, bill: string) => void]>([
  [
    'they are entered again there',
    ({ change, id }) => removeMovement(change, id),
    ({ change, goods }) => createMovement(change, goods),
  ],
  [
    'they are taken off the bill',
    ({ change, id }) => removeMovement(change, id),
    ({ billInApril }, bill) => billInApril(0, bill),
  ],
  [
    'those that were fewer are taken off the bill',
    ({ change, id, goods }) => updateMovement(change, id, { ...goods, quantity_change: 6 }),
    ({ billInApril }, bill) => billInApril(6, bill),
  ],
])('goods whose entry is lost wait for no other bill once %s', (_, lose, mend) => {
  const shop = march();
  const { old, next, billInApril, waiting } = shop;
  // Ten came and no bill has taken any yet.
  expect(waiting()).toBe(10);
  const bill = billInApril();
  lose(shop);
  followYear(next, old);
  mend(shop, bill);
  // Whatever the remedy, received and billed agree again: 10 and 10, none and none, or 6 and 6.
  // Hence no notice, and nothing is offered to another bill.
  expect(followYear(next, old)).toEqual([]);
  expect(waiting()).toBe(0);
});

test('goods whose entry was lost wait for their bill again once a restore there brings it back', () => {
  const { old, next, change, id, billInApril, waiting } = march();
  // Copied while the entry still exists; it later stands for the old year after a restore.
  const backup = new Database(old.serialize());
  const bill = billInApril();
  removeMovement(change, id);
  followYear(next, old);
  // Releases the goods, so that the next following can drop them from the new year.
  billInApril(0, bill);
  followYear(next, old);
  expect(waiting()).toBe(0);
  // Logs the deletion under the path of following the last year. The goods still return below, so
  // a deletion logged this way must not count as one that the new year's user made.
  run(
    next,
    "INSERT INTO request_log (received, path, changes, outcome) VALUES ('', ?, ?, 'done')",
    followLastYear.path,
    JSON.stringify([{ op: 'deleted', table: 'inventory_movements', ids: [id] }]),
  );
  followYear(next, backup);
  expect(waiting()).toBe(10);
});
