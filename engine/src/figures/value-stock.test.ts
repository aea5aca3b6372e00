/*
 * Checks stock valuation against a sample database, from saved bills and goods entries to the
 * layers that valueStock returns. The first test goes through the sample shop's page; most later
 * ones use shelf, which sets up one item and returns functions to bill goods, enter them and read
 * the result as text. The last table covers returns to the supplier. Each test opens its own
 * sample, and within a test the saved documents add up, so the order of the steps matters.
 */
import { setLineRate } from '@zarvo/bill-model/line-changes';
import { expect, test } from 'vitest';
import { billedLine } from '../../testing/billed-line';
import { sampleShop } from '../../testing/sample-shop';
import { moveStock } from '../journals/move-stock';
import { plainBatch } from '../journals/plain-batch';
import { layersText } from '../reports/stock/closing-stock-valuation';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import type { GoodsLine } from '../sample/typed-lines';
import { Change } from '../writing/change';
import type { TaxMode } from './line-cost';
import { takeEntry } from './take-number';
import { valueStock } from './value-stock';

test('stock is worth what its newest purchases cost, less what went back, and then its opening', async () => {
  const { database, masters, page } = sampleShop();
  const change = new Change(database);
  const [item] = masters.items;
  if (!item) throw new Error('The sample has no items.');
  const batch = plainBatch(change, item.id);
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  change.insert('inventory_opening_lots', { item: item.id, batch, quantity: 10_000 });
  // Both prices are set so that the expected 100 a unit shows the opening price winning over the
  // purchase price.
  change.update('stock', item.id, { price: 100, purchase_price: 115 });
  // Quantities are read from stock_moves but opening costs from inventory_opening_lots, so the
  // opening has to be posted again after its lots change.
  moveStock(change, { kind: 'opening_balance', id: item.id });

  const save = async (type: 'SIN' | 'PIN' | 'PR', date: string, units: number, rate?: number) => {
    const bill = await page.plainBill(type, date, units);
    const lines = rate ? bill.lines.map(line => setLineRate(line, rate, bill.tax)) : bill.lines;
    await page.save({ ...bill, lines });
  };
  // Gives pairs of units and rupees, from thousandths and paise. The default day lies after all
  // the bills below.
  const layers = (taxMode: TaxMode = 'exclusive', day = '2025-09-01') =>
    valueStock(database, day, taxMode)
      .find(value => value.item === item.id)
      ?.layers.map(({ quantity, value }) => [quantity / 1000, value / 100]);

  await save('PIN', '2025-05-01', 5, 120);
  await save('PIN', '2025-06-01', 4, 130);
  await save('PR', '2025-06-20', 2);
  await save('SIN', '2025-07-01', 9);
  // Stock is 10 + 5 + 4 - 2 - 9 = 8. The return leaves 2 of the June purchase at 130, May covers 5
  // at 120, and the opening the last one at 100.
  expect(layers()).toEqual([
    [2, 260],
    [5, 600],
    [1, 100],
  ]);
  // Multiplying rupees by 100 plus the rate gives paise, which are rounded before going back to
  // rupees: at 18%, 260 becomes 306.80.
  const withTax = (value: number) => Math.round(value * (100 + item.gst_rate)) / 100;
  expect(layers('inclusive')).toEqual([
    [2, withTax(260)],
    [5, withTax(600)],
    [1, withTax(100)],
  ]);
  // Documents after the chosen day don't count, though they are saved already: 15 units are there,
  // 5 from May and 10 from the opening.
  expect(layers('exclusive', '2025-05-31')).toEqual([
    [5, 600],
    [10, 1000],
  ]);

  // Selling 12 out of 8 leaves the stock at -4, which has no layers.
  await save('SIN', '2025-08-01', 12);
  expect(layers()).toEqual([]);
});

