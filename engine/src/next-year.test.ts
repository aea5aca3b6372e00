import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BooksDatabase, run, value, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { expectBooksToAgree } from '../testing/agreeing-books';
import { Change } from './change';
import { accountSums } from './figures/account-sums';
import { godownBalances } from './figures/godown-balances';
import { poolPeriod } from './figures/pool-period';
import { type TaxMode, valueStock } from './figures/value-stock';
import { yearBounds } from './figures/year-bounds';
import { makeNextYear } from './next-year';
import { CARRIED_TABLES, YEARS_OWN_TABLES } from './next-year/carry-records';
import { withNextYear } from './next-year/rename-series';
import { closeBooks } from './reports/financial/closed-books';
import { pendingDeliveryNotes } from './reports/goods/pending-delivery-notes';
import { draftInvoice } from './sample/draft-invoice';
import { openSample } from './sample/open-sample';
import { changeBooks, DEED_NAMES } from './sample/random-change';
import { SMALL_YEAR } from './sample/sample-books';
import { pendingGoods } from './sample/save-goods';
import { saveInvoice } from './sample/save-invoice';
import { saveAllocation } from './stock-pools/allocations';
import { saveGodown } from './stock-pools/godowns';

const OLD = { start: '2025-04-01', end: '2026-03-31' };

/** A year's books, and the ones after it. */
function twoYears(closingStock: TaxMode | number = 'inclusive') {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-next-year-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { database: old, masters, random } = openSample(SMALL_YEAR);
  for (const deed of [...DEED_NAMES, ...DEED_NAMES, ...DEED_NAMES]) changeBooks(old, masters, random, deed);
  const make = (name: string, renew?: BooksDatabase) => {
    writeFileSync(join(folder, 'old.db'), old.serialize());
    if (renew) writeFileSync(join(folder, 'in-use.db'), renew.serialize());
    const result = makeNextYear(join(folder, 'old.db'), join(folder, name), {
      closingStock,
      ...(renew && { renew: join(folder, 'in-use.db') }),
    });
    return { result, books: new Database(join(folder, name)) };
  };
  return { old, masters, random, make, ...make('next.db') };
}

const openings = (books: BooksDatabase) => {
  const sums = accountSums(books, yearBounds(books));
  return new Map([...sums].flatMap(([id, { opening }]) => (opening ? [[id, opening] as const] : [])));
};

const total = (amounts: Iterable<number>) => [...amounts].reduce((sum, amount) => sum + amount, 0);

const stockOf = (books: BooksDatabase) => {
  const sums = 'SELECT item || batch || total(quantity) FROM stock_moves GROUP BY item, batch';
  return values(books, `${sums} HAVING sum(quantity) <> 0 ORDER BY item, batch`);
};

test.each(['inclusive', 'exclusive'] as const)('the new year opens as the old one closed, stock %s', mode => {
  const { old, books, result } = twoYears(mode);
  const closed = closeBooks(old, { as_on_date: OLD.end, tax_mode: mode });
  const opened = openings(books);
  const named = (name: string) =>
    value<string>(books, 'SELECT id FROM accounts_master WHERE display_name = ?', name) ?? '';
  expect(opened.get(named('Opening Stock'))).toBe(closed.closingStock);
  expect(opened.get(named('Profit & Loss A/c'))).toBe(-closed.netResult);
  const carried = new Map(closed.accounts.balance_sheet.map(({ id, balance }) => [id, balance]));
  for (const name of ['Opening Stock', 'Profit & Loss A/c']) opened.delete(named(name));
  expect(opened).toEqual(carried);
  expect(total(openings(books).values())).toBe(total(openings(old).values()));

  expect(stockOf(books)).toEqual(stockOf(old));
  for (const taxMode of ['inclusive', 'exclusive'] as const) {
    const worth = (database: BooksDatabase, day: string) =>
      valueStock(database, day, taxMode).flatMap(({ item, quantity, value }) =>
        quantity ? [{ item, quantity, value }] : [],
      );
    expect(worth(books, '2026-04-01')).toEqual(worth(old, OLD.end));
  }
  expect(result).toMatchObject({
    year: { start: '2026-04-01', end: '2027-03-31' },
    closingStock: closed.closingStock / 100,
    netResult: closed.netResult / 100,
  });
  expect(values(books, 'PRAGMA foreign_key_check')).toEqual([]);
  expectBooksToAgree(books, '2026-09-30');
});

test('goods stay in their godowns and pools', () => {
  const { old, make } = twoYears();
  const change = new Change(old);
  const [shop, store] = ['Shop', 'Store'].map(name => saveGodown(change, { name, code: '' }).id);
  const stocked = `SELECT item FROM stock_moves GROUP BY item HAVING sum(quantity) > 9000
    AND sum(quantity) FILTER (WHERE kind = 'opening') > 9000`;
  for (const source_id of values<string>(old, stocked)) {
    for (const [location = '', trade_channel, quantity] of [
      [shop, 'wholesale', 2],
      [store, '', 3],
      ['', 'retail', 4],
    ] as const) {
      saveAllocation(change, {
        source_type: 'opening_balance',
        source_id,
        location,
        trade_channel,
        quantity,
      });
    }
  }
  const { books } = make('placed.db');
  const items = values<string>(old, 'SELECT id FROM stock');
  const places = (database: BooksDatabase) => [
    ...godownBalances(database).map(({ item, location, quantity }) => ({ item, place: location, quantity })),
    ...poolPeriod(database, yearBounds(database), items).map(({ item, pool, closing }) => ({
      item,
      place: pool,
      quantity: closing,
    })),
  ];
  // More than there is, or less than nothing, can't be placed.
  const odd = new Set(places(old).flatMap(({ item, quantity }) => (quantity < 0 ? [item] : [])));
  const placed = (database: BooksDatabase) =>
    places(database)
      .filter(({ item, place, quantity }) => place && quantity && !odd.has(item))
      .map(({ item, place, quantity }) => `${item} ${place} ${quantity}`)
      .sort();
  expect(placed(old).length).toBeGreaterThan(3);
  expect(placed(books)).toEqual(placed(old));
});

