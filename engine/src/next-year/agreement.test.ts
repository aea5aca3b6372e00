/*
 * Lets random deeds change in-memory books of up to three successive years and compares what the
 * later books open with to what the earlier ones close with. A seed drives each run: a fresh copy
 * of sample books lives through changes, nextYears makes the following year through temporary
 * files, and later changes to the old year reach the new one through followYear. Comparisons come
 * after that call, since a changed old year is ahead of its successor until then. One test instead
 * takes an idle shop through three years and expects no profit after each step.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BooksDatabase, row, rows, tuples, values } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { expect, onTestFinished, test } from 'vitest';
import { expectBooksToAgree } from '../../testing/agreeing-books';
import {
  closedAccounts,
  followYear,
  forgetCarried,
  forgetPlaces,
  OF_NEW_YEAR,
  openedAccounts,
  UNMERGED,
} from '../../testing/follow-year';
import { IdleShop, openIdleShop } from '../../testing/idle-shop';
import { correctBatch } from '../documents/correct-batch';
import { readBatch } from '../documents/item-batch';
import { godownBalances } from '../figures/godown-balances';
import { poolPeriod } from '../figures/pool-period';
import { stockPeriod } from '../figures/stock-period';
import { stockWorth, valueStock } from '../figures/value-stock';
import { yearBounds } from '../figures/year-bounds';
import { cancelCheque, issueCheque } from '../issued-cheques/change-cheque';
import { issuedCheques } from '../issued-cheques/list-cheques';
import { makeNextYear } from '../next-year';
import { closeBooks } from '../reports/financial/closed-books';
import { billAgeing } from '../reports/outstanding/bill-ageing';
import { lastPurchaseRates } from '../reports/stock/last-purchase-rates';
import type { Masters } from '../sample/masters';
import { openSample } from '../sample/open-sample';
import { Random } from '../sample/random';
import { changeBooks, DEED_NAMES } from '../sample/random-change';
import { SMALL_YEAR } from '../sample/sample-books';
import { pendingGoods } from '../sample/save-goods';
import { stockBasis } from '../stock-basis';
import { Change } from '../writing/change';
import { countedStock, keepCountedStock } from './counted-part';

/** How long the test tries random books; more seconds find rarer faults. */
const SECONDS = Number(process.env.PROPERTY_SECONDS ?? 4);

const base = openSample({ ...SMALL_YEAR, accounts: 24, items: 12, batches: 24, bills: 20, vouchers: 10 });
/**
 * Each run opens its own database from these bytes, so what one run changes can't reach the next.
 */
const file = base.database.serialize();
/**
 * Spread after SMALL_YEAR, these zeros replace its counts, which leaves a sample with masters and
 * stock but none of these entries.
 */
const NOTHING = { bills: 0, vouchers: 0, goodsEntries: 0, adjustments: 0 };

/** Stock by batch, and where it lies and belongs, at one end of the year. */
function goods(books: BooksDatabase, side: 'opening' | 'closing') {
  const year = yearBounds(books);
  const items = values<string>(books, 'SELECT id FROM stock');
  // The opening side counts only what moved before the first day of the year; the closing side
  // sets no limit of dates.
  const lying = godownBalances(books, side === 'opening' ? { before: year.start } : {});
  // A godown that was entered in both years is one there, under the new year's id.
  const godowns = new Map(tuples<[id: string, name: string]>(books, 'SELECT id, name FROM godowns'));
  return {
    batches: stockPeriod(books, year, 'batch').map(({ item, part, [side]: quantity }) => {
      // Batches are compared by number and expiry date, so the two books may know the same batch
      // by different ids.
      const batch = row(books, 'SELECT number, expiry_date FROM stock_batches WHERE id = ?', part);
      return { item, place: JSON.stringify(batch), quantity };
    }),
    places: [
      ...lying.map(({ item, location, quantity }) => ({
        item,
        place: godowns.get(location) ?? '',
        quantity,
      })),
      ...poolPeriod(books, year, items).map(({ item, pool, [side]: quantity }) => ({
        item,
        place: pool,
        quantity,
      })),
    ],
  };
}

/**
 * Rows with nothing in them are dropped, so a batch that is missing on one side equals one that
 * stands at zero on the other. Rows of the same item and place aren't added up: 3 and 2 on one
 * side don't match a single 5 on the other.
 */
const told = (list: readonly { item: string; place: string; quantity: number }[]) =>
  list
    .filter(({ quantity }) => quantity !== 0)
    .map(({ item, place, quantity }) => `${item} ${place} ${quantity}`)
    .sort();