/** One item with so many units in its opening stock, and a supplier who bills them before GST at 18%. */
function shelf(opening: number, prices: { price?: number; purchase_price?: number } = {}) {
  const { database, masters } = openSample();
  const change = new Change(database);
  const [item] = masters.items;
  const [party] = masters.suppliers;
  const [batch] = item?.batches ?? [];
  if (!item || !party || !batch) throw new Error('The sample has no goods.');
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  // The lot names no cost, so its units are valued at the item's prices, unlike those of
  // openAtNoCost.
  if (opening)
    change.insert('inventory_opening_lots', { item: item.id, batch: batch.id, quantity: opening * 1000 });
  // Prices are cleared first, so that the sample's own can't stand in for one that a test leaves
  // out.
  change.update('stock', item.id, { price: 0, purchase_price: 0, ...prices });
  moveStock(change, { kind: 'opening_balance', id: item.id });
  // With the id of a goods entry, the line bills those goods; without one, it stands for itself.
  const save = (type: 'PIN' | 'SIN', date: string, units: number, rate: number, goods = '') => {
    const taken = goods ? [{ movement_id: goods, quantity: units, reference: '', movement_date: '' }] : [];
    const line = { item, batch, units, rate, gst_rate: 18, ...(goods && { taken }) };
    saveInvoice(change, masters, { type, date, party, payment: 'credit', lines: [line] });
  };
  const openAtNoCost = (units: number) => {
    const lot = { item: item.id, batch: batch.id, quantity: units * 1000 };
    // A cost of zero is not the same as a missing one: zero marks goods that were free or came
    // without their bill, and the item's prices don't apply to them.
    change.insert('inventory_opening_lots', { ...lot, cost_exclusive: 0, cost_inclusive: 0 });
    moveStock(change, { kind: 'opening_balance', id: item.id });
  };
  // Writes the entry without posting its move, which receive does itself. The sign of the units
  // decides between a receipt and a delivery.
  const enterGoods = (movement_date: string, units: number) =>
    change.insert('inventory_movements', {
      ...{ product: item.id, stock_batch: batch.id, entry: takeEntry(change) },
      ...(units > 0
        ? { movement_type: 'receipt', business_purpose: 'purchase' }
        : { movement_type: 'delivery', business_purpose: 'sale' }),
      ...{ movement_date, quantity_change: units * 1000 },
    });
  return {
    save,
    receive(date: string, units: number): string {
      const id = enterGoods(date, units);
      moveStock(change, { kind: 'inventory_movement', id });
      return id;
    },
    openAtNoCost,
    /** Last year's goods are in the opening stock already. */
    carry(units: number): string {
      // The units are counted through the opening lot, so the entry must stay unposted or they
      // would count twice. Its date lies before the year, and units below zero are goods that went
      // out.
      openAtNoCost(units);
      return enterGoods('2025-03-20', units);
    },
    // Tells the layers as text, the value in rupees and the units sold before their bill.
    told(day: string) {
      const found = valueStock(database, day, 'exclusive').find(value => value.item === item.id);
      return [layersText(found?.layers ?? []), (found?.value ?? 0) / 100, (found?.soldUnbilled ?? 0) / 1000];
    },
  };
}

test.each([
  [{}, '100 × 120.00', 12_000],
  [{ purchase_price: 90 }, '100 × 90.00', 9_000],
  [{ purchase_price: 90, price: 80 }, '100 × 80.00', 8_000],
])(
  'an opening with the prices %j costs the same before and after the first purchase',
  (prices, layer, value) => {
    // Without prices, the opening takes the rate of the first purchase, 120, and not of the later
    // one at 150. Otherwise its own price goes before the purchase price.
    const { save, told } = shelf(100, prices);
    save('PIN', '2025-06-01', 10, 120);
    save('PIN', '2025-07-01', 10, 150);
    expect(told('2025-04-01')).toEqual([layer, value, 0]);
    // The two purchases add 10 × 150 + 10 × 120 = 2,700.
    expect(told('2025-07-01')).toEqual([`10 × 150.00, 10 × 120.00, ${layer}`, value + 2_700, 0]);
  },
);

test('goods are worth nothing until their bill comes, and then what it says', () => {
  const { receive, save, told } = shelf(100, { price: 80 });
  const goods = receive('2025-05-01', 36);
  save('SIN', '2025-05-10', 50, 200);
  // Of 100 + 36 - 50 = 86 units, 36 wait for their bill and the other 50 are opening stock.
  expect(told('2025-05-31')).toEqual(['36 × 0.00, 50 × 80.00', 4_000, 0]);
  save('SIN', '2025-06-01', 60, 200);
  // Only 26 are left while 36 wait, so 10 of those were sold before their cost was known.
  expect(told('2025-06-01')).toEqual(['26 × 0.00', 0, 10]);
  save('PIN', '2025-06-10', 36, 100, goods);
  // The bill is saved by now, but the day before it must read as it did.
  expect(told('2025-06-09')).toEqual(['26 × 0.00', 0, 10]);
  expect(told('2025-06-10')).toEqual(['26 × 100.00', 2_600, 0]);
});

test('what is sold before its purchase is entered has no cost until then', () => {
  const { save, told } = shelf(0, { purchase_price: 100 });
  save('SIN', '2026-03-20', 6, 150);
  expect(told('2026-03-20')).toEqual(['', 0, 6]);
  save('PIN', '2026-03-18', 10, 100);
  // The purchase is entered after the sale but dated before it, so it covers the 6 sold units and
  // leaves 4.
  expect(told('2026-03-20')).toEqual(['4 × 100.00', 400, 0]);
});