test('late entries of March reach the new year, whose own entries stay', () => {
  const { old, books, masters, random, make } = twoYears();
  const april = saveInvoice(new Change(books), masters, {
    ...draftInvoice(books, random, masters, 'SIN', '2026-04-03'),
  });
  // The same new customer in both years, and one of March alone.
  const type = value<string>(old, "SELECT id FROM account_types WHERE name = 'Customer'") ?? '';
  const add = (database: BooksDatabase, display_name: string) =>
    new Change(database).insert('accounts_master', { display_name, account_type: type });
  const [twice, late, own] = [add(old, 'Ravi'), add(old, 'Mina'), add(books, 'RAVI')];
  for (const [account, amount] of [
    [twice, 25_000],
    [late, 40_000],
  ] as const) {
    run(old, 'UPDATE accounts_master SET opening_balance = ? WHERE id = ?', amount, account);
  }
  saveInvoice(new Change(old), masters, draftInvoice(old, random, masters, 'PIN', '2026-03-30'));
  saveInvoice(new Change(old), masters, draftInvoice(old, random, masters, 'SIN', '2026-03-31'));

  const renewed = make('renewed.db', books);
  const fresh = make('fresh.db');
  const opened = openings(renewed.books);
  expect(opened.get(own)).toBe(25_000);
  expect(opened.get(late)).toBe(40_000);
  const apart = (database: BooksDatabase) =>
    [...openings(database)]
      .map(([id, opening]) => [
        value<string>(database, 'SELECT display_name FROM accounts_master WHERE id = ?', id)?.toUpperCase(),
        opening,
      ])
      .sort();
  expect(apart(renewed.books)).toEqual(apart(fresh.books));
  const lots =
    'SELECT item, quantity, cost_inclusive FROM inventory_opening_lots ORDER BY item, quantity, cost_inclusive';
  expect(values(renewed.books, `SELECT json_array(item, quantity, cost_inclusive) FROM (${lots})`)).toEqual(
    values(fresh.books, `SELECT json_array(item, quantity, cost_inclusive) FROM (${lots})`),
  );
  expect(values(renewed.books, 'SELECT id FROM invoice_master')).toEqual([april]);
  expect(renewed.result.notices).toEqual(
    expect.arrayContaining([expect.stringContaining('Ravi was entered in both')]),
  );
  expectBooksToAgree(renewed.books, '2026-04-02');
});

test('goods that wait for their bill can be billed in the new year, and move no stock again', () => {
  const { old, books, masters, result } = twoYears();
  const goods = pendingGoods(new Change(books));
  expect(goods).toEqual(pendingGoods(new Change(old)));
  expect(result.openGoods).toBe(goods.length);
  const listed = (database: BooksDatabase) =>
    pendingDeliveryNotes(database, yearBounds(database), 'purchase');
  expect(listed(books)).toEqual(listed(old));
  const before = stockOf(books);
  const received = goods.find(({ pending }) => pending > 0);
  const item = masters.items.find(({ id }) => id === received?.item);
  const [batch] = item?.batches ?? [];
  const [party] = masters.suppliers;
  if (!received || !item || !batch || !party) throw new Error('The sample has no goods to bill.');
  const units = received.pending / 1000;
  const taken = [{ movement_id: received.movement, quantity: units, reference: '', movement_date: '' }];
  saveInvoice(new Change(books), masters, {
    type: 'PIN',
    date: '2026-04-05',
    party,
    payment: 'credit',
    lines: [{ item, units, batch, taken }],
  });
  expect(stockOf(books)).toEqual(before);
});

test.each([
  ['SV/26-27/', 'SV/27-28/'],
  ['2026-27-A', '2027-28-A'],
  ['S2627-', 'S2728-'],
  ['2026-2027/', '2027-2028/'],
  ['12627-', '12627-'],
  ['SV/25-26/', 'SV/25-26/'],
  ['P-', 'P-'],
])('a series that names its year names the next one: %s', (series, renamed) => {
  const [old, next] = [2026, 2027].map(year => ({ start: `${year}-04-01`, end: `${year + 1}-03-31` }));
  expect(old && next && withNextYear(series, old, next)).toBe(renamed);
});

test('it is settled of every table whether the next year gets it', () => {
  const { database } = openSample();
  const tables = values(database, "SELECT name FROM sqlite_master WHERE type = 'table'");
  expect([...CARRIED_TABLES, ...YEARS_OWN_TABLES].sort()).toEqual(tables.sort());
});