/** What the stock is worth, by item and tax. Items without any price last year are left out: they may have got one. */
function worthOn(books: BooksDatabase, day: string, unpriced: ReadonlySet<string>): string[] {
  // Both tax modes are compared, because the books can be valued on either. A value of zero leaves
  // no line, as an item without stock may be absent from one of the books.
  return (['exclusive', 'inclusive'] as const).flatMap(taxMode =>
    valueStock(books, day, taxMode).flatMap(({ item, value }) =>
      value && !unpriced.has(item) ? `${item} ${taxMode} ${value}` : [],
    ),
  );
}

/** What each party owes, and is owed, by the ages that its unpaid bills have on the old year's last day. */
function debts(books: BooksDatabase, as_on_date: string) {
  const ranges = { b1: 30, b2: 60, b3: 90, b4: 180, group_by: 'area', groups: [] } as const;
  return (['customer', 'supplier', 'farmer'] as const).map(party_type =>
    billAgeing(books, { as_on_date, party_type, ...ranges, include_unassigned: true }),
  );
}

/** What each item cost when it was last bought, as both years have to tell it. */
function lastRates(books: BooksDatabase, day: string, items: ReadonlySet<string>): string[] {
  // Items that the new books don't know are left out, as the caller passes the ids of the new
  // year's stock for both sides.
  const rates = [...lastPurchaseRates(books, day)].filter(([item]) => items.has(item));
  return rates.map(([item, rate]) => `${item} ${rate.date} ${rate.exclusive} ${rate.inclusive}`).sort();
}

/**
 * Compares balances, debts, purchase rates, worth, batches and places, in that order, and without
 * any tolerance. The new books come first; swapping the two would ask the wrong year for its
 * closing.
 */
function expectToOpenAsClosed(next: BooksDatabase, old: BooksDatabase): void {
  const held = (balances: Map<string, number>) => [...balances].filter(([, balance]) => balance).sort();
  expect(held(openedAccounts(next))).toEqual(held(closedAccounts(old)));

  // The new books are asked about a day before their own year begins, so what they answer has to
  // rest on what came over.
  expect(debts(next, yearBounds(old).end)).toEqual(debts(old, yearBounds(old).end));

  const known = new Set(values<string>(next, 'SELECT id FROM stock'));
  expect(lastRates(next, yearBounds(old).end, known)).toEqual(lastRates(old, yearBounds(old).end, known));

  // One layer without a price is enough to leave out the whole item, even if its other layers have
  // one.
  const unpriced = new Set(
    valueStock(old, yearBounds(old).end, 'exclusive').flatMap(({ item, layers }) =>
      layers.some(({ kind }) => kind === 'unpriced') ? item : [],
    ),
  );
  // The new year starts on the day after the old one ends, so this is the old year's last day: a
  // start on 1 April gives 31 March.
  const dayBefore = addDays(yearBounds(next).start, -1);
  // A counted stock replaces the worth that the layers add up to, so the values by item are
  // compared only where none is kept. The balances of the accounts are compared either way.
  if (!countedStock(old)) {
    expect(worthOn(next, dayBefore, unpriced)).toEqual(worthOn(old, yearBounds(old).end, unpriced));
  }
  if (!unpriced.size) {
    // Before its first day the new year has only its openings, so the stock it opens with has to
    // cancel out against its own value. An unpriced item might be worth something else by now,
    // which is why this waits for a stock with prices throughout.
    const morning = closeBooks(next, { as_on_date: dayBefore, tax_mode: stockBasis(next) });
    expect(morning).toMatchObject({ grossResult: 0, netResult: 0 });
  }

  const [closed, opened] = [goods(old, 'closing'), goods(next, 'opening')];
  expect(told(opened.batches)).toEqual(told(closed.batches));
  // Items with more placed than there is, or with less than nothing somewhere, can't open in the same places.
  const odd = new Set(closed.places.flatMap(({ item, quantity }) => (quantity < 0 ? item : [])));
  // An item with 12 in one godown and -2 in another is left out of both lists here, but its 10
  // units are still compared by batch above. Rows without the name of a place are left out too.
  const placed = ({ places }: typeof closed) =>
    told(places.filter(({ item, place }) => place && !odd.has(item)));
  expect(placed(opened)).toEqual(placed(closed));
}

/** Expects the same goods from before the year to wait for their bills in both books. */
function expectSameToWait(next: BooksDatabase, old: BooksDatabase): void {
  const { start } = yearBounds(next);
  // Goods that the new year received itself are taken out by the date of their movement. What
  // remains is compared as a set, because the order in which goods wait doesn't matter.
  const own = new Set(values(next, 'SELECT id FROM inventory_movements WHERE movement_date >= ?', start));
  const waiting = pendingGoods(new Change(next)).filter(({ movement }) => !own.has(movement));
  expect(new Set(waiting)).toEqual(new Set(pendingGoods(new Change(old))));
}

