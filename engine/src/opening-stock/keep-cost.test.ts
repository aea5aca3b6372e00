/*
 * Tests when the cost of opening stock is fixed and when it still follows the prices. openedShop
 * gives a single known lot, and each test then changes purchase price, GST rate or opening price
 * in a set order and compares the worth without and with tax. The turning point is the stock
 * account: once it has an opening balance, later changes of purchase price or rate must leave the
 * cost alone.
 */
import { type BooksDatabase, run } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { itemsOf } from '../../testing/agreeing-books';
import { sampleShop } from '../../testing/sample-shop';
import { twoYears } from '../../testing/two-years';
import { stockWorth, valueStock } from '../figures/value-stock';
import { saveGstRate, savePrices } from '../sample/random-change';
import { saveInvoice } from '../sample/save-invoice';
import { settleStockBasis } from '../stock-basis';
import { Change } from '../writing/change';
import { readLots } from './read-lots';
import { replaceLots } from './save-lots';

/**
 * The worth of one item in rupees, on the first day of the year unless another is given.
 */
const worthOf = (
  database: BooksDatabase,
  id: string,
  taxMode: 'exclusive' | 'inclusive',
  day = '2025-04-01',
) => stockWorth(valueStock(database, day, taxMode).filter(({ item }) => item === id)) / 100;
const priceOf = (database: BooksDatabase, id: string) =>
  itemsOf(database).find(item => item.id === id)?.price;

/** 100 units of one item, which has a purchase price of 100 alone and 12 % GST. */
async function openedShop() {
  const { database, masters, books } = sampleShop();
  const [item] = masters.items;
  if (!item) throw new Error('The sample has no items.');
  settleStockBasis(database);
  // The sample's own opening stock goes, from the lots and from the moves, so that the 100 units
  // below are all there is.
  run(database, 'DELETE FROM inventory_opening_lots');
  run(database, "DELETE FROM stock_moves WHERE kind = 'opening'");
  const change = new Change(database);
  saveGstRate(change, item.listed.group, 12);
  savePrices(change, item.id, { price: 0, purchase_price: 100 });
  replaceLots(change, item.id, [{ stock_batch: '', batch: '', manufactured: '', expiry: '', quantity: 100 }]);
  // What the trading account says about opening stock that the account doesn't match; undefined
  // once they agree.
  const told = async () => {
    const { data } = await books.read(
      'financial-reports/trading-account?as_on_date=2025-06-30&tax_mode=exclusive',
    );
    return data.unbooked_opening_stock;
  };
  const { account_id, value: amount } = await told();
  return {
    ...{ database, masters, change, item, told },
    // Left to the test to call, because the cost behaves differently before and after the account
    // has a balance. The report speaks in rupees and the account is kept in paise.
    enterAccount: () => change.update('accounts_master', account_id, { opening_balance: amount * 100 }),
  };
}

test('what opening stock cost stays, whatever becomes of purchase price and GST rate', async () => {
  const { database, change, item, told, enterAccount } = await openedShop();
  enterAccount();
  const costs = () => [worthOf(database, item.id, 'exclusive'), worthOf(database, item.id, 'inclusive')];

  savePrices(change, item.id, { purchase_price: 120 });
  // The opening price was 0 and is now 100, the purchase price from before the change. 100 units
  // are worth 10,000, or 11,200 with 12 % GST.
  expect([priceOf(database, item.id), ...costs()]).toEqual([100, 10_000, 11_200]);
  saveGstRate(change, item.listed.group, 5);
  // Taking the price away doesn't unfix the cost: the price is 100 again, and the worth with tax
  // is still reckoned at 12 %, not at the new 5 %.
  savePrices(change, item.id, { price: 0 });
  expect([priceOf(database, item.id), ...costs()]).toEqual([100, 10_000, 11_200]);
  expect(await told()).toBeUndefined();

  savePrices(change, item.id, { price: 90 });
  // A price typed on purpose does count, and takes the rate of now: 100 × 90 = 9,000, and 9,450
  // with 5 %.
  expect(costs()).toEqual([9_000, 9_450]);
  // The account still has the 10,000 entered at the start, so the report tells of the difference.
  expect(await told()).toMatchObject({ booked: 10_000, value: 9_000, opening_balance: 9_000 });
});

test("what comes back from last year's customers costs what it did, whatever is typed later", async () => {
  const { database, masters, change, item, enterAccount } = await openedShop();
  enterAccount();
  // With no opening lots left, the 20 units returned below are the item's only stock from before.
  replaceLots(change, item.id, []);
  const [party] = masters.customers;
  if (!party) throw new Error('The sample has no customers.');
  const lines = [{ item, units: 20 }];
  saveInvoice(change, masters, { type: 'SR', date: '2025-04-20', party, payment: 'credit', lines });
  const costs = () =>
    (['exclusive', 'inclusive'] as const).map(mode => worthOf(database, item.id, mode, '2025-05-31'));
  // 20 units at the old price of 100, and 2,240 with 12 % GST.
  expect(costs()).toEqual([2_000, 2_240]);
  savePrices(change, item.id, { purchase_price: 130 });
  saveGstRate(change, item.listed.group, 5);
  savePrices(change, item.id, { purchase_price: 140 });
  expect(costs()).toEqual([2_000, 2_240]);
  savePrices(change, item.id, { price: 90 });
  // The typed price applies to returned goods as well: 20 × 90 = 1,800, and 1,890 with 5 %.
  expect(costs()).toEqual([1_800, 1_890]);
});

test('until its account has anything, opening stock follows the prices that are still being set up', async () => {
  const { database, change, item } = await openedShop();
  savePrices(change, item.id, { purchase_price: 120 });
  // enterAccount was not called, so no price is fixed and the stock is worth 100 × 120.
  expect([priceOf(database, item.id), worthOf(database, item.id, 'exclusive')]).toEqual([0, 12_000]);
});

test('an opening price that is typed in a later year counts for the stock that was added there alone', () => {
  const { database, masters } = twoYears();
  const change = new Change(database);
  const worth = (id: string) => worthOf(database, id, 'exclusive', '2026-03-31');
  const item = masters.items.find(({ id }) => worth(id) > 0);
  if (!item) throw new Error('The new year opened without stock.');
  const { id, listed } = item;
  const carried = worth(id);
  const found = { stock_batch: '', batch: 'FOUND', manufactured: '', expiry: '', quantity: 2 };
  // replaceLots puts the given lots in place of all the item has, so those carried over must be
  // passed along with the new one.
  replaceLots(change, id, [...readLots(database, id).lots, found]);
  savePrices(change, id, { price: 500 });
  // Only the 2 units found are priced at 500; what was carried over keeps its worth.
  expect(worth(id)).toBeCloseTo(carried + 1_000, 2);
  // Picks a rate that is sure to differ from the present one.
  saveGstRate(change, listed.group, listed.gst_rate === 5 ? 12 : 5);
  savePrices(change, id, { price: 700 });
  // The 2 units now count 700 each, and neither the new rate nor the new price has touched the
  // carried stock.
  expect(worth(id)).toBeCloseTo(carried + 1_400, 2);
});
