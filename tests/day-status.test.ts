/*
 * Compares the day's cash, bank, receivable and payable figures, and a stock alert, with the
 * reports of the same sample books. The figures come from the page's own functions, fed with what
 * a running engine answers; the totals they are held against are added up here from the report
 * rows. Balances are given a sign first, so that debit and credit can be summed and told apart.
 */
import { join } from 'node:path';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { expect, test } from 'vitest';
import { makeSampleBooks } from '../engine/src/sample/sample-books';
import { startEngine, temporaryFolder } from '../engine/testing/test-engine';
import { dayFigures } from '../pages/reports/day-status/day-figures';
import { stockAlerts } from '../pages/reports/day-status/stock-alerts';

/**
 * The last day of the year below, so closing balances and stock alerts speak of the same day.
 */
const DAY = '2026-03-31';
const YEAR = `start_date=2025-04-01&end_date=${DAY}`;

interface Closing {
  account_type: string;
  closing_balance: number;
  closing_balance_is_credit: boolean;
}

test('the day’s figures are those of the reports that they lead to', async () => {
  const folder = temporaryFolder();
  makeSampleBooks(join(folder, 'data.db'));
  const engine = await startEngine({ folder });
  const read = async (path: string) => (await engine.call('GET', `/api/${path}`)).body;
  const types = (await read('collections/account_types/records?perPage=500')).items;
  const figures = dayFigures(await read('zarvo/accounts'), types);

  // Reports give an amount and its side apart. A credit of 250 becomes -250 here.
  const balance = ({ closing_balance, closing_balance_is_credit }: Closing) =>
    closing_balance * (closing_balance_is_credit ? -1 : 1);
  const total = (rows: Closing[], isMeant: (row: Closing) => boolean) =>
    rows.filter(isMeant).reduce((sum, row) => sum + balance(row), 0);
  const { entries } = (await read(`zarvo/financial-reports/trial-balance?${YEAR}`)).data;
  const ofType = (type: string) => total(entries, ({ account_type }) => account_type === type);
  // The second argument is a number of decimals: the two may differ by less than half a paisa.
  expect([figures.cash, figures.bank]).toEqual([
    expect.closeTo(ofType('Cash'), 2),
    expect.closeTo(ofType('Bank'), 2),
  ]);

  const outstanding = async (party: string): Promise<Closing[]> =>
    (await read(`zarvo/special-reports/customer-outstanding-statement?${YEAR}&party=${party}`)).data;
  // A customer who has paid too much has a credit balance, and one of these must not lower what is
  // due. Suppliers with a debit balance are left out of `owed` in the same way.
  const due = total(await outstanding('customer'), row => balance(row) > 0);
  const owed = total(await outstanding('supplier'), row => balance(row) < 0);
  // The statement's amounts are a hundred times the figure's, so the figure is scaled up. With 0
  // decimals the two may differ by less than 0.5 of the smaller unit.
  expect(figures.receivable * 100).toBeCloseTo(due, 0);
  expect(figures.payable * 100).toBeCloseTo(-owed, 0);
  // The product is above zero only if neither count is zero, so the sums above can't agree merely
  // because both are empty.
  expect(figures.receivableCount * figures.payableCount).toBeGreaterThan(0);

  const items: StockItem[] = await read('zarvo/items');
  // Without a 'line' alert `expired` is undefined, the batches are empty and the next check fails,
  // so the test can't pass on books that have no such stock.
  const [expired] = stockAlerts(items, DAY).filter(row => row.kind === 'line');
  const { batches = [] } = items.find(({ id }) => id === expired?.itemId) ?? {};
  expect(batches).toContainEqual(expect.objectContaining({ closing_stock: expired?.qty }));
  const ledger = await read(`zarvo/stock-reports/ledger?${YEAR}&item=${expired?.itemId}`);
  // The ledger must close with the sum over the item's batches, to three decimals.
  expect(ledger.meta.closing_stock).toBeCloseTo(
    batches.reduce((sum, { closing_stock }) => sum + closing_stock, 0),
    3,
  );
});