/** Some cheques, of which the bank has yet to pay all but the last. */
function issueCheques(books: BooksDatabase, { bank, suppliers }: Masters, random: Random): void {
  const { end } = yearBounds(books);
  const change = new Change(books);
  const payee_account = random.pick(suppliers).account;
  for (const cheque_number of ['1', '2', '3']) {
    const cheque = { bank_account: bank, payee_account, cheque_number, amount: random.between(1, 9_000) };
    issueCheque(change, { ...cheque, issued_date: end, cheque_date: end, narration: '' });
  }
  // With the third cheque cancelled and two still pending, the new books have something to carry
  // over and something to leave behind.
  const last = issuedCheques(books, {}).find(cheque => cheque.cheque_number === '3');
  if (last) cancelCheque(change, last.id, end);
}

/** Has an account stand in another statement from now on, by its type or by its own field. Parties and cash stay. */
function moveAccount(books: BooksDatabase, random: Random): void {
  // The same list limits which accounts may move and which types they may get, so no account
  // becomes a party, cash or a bank on the way.
  const types = `SELECT id FROM account_types WHERE name NOT IN ('Opening Stock', 'Cash', 'Bank')
    AND name NOT IN (SELECT value FROM json_each('${JSON.stringify(PARTY_TYPES)}'))`;
  const accounts = `SELECT id FROM accounts_master WHERE account_type IN (${types})
    AND display_name NOT IN ('Opening Stock', 'Profit & Loss A/c')`;
  // An empty statement leaves the choice to the account's type. It stands twice among the five, so
  // that moves by type alone come up more often.
  new Change(books).update('accounts_master', random.pick(values<string>(books, accounts)), {
    account_type: random.pick(values<string>(books, types)),
    financial_statement: random.pick(['', '', 'trading', 'profit_loss', 'balance_sheet']),
  });
}

/** What an accountant does with a year that is over. */
function audit(books: BooksDatabase, random: Random): void {
  const change = new Change(books);
  for (let time = 0; time < 5; time++) moveAccount(books, random);
  // Either no item has a batch corrected or each item with a numbered batch has one.
  for (const item of random.pick([[], values<string>(books, 'SELECT id FROM stock')])) {
    const batches = values<string>(
      books,
      "SELECT id FROM stock_batches WHERE item = ? AND number <> ''",
      item,
    );
    if (!batches.length) continue;
    const batch = random.pick(batches);
    const number = `A${random.between(1, 3)}`;
    // Only three numbers are made up, and the other choice copies a batch of the same item, so a
    // correction often gives two batches the same details. It may also pick the batch itself and
    // change nothing.
    const right = random.chance(0.5)
      ? { number, manufactured: '', expiry: '' }
      : readBatch(books, random.pick(batches));
    correctBatch(change, batch, item, right);
  }
  if (random.chance(0.5)) {
    const end = yearBounds(books).end;
    const [exclusive, inclusive] = (['exclusive', 'inclusive'] as const).map(mode =>
      stockWorth(valueStock(books, end, mode)),
    );
    // This leaves the whole function, so a step added below it would be skipped for a stock
    // without a positive worth.
    if (!exclusive || !inclusive || exclusive < 0) return;
    // The counted amount is a part of the worth without tax: 80000 and a fraction of 0.25 give
    // 20000.
    const amount = random.chance(0.2) ? null : Math.round(exclusive * random.fraction());
    keepCountedStock(change, { amount, exclusive, inclusive });
  }
}

/** Makes the books of the year after others, in memory, too. */
function nextYears() {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-years-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Both paths serve all calls within a test, one after the other.
  const [from, to] = [join(folder, 'from.db'), join(folder, 'to.db')];
  return (old: BooksDatabase) => {
    writeFileSync(from, old.serialize());
    makeNextYear(from, to);
    const made = new Database(to);
    const books = new Database(made.serialize());
    made.close();
    // The copy in memory no longer needs the file. If it stayed, the next call would open these
    // books instead of starting with an empty file.
    rmSync(to);
    return books;
  };
}