test("last year's goods wait for their own bills, whichever way they went", () => {
  const { carry, save, told } = shelf(100, { price: 80 });
  const [came, went] = [carry(12), carry(-22)];
  // The journal holds 100 + 12 - 22 = 90, but neither entry is billed, so the accounts still value
  // 100.
  expect(told('2025-04-01')).toEqual(['100 × 80.00', 8_000, 0]);
  save('SIN', '2025-04-10', 22, 200, went);
  // The sales bill takes 22 off the valued 100, while the 12 that came still wait at no value.
  expect(told('2025-04-10')).toEqual(['12 × 0.00, 78 × 80.00', 6_240, 0]);
  save('PIN', '2025-04-20', 12, 90, came);
  // Now the 12 are worth 1,080 beside the 6,240 of the opening.
  expect(told('2025-04-20')).toEqual(['12 × 90.00, 78 × 80.00', 7_320, 0]);
});

test('what was free last year waits for no bill', () => {
  const { openAtNoCost, save, told } = shelf(0, { price: 80 });
  openAtNoCost(10);
  expect(told('2025-04-01')).toEqual(['10 × 0.00', 0, 0]);
  save('SIN', '2025-04-10', 10, 200);
  // No goods entry stands behind these units, so they are free. Were they waiting for a bill, the
  // sale would show 10 sold without one.
  expect(told('2025-04-10')).toEqual(['', 0, 0]);
});

test('what has no price at all is told as such', () => {
  expect(shelf(100).told('2025-06-01')).toEqual(['100 × 0.00', 0, 0]);
});

/** Goods as "batch units rate"; a return names its bill or tells its batch and rate alone. */
test.each([
  ['its own batch', 0, ['A 10 100, B 10 200'], 'A 5 100', 'B0', '10 × 200.00, 5 × 100.00'],
  ['what was paid, not what was free', 0, ['A 100 60, A 10 0'], 'A 20 60', 'B0', '10 × 0.00, 80 × 60.00'],
  ['the cost that it tells', 0, ['A 50 100', 'A 50 200'], 'A 50 100', '', '50 × 200.00'],
  ['the newest of what cost the same', 0, ['A 5 100', 'A 5 100'], 'A 3 100', '', '2 × 100.00, 5 × 100.00'],
  ['the opening stock where that cost so much', 20_000, ['A 5 100'], 'A 5 80', '', '5 × 100.00, 15 × 80.00'],
])('goods that go back to the supplier take off %s', (_, opened, bills, back, bill, layers) => {
  const { database, masters } = openSample();
  const change = new Change(database);
  const [item] = masters.items;
  const [party] = masters.suppliers;
  const [A, B] = item?.batches ?? [];
  if (!item || !party || !A || !B) throw new Error('The sample has no goods.');
  change.update('stock', item.id, { price: 80 });
  change.deleteWhere('inventory_opening_lots', { item: item.id });
  // The opening is given in thousandths here, while the texts of the bills count whole units.
  if (opened) change.insert('inventory_opening_lots', { item: item.id, batch: A.id, quantity: opened });
  moveStock(change, { kind: 'opening_balance', id: item.id });

  const save = (type: 'PIN' | 'PR', number: string, lines: GoodsLine[]) =>
    saveInvoice(change, masters, { type, number, date: '2025-05-01', party, payment: 'credit', lines });
  const goods = (text: string) => {
    const [batch, units, rate] = text.split(' ');
    return { item, batch: batch === 'A' ? A : B, units: Number(units), rate: Number(rate) };
  };
  // Bills are numbered B0, B1 and so on by position, which is how a row names the one its return
  // refers to. A comma within a text separates lines of the same bill.
  for (const [index, lines] of bills.entries()) save('PIN', `B${index}`, lines.split(', ').map(goods));
  const { batch, units, rate } = goods(back);
  const billed = { party, item: item.id, number: bill, batch: batch.number, rate };
  // With a bill named, the return points to the billed line; otherwise its batch and rate alone
  // must find what it takes off. So 5 at 80 come off the opening's 20, and the purchase at 100
  // stays whole.
  save('PR', '1', [bill ? { item, units, original: billedLine(database, billed) } : goods(back)]);
  const stock = valueStock(database, '2025-05-01', 'exclusive').find(value => value.item === item.id);
  expect(layersText(stock?.layers ?? [])).toBe(layers);
});
