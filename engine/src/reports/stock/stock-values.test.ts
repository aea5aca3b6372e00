/*
 * Checks that buying alone makes no profit. `hoard` fills a year with random prices, goods and
 * bills from a seed, and the test then asks the stock values, the company analysis and the closed
 * books for their results. The three must agree that nothing was earned, so a cost counted
 * differently in stock than in purchases shows up as a difference.
 */
import { run } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { expect, test } from 'vitest';
import type { TaxMode } from '../../figures/line-cost';
import { valueStock } from '../../figures/value-stock';
import { yearBounds } from '../../figures/year-bounds';
import { updatePlacedAccount } from '../../journals/place-account';
import { openSample } from '../../sample/open-sample';
import { changeBooks } from '../../sample/random-change';
import { pendingGoods, saveGoodsEntry } from '../../sample/save-goods';
import { saveInvoice } from '../../sample/save-invoice';
import { Change } from '../../writing/change';
import { companyAnalysis } from '../analytics/company-analysis';
import { manufacturers } from '../analytics/extra-options';
import { closeBooks } from '../financial/closed-books';
import { stockValues } from './stock-values';

const YEAR = { start: '2025-04-01', end: '2026-03-31' };
const MONTHS = Array.from({ length: 12 }, (_, month) => {
  // Months past December run on into the next year: a count of 9 gives month 12, which is January
  // 2026. UTC keeps the day from shifting when it is written as text.
  const first = (count: number) => new Date(Date.UTC(2025, 3 + count, 1)).toISOString().slice(0, 10);
  return { start: first(month), end: addDays(first(month + 1), -1) };
});

/**
 * A year of a shop that only buys: prices are half typed, and goods come long before their bills, or after them. Where
 * the charges on these bills stand in the statements is settled last.
 */
function hoard(seed: number) {
  const { database, masters, random } = openSample(undefined, seed);
  const change = new Change(database);
  // The offset of 364 days is 31 March 2026, the last day of the year.
  const anyDay = () => addDays(YEAR.start, random.between(0, 364));
  for (let time = 0; time < 40; time++) changeBooks(database, masters, random, 'changePrices');
  for (let time = 0; time < 60; time++) {
    const item = random.pick(masters.items);
    // The first pending goods to win a toss are taken, which leaves some goods unbilled. The
    // tosses happen in each round, even if another branch is chosen.
    const goods = pendingGoods(change).find(({ pending }) => pending > 0 && random.chance(0.5));
    if (random.chance(0.4)) saveGoodsEntry(change, random, masters, anyDay());
    else if (random.chance(0.5)) {
      const lines = [1, 2].map(() => ({
        item,
        units: random.between(1, 90),
        batch: random.pick(item.batches),
      }));
      const charges = Object.values(masters.charges).filter(() => random.chance(0.3));
      const party = random.pick(masters.suppliers);
      saveInvoice(change, masters, {
        type: 'PIN',
        date: anyDay(),
        party,
        payment: 'credit',
        lines: [...lines, ...charges.map(charge => ({ charge, amount: random.between(1, 900) }))],
      });
    } else if (goods) {
      const of = masters.items.find(({ id }) => id === goods.item);
      if (!of) continue;
      const units = random.between(1, goods.pending / 1000);
      const taken = [{ movement_id: goods.movement, quantity: units, reference: '', movement_date: '' }];
      // The bill may list up to 5 units more than were taken from the goods, so one line can mix
      // goods received earlier with new ones.
      const lines = [
        { item: of, units: units + random.between(0, 5), batch: random.pick(of.batches), taken },
      ];
      const party = random.pick(masters.suppliers);
      saveInvoice(change, masters, { type: 'PIN', date: anyDay(), party, payment: 'credit', lines });
    }
  }
  for (const { posting_account = '' } of Object.values(masters.charges)) {
    const financial_statement = random.pick(['balance_sheet', 'trading', 'profit_loss']);
    updatePlacedAccount(change, posting_account, { financial_statement });
  }
  return database;
}

test.each([1, 2, 3, 4])(
  'a shop that sells nothing has no profit in any month, however it buys (%i)',
  seed => {
    const database = hoard(seed);
    for (const period of [...MONTHS, YEAR]) {
      const rows = stockValues(database, period, { include_zero: true, group_by: 'product' });
      // Comparing the faulty rows with an empty list makes a failure print them.
      expect(rows.filter(row => row.gross_profit !== 0)).toEqual([]);
    }
    for (const manufacturer of manufacturers(database)) {
      for (const tax_basis of ['inclusive', 'exclusive'] as const) {
        const { rows } = companyAnalysis(database, YEAR, { manufacturer, tax_basis });
        const nets = rows.map(row => row.closing_stock - row.opening_stock - row.purchase_amount);
        // Closing less opening less purchases is what would be left as profit. It must vanish for
        // the manufacturer as a whole, not row by row.
        expect(nets.reduce((sum, net) => sum + net, 0)).toBeCloseTo(0, 4);
      }
    }

    const worthOn = (day: string, taxMode: TaxMode) =>
      valueStock(database, day, taxMode).reduce((sum, { value }) => sum + value, 0);
    // The stock on the eve of the year, without GST, becomes the balance of the opening stock
    // account. Otherwise the closed books would show its worth as profit.
    const opening = worthOn(addDays(yearBounds(database).start, -1), 'exclusive');
    run(
      database,
      "UPDATE accounts_master SET opening_balance = ? WHERE display_name = 'Opening Stock'",
      opening,
    );
    for (const { end } of MONTHS) {
      expect(closeBooks(database, { as_on_date: end, tax_mode: 'exclusive' }).netResult).toBe(0);
      const withTax = closeBooks(database, { as_on_date: end, tax_mode: 'inclusive' }).netResult;
      // Opening stock stays without GST in the accounts, so valuing the closing stock with GST
      // raises the result by exactly the tax in it.
      expect(withTax).toBe(worthOn(end, 'inclusive') - worthOn(end, 'exclusive'));
    }
  },
);