test('a shop that sells nothing has no profit on any day of three years, whatever prices and taxes do', {
  timeout: (SECONDS + 60) * 1000,
}, () => {
  const makeNext = nextYears();
  const idle = openSample({ ...SMALL_YEAR, ...NOTHING, accounts: 24, items: 6, batches: 12 });
  const shelves = idle.database.serialize();
  // The seed is the only generated value, so a failing run can be repeated from it alone. The
  // number of runs is out of reach on purpose: the time limit ends the test.
  fc.assert(
    fc.property(fc.nat(), seed => {
      const random = new Random(seed);
      const first = openIdleShop(new Database(shelves), idle.masters, random);
      for (let time = 0; time < 30; time++) {
        if (random.chance(0.2)) first.correctOpening();
        else first.live();
        first.expectNoProfit();
      }
      // Items are merged in a copy, so the shop that goes on into the second year still has them
      // apart.
      const merged = new IdleShop(new Database(first.books.serialize()), idle.masters, random);
      merged.mergeItems();
      merged.expectNoProfit();
      let shop = first;
      for (const _year of ['second', 'third']) {
        shop = new IdleShop(makeNext(shop.books), idle.masters, random, shop);
        for (let time = 0; time < 20; time++) {
          shop.live();
          shop.expectNoProfit();
        }
      }
    }),
    { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
  );
});

/**
 * A name that stands twice in the list is picked twice as often, which callers use to favour a
 * deed.
 */
function live(books: BooksDatabase, random: Random, names: typeof DEED_NAMES, times: number): void {
  for (let time = 0; time < times; time++) changeBooks(books, base.masters, random, random.pick(names));
}

test('every year opens as the one before it closed, whatever both have seen', {
  timeout: (SECONDS + 60) * 1000,
}, () => {
  const makeNext = nextYears();
  fc.assert(
    fc.property(fc.nat(), seed => {
      const random = new Random(seed);
      const first = new Database(file);
      live(first, random, DEED_NAMES, 60);
      issueCheques(first, base.masters, random);

      const second = makeNext(first);
      expectToOpenAsClosed(second, first);
      expectSameToWait(second, first);
      expect(issuedCheques(second, {})).toEqual(issuedCheques(first, { status: 'pending' }));

      // Taken before the carried records may be forgotten and before the new year lives on, so the
      // restored books below start with all their records.
      const backup = second.serialize();
      // Of a hundred runs, about 30 forget all that was carried, 21 forget only the places, and 49
      // keep everything.
      const isKept = random.chance(0.7);
      if (!isKept) forgetCarried(second);
      else if (random.chance(0.3)) forgetPlaces(second);
      live(second, random, OF_NEW_YEAR, 30);
      const third = makeNext(second);
      live(third, random, OF_NEW_YEAR, 10);
      if (isKept) moveAccount(second, random);
      // The old year changes after two later years were made from it, so the second has to catch
      // up, and then the third from the second.
      audit(first, random);
      followYear(second, first);
      live(first, random, isKept ? DEED_NAMES : UNMERGED, 15);
      // The second call has to build on what the first one left, with the new year's own changes
      // in between.
      followYear(second, first);
      expectToOpenAsClosed(second, first);
      expectSameToWait(second, first);
      expectBooksToAgree(second, yearBounds(second).start);
      // Books that are restored get in one step what came over in many.
      const restored = new Database(backup);
      followYear(restored, first);
      expectToOpenAsClosed(restored, first);

      if (random.chance(0.5)) moveAccount(third, random);
      audit(second, random);
      followYear(third, second);
      expectToOpenAsClosed(third, second);
      // Books made afresh from the audited second year must open just like the third, which only
      // followed it.
      expectToOpenAsClosed(makeNext(second), second);
    }),
    {
      numRuns: Number.MAX_SAFE_INTEGER,
      interruptAfterTimeLimit: SECONDS * 1000,
      // A batch that had opened with nothing got stock only after it was corrected; both years entered the same godowns.
      examples: [[2032989493], [1714908763]],
    },
  );
});

test('what came last year and is billed in the new one stays as much, whatever last year still changes', {
  timeout: (SECONDS + 60) * 1000,
}, () => {
  const makeNext = nextYears();
  // LIKE without a wildcard matches the one kind, while '%' takes in all of them. So the new
  // year's openings are held against the sum of all moves of the old year, item by item.
  const units = (books: BooksDatabase, kind: string) =>
    rows(
      books,
      `SELECT item, sum(quantity) AS quantity FROM stock_moves WHERE kind LIKE ?
       GROUP BY item HAVING sum(quantity) <> 0 ORDER BY item`,
      kind,
    );
  fc.assert(
    fc.property(fc.nat(), seed => {
      const random = new Random(seed);
      const first = new Database(file);
      live(first, random, ['saveGoodsEntry', ...DEED_NAMES], 30);
      const second = makeNext(first);
      // Billing in the new year and changes in the old one alternate, and the check follows each
      // round, so that a difference can't cancel out in a later one.
      for (let time = 0; time < 3; time++) {
        live(second, random, ['billGoods', 'billGoods', ...OF_NEW_YEAR], 8);
        live(first, random, DEED_NAMES, 5);
        followYear(second, first);
        expect(units(second, 'opening')).toEqual(units(first, '%'));
      }
    }),
    {
      numRuns: Number.MAX_SAFE_INTEGER,
      interruptAfterTimeLimit: SECONDS * 1000,
      // The units of a batch once came to the old year's by chance, and goods got the batch back that they had come with.
      examples: [[1395006929], [393636218]],
    },
  );
});
