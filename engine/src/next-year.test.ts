/*
 * Tests that a new year opens with what the old one closed with, and keeps agreeing with it when
 * the old one is changed afterwards. Most tests take a pair of books from twoYears, change one or
 * both, then call followYear to bring the new year up to date. The yardstick is often a second new
 * year, made afresh from the changed old one: the followed books must open like it. Amounts are
 * stored in hundredths and quantities in thousandths, while most saving functions take whole
 * units.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { InventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { type BooksDatabase, row, rows, run, tuples, value, values } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { expectBooksToAgree } from '../testing/agreeing-books';
import { followYear } from '../testing/follow-year';
import { httpRequest } from '../testing/http-request';
import { AREAS } from './areas';
import { accountSums } from './figures/account-sums';
import { godownBalances } from './figures/godown-balances';
import type { TaxMode } from './figures/line-cost';
import { poolPeriod } from './figures/pool-period';
import { valueStock } from './figures/value-stock';
import { yearBounds } from './figures/year-bounds';
import { listMovements } from './goods-movements/list-movements';
import { createMovement, removeMovement, updateMovement } from './goods-movements/save-movement';
import { clearCheque, issueCheque } from './issued-cheques/change-cheque';
import { issuedCheques } from './issued-cheques/list-cheques';
import { makeNextYear } from './next-year';
import { CARRIED_TABLES, YEARS_OWN_TABLES } from './next-year/carry-records';
import { closedStock } from './next-year/closed-stock';
import { withNextYear } from './next-year/rename-series';
import { firstSteps } from './onboarding/first-steps';
import { readLots } from './opening-stock/read-lots';
import { replaceLots } from './opening-stock/save-lots';
import { Writer } from './process/writer';
import { closeBooks } from './reports/financial/closed-books';
import { pendingDeliveryNotes } from './reports/goods/pending-delivery-notes';
import { draftInvoice } from './sample/draft-invoice';
import type { Masters } from './sample/masters';
import { openSample } from './sample/open-sample';
import { changeBooks, DEED_NAMES } from './sample/random-change';
import { SMALL_YEAR } from './sample/sample-books';
import { type PendingGoods, pendingGoods, saveGoodsEntry } from './sample/save-goods';
import { saveInvoice } from './sample/save-invoice';
import { createAdjustment } from './stock-adjustments/save-adjustment';
import { stockBasis } from './stock-basis';
import { saveAllocation } from './stock-pools/allocations';
import { saveGodown } from './stock-pools/godowns';
import { Change, type Row } from './writing/change';
import { newRecordId } from './writing/record-id';

/**
 * The financial year of the sample, from April to March. Its last day is where most tests put
 * their late entries.
 */
const OLD = { start: '2025-04-01', end: '2026-03-31' };

/** A year's books, and the ones after it. */
function twoYears(closingStock: TaxMode | number = 'inclusive') {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-next-year-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { database: old, masters, random } = openSample(SMALL_YEAR);
  // Each kind of change is made three times, so that the old year holds merges of many deeds and
  // not just tidy sample entries.
  for (const deed of [...DEED_NAMES, ...DEED_NAMES, ...DEED_NAMES]) changeBooks(old, masters, random, deed);
  // Takes the old year as it stands at the moment of the call. A test that changes the old books
  // and calls this again gets a new year with those changes, while the first one still lacks them
  // until followYear runs.
  const make = (name: string) => {
    writeFileSync(join(folder, 'old.db'), old.serialize());
    const result = makeNextYear(join(folder, 'old.db'), join(folder, name), { closingStock });
    const books = new Database(join(folder, name));
    onTestFinished(() => void books.close());
    return { result, books };
  };
  // The old books stay open in memory, and next.db is made from them before any test touches them.
  return { old, masters, random, make, ...make('next.db') };
}

/**
 * Accounts that open at nothing are left out, so a missing entry and a zero count as the same.
 */
const openings = (books: BooksDatabase) => {
  const sums = accountSums(books, yearBounds(books));
  return new Map([...sums].flatMap(([id, { opening }]) => (opening ? [[id, opening] as const] : [])));
};

/** Some accounts are made for the new year, each time under another id. */
const namedOpenings = (books: BooksDatabase) =>
  [...openings(books)]
    .map(([id, opening]) => [
      value<string>(books, 'SELECT display_name FROM accounts_master WHERE id = ?', id)?.toUpperCase(),
      opening,
    ])
    .sort();

const total = (amounts: Iterable<number>) => [...amounts].reduce((sum, amount) => sum + amount, 0);

/**
 * What is on hand per product and batch, each as one text. Batches that have come down to zero are
 * left out, since one year may have moves for them where the other has none.
 */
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
  // A credit is below zero, so a profit of 500 opens as -500 in this account.
  expect(opened.get(named('Profit & Loss A/c'))).toBe(-closed.netResult);
  const carried = new Map(closed.accounts.balance_sheet.map(({ id, balance }) => [id, balance]));
  // These two are made up of figures from the closing. With them gone, what is left must be
  // exactly the accounts of the balance sheet, no more and no less.
  for (const name of ['Opening Stock', 'Profit & Loss A/c']) opened.delete(named(name));
  expect(opened).toEqual(carried);
  // Whatever imbalance the old openings had must pass on unchanged: the closing may neither add to
  // it nor hide it.
  expect(total(openings(books).values())).toBe(total(openings(old).values()));

  expect(stockOf(books)).toEqual(stockOf(old));
  // Both bases are checked whichever one the year was closed on, as the lots carry a cost for
  // each.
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
  // Following an old year in which nothing has changed must leave the file the same to the last
  // byte and have nothing to tell.
  const before = books.serialize();
  expect(followYear(books, old)).toEqual([]);
  expect(books.serialize().equals(before)).toBe(true);
  // SQLite answers one row for each broken reference, so an empty list means that all of them
  // hold.
  expect(values(books, 'PRAGMA foreign_key_check')).toEqual([]);
  expectBooksToAgree(books, '2026-09-30');
});

test('a year closes on the tax basis that it opened on, and the next one goes on with it', () => {
  const { books: second } = twoYears('inclusive');
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-third-year-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'second.db'), second.serialize());
  // No basis is given this time, so it has to come from the books of the second year.
  const { closingStock } = makeNextYear(join(folder, 'second.db'), join(folder, 'third.db'));
  const valued = closeBooks(second, { as_on_date: '2027-03-31', tax_mode: 'inclusive' }).closingStock;
  expect(closingStock).toBe(valued / 100);
  const third = new Database(join(folder, 'third.db'));
  expect([second, third].map(stockBasis)).toEqual(['inclusive', 'inclusive']);
  third.close();
});

test('goods stay in their godowns and pools', () => {
  const { old, make } = twoYears();
  const change = new Change(old);
  const [shop, store] = ['Mill', 'Depot'].map(name => saveGodown(change, { name, code: '' }).id);
  // The places below take 2 + 3 + 4 = 9 units, which are 9000 thousandths. A product needs more
  // than that both on hand and in its opening, or the allocations would exceed what it has.
  const stocked = `SELECT item FROM stock_moves GROUP BY item HAVING sum(quantity) > 9000
    AND sum(quantity) FILTER (WHERE kind = 'opening') > 9000`;
  for (const source_id of values<string>(old, stocked)) {
    // One part has a godown and a pool, one a godown alone and one a pool alone, so each kind of
    // placing is carried over by itself.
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
  // The next year is made again here, because the first one dates from before the goods were
  // placed.
  const { books } = make('placed.db');
  const items = values<string>(old, 'SELECT id FROM stock');
  // Godowns and pools go into one list, each as a place with the quantity that it holds at the
  // end.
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
  // An empty place means goods that nobody has placed. Those are left out, as are empty places and
  // the odd products from above.
  const placed = (database: BooksDatabase) =>
    places(database)
      .filter(({ item, place, quantity }) => place && quantity && !odd.has(item))
      .map(({ item, place, quantity }) => `${item} ${place} ${quantity}`)
      .sort();
  // Makes sure there is something to compare: two empty lists would agree as well.
  expect(placed(old).length).toBeGreaterThan(3);
  expect(placed(books)).toEqual(placed(old));
});

test('what broke in no pool is taken off the last one and told, until the old year says where it was', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-pools-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { database: old } = openSample();
  const change = new Change(old);
  const [lot] = rows<{ product: string; stock_batch: string; units: number }>(
    old,
    `SELECT item AS product, max(batch) AS stock_batch, sum(quantity) / 1000 AS units FROM stock_moves
     GROUP BY item HAVING units > 20 LIMIT 1`,
  );
  if (!lot) throw new Error('The sample has no stock.');
  // What remains in goods is the product and its batch, in the form that createAdjustment takes.
  const { units, ...goods } = lot;
  const place = (
    source_type: 'opening_balance' | 'adjustment',
    source_id: string,
    trade_channel: 'retail' | 'wholesale',
    quantity: number,
  ) => saveAllocation(change, { source_type, source_id, location: '', trade_channel, quantity });
  place('opening_balance', goods.product, 'retail', 5);
  place('opening_balance', goods.product, 'wholesale', units - 5);
  // Four units break, and no allocation says from which pool. The quantities here are whole units.
  const damage = { adjustment_date: '2025-06-01', quantity_change: -4, reason: 'damage', narration: '' };
  const broken = createAdjustment(change, { ...goods, ...damage });

  writeFileSync(join(folder, 'old.db'), old.serialize());
  const { notices } = makeNextYear(join(folder, 'old.db'), join(folder, 'new.db'));
  expect(notices).toContainEqual(expect.stringMatching(/^Nobody said .* \(4 units\)\./));
  const books = new Database(join(folder, 'new.db'));
  onTestFinished(() => void books.close());
  const opened = () =>
    poolPeriod(books, yearBounds(books), [goods.product]).map(({ pool, opening }) => [pool, opening / 1000]);
  // The first line demands that nothing is left outside the pools.
  const inPools = (retail: number, wholesale: number) => [
    ['', 0],
    ['retail', retail],
    ['wholesale', wholesale],
  ];
  // With 30 units, 5 are retail and 25 wholesale. The 4 broken ones come off wholesale, which
  // opens with 21, that is units - 9.
  expect(opened()).toEqual(inPools(5, units - 9));
  // Now the old year says that the breakage was in retail. Following it opens retail with 5 - 4 =
  // 1 and gives wholesale its 25 back.
  place('adjustment', broken, 'retail', 4);
  followYear(books, old);
  expect(opened()).toEqual(inPools(1, units - 5));
});

test('a shop that has billed for a year sees no first steps in the next one', () => {
  const { old, make } = twoYears();
  // Takes away the mark that the steps are done, so that the old year shows them again. The new
  // year must find out by itself that the shop isn't new.
  run(old, "DELETE FROM settings WHERE key = 'first_steps_finished'");
  expect(firstSteps(old).active).toBe(true);
  expect(firstSteps(make('fresh.db').books).active).toBe(false);
});

test('late entries of March reach the new year, whose own entries stay', () => {
  const { old, books, masters, random, make } = twoYears();
  // An entry of the new year's own, which following the old year must neither change nor remove.
  const april = saveInvoice(new Change(books), masters, {
    ...draftInvoice(books, random, masters, 'SIN', '2026-04-03'),
  });
  // The same new customer in both years, and one of March alone.
  const type = value<string>(old, "SELECT id FROM account_types WHERE name = 'Customer'") ?? '';
  const add = (database: BooksDatabase, display_name: string) =>
    new Change(database).insert('accounts_master', { display_name, account_type: type });
  // The names differ in capitals and the ids differ too, so the customer can be recognised by name
  // alone.
  const [twice, late, own] = [add(old, 'Ravi'), add(old, 'Mina'), add(books, 'RAVI')];
  for (const [account, amount] of [
    [twice, 25_000],
    [late, 40_000],
  ] as const) {
    run(old, 'UPDATE accounts_master SET opening_balance = ? WHERE id = ?', amount, account);
  }
  saveInvoice(new Change(old), masters, draftInvoice(old, random, masters, 'PIN', '2026-03-30'));
  saveInvoice(new Change(old), masters, draftInvoice(old, random, masters, 'SIN', '2026-03-31'));

  const notices = followYear(books, old);
  // Made after the late entries, this is how the new year would open if it were started now.
  const fresh = make('fresh.db');
  const opened = openings(books);
  // The balance of the old Ravi lands on the account that the new year already had, under that
  // account's own id.
  expect(opened.get(own)).toBe(25_000);
  expect(opened.get(late)).toBe(40_000);
  // Compared by name, since the two new years give some of their accounts different ids.
  expect(namedOpenings(books)).toEqual(namedOpenings(fresh.books));
  // Leaves out the ids of the lots and compares product, quantity and cost, in a fixed order.
  const lots =
    'SELECT item, quantity, cost_inclusive FROM inventory_opening_lots ORDER BY item, quantity, cost_inclusive';
  expect(values(books, `SELECT json_array(item, quantity, cost_inclusive) FROM (${lots})`)).toEqual(
    values(fresh.books, `SELECT json_array(item, quantity, cost_inclusive) FROM (${lots})`),
  );
  // The bills of March arrive as openings and stock. They are not copied as bills.
  expect(values(books, 'SELECT id FROM invoice_master')).toEqual([april]);
  expect(notices).toEqual(expect.arrayContaining([expect.stringContaining('Ravi was entered in both')]));
  expectBooksToAgree(books, '2026-04-02');
});

test.each([
  ['old', ['If it was merged or deleted there', 'If it was merged or deleted there']],
  ['new', []],
  ['old and new', []],
])('what was merged in the %s year opens once, with what came late', async (years, told) => {
  const { old, books, make } = twoYears();
  // Builds a condition that the account owes something, or that the product is in stock. Merging
  // empty ones would prove nothing.
  const onHand = (column: string, journal: string) =>
    `(SELECT sum(${column}) FROM ${journal} WHERE ${journal === 'ledger' ? 'account' : 'item'} = one.id) > 0`;
  const [remove, keep] = values<string>(
    old,
    `SELECT one.id FROM accounts_master one JOIN account_types type ON type.id = account_type
     WHERE type.name = 'Customer' AND ${onHand('debit - credit', 'ledger')}`,
  );
  // Both products have the same packing, and the one that is merged away must have stock.
  const items = row<{ from: string; into: string }>(
    old,
    `SELECT one.id AS "from", other.id AS "into" FROM stock one JOIN stock other USING (packing)
     WHERE one.id <> other.id AND ${onHand('quantity', 'stock_moves')}`,
  );
  // Runs the merges as requests through the real write routes, so that whatever else a merge
  // brings about happens here too.
  const merge = async (database: BooksDatabase) => {
    const routes = AREAS.flatMap(({ writes = [] }) => writes);
    const writer = new Writer({ database, routes, now: () => new Date() });
    await writer.write(httpRequest('POST', '/api/zarvo/account-merge', { remove, keep }));
    await writer.write(httpRequest('POST', `/api/zarvo/items/${items?.from}/merge`, { into: items?.into }));
  };
  // The text is searched, so the case of both years merges in each of them.
  if (years.includes('new')) await merge(books);
  if (years.includes('old')) await merge(old);
  else {
    // Here the old year still has the account and the product that the new one has merged away.
    // Both get something late, which must reach the ones that were kept.
    run(old, 'UPDATE accounts_master SET opening_balance = opening_balance + 5000 WHERE id = ?', remove);
    const late = { stock_batch: '', batch: 'LATE', manufactured: '', expiry: '', quantity: 7 };
    const from = items?.from ?? '';
    replaceLots(new Change(old), from, [...readLots(old, from).lots, late]);
  }

  const notices = followYear(books, old);
  const fresh = make('fresh.db');
  // The old year has no merge in this case, so the fresh books need the same one before they can
  // be compared.
  if (years === 'new') await merge(fresh.books);
  const opened = (database: BooksDatabase) => [
    namedOpenings(database),
    values(database, `SELECT item || total(quantity) FROM stock_moves WHERE kind = 'opening' GROUP BY item`),
  ];
  expect(opened(books)).toEqual(opened(fresh.books));
  // The account and the product each give one notice when the old year alone has merged them. In
  // the other cases there must be none.
  expect(notices).toEqual(told.map(text => expect.stringContaining(text)));
  // Finds stock moves whose batch belongs to another product, which a merge would leave behind if
  // it moved the goods without their batches.
  const strayBatches =
    'SELECT batch FROM stock_moves move JOIN stock_batches batch ON batch.id = batch WHERE batch.item <> move.item';
  expect(values(books, strayBatches)).toEqual([]);
  expectBooksToAgree(books, '2026-09-30');
});

test('a product that was entered in both years has its old stock in the new one', () => {
  const { old, books, masters, random } = twoYears();
  const [bought] = masters.items;
  // Copies a known product and its group under new ids but with one name. Called for both years,
  // it gives them the same product without a common id.
  const isNew = (database: BooksDatabase) => {
    const change = new Change(database);
    const like = row<Row>(database, 'SELECT * FROM stock WHERE id = ?', bought?.id);
    const group = row<Row>(database, 'SELECT * FROM stock_groups WHERE id = ?', like?.group);
    const id = change.insert('stock_groups', { ...group, id: newRecordId(), name: 'NEEM OIL' });
    return change.insert('stock', { ...like, id: newRecordId(), group: id });
  };
  const [late, own] = [isNew(old), isNew(books)];
  const change = new Change(old);
  replaceLots(change, late, [{ stock_batch: '', batch: 'N1', manufactured: '', expiry: '', quantity: 12 }]);
  saveInvoice(new Change(books), masters, draftInvoice(books, random, masters, 'SIN', '2026-04-03'));
  const notices = followYear(books, old);
  // One row for the two ids shows that the 12 units stand once, and not under each of them.
  expect(
    values(books, 'SELECT sum(quantity) FROM stock_moves WHERE item IN (?, ?) GROUP BY item', own, late),
  ).toEqual([12_000]);
  // The lot has taken the id that the new year gave the product, so entries already made there
  // stay valid.
  expect(values(books, 'SELECT item FROM inventory_opening_lots WHERE item IN (?, ?)', own, late)).toEqual([
    own,
  ]);
  expect(notices).toContainEqual(expect.stringMatching(/^Neem Oil .* was entered in both years/));
});

test('a cheque is paid once, whichever year says so', () => {
  const { old, masters, make } = twoYears();
  const issue = (cheque_number: string) =>
    issueCheque(new Change(old), {
      ...{ bank_account: masters.bank, payee_account: masters.suppliers[0]?.account ?? '', amount: 500 },
      ...{ cheque_number, issued_date: '2026-03-20', cheque_date: '', narration: '' },
    });
  // Looks the cheque up by number in whichever books are given, and posts its payment in a series
  // for bank payments.
  const pay = (database: BooksDatabase, cheque_number: string, cleared_date: string) => {
    const [cheque] = issuedCheques(database, {}).filter(cheque => cheque.cheque_number === cheque_number);
    const document_series = value<string>(
      database,
      `SELECT series.id FROM document_series series
       JOIN accounting_transaction_types book ON book.id = accounting_transaction_type
       WHERE instr(voucher_types, 'BP') > 0`,
    );
    const clearance = { cleared_date, post_payment: true, document_series: document_series ?? '' };
    clearCheque(new Change(database), cheque?.id ?? '', clearance);
  };
  // These three are in both years, as the new one is made after them. Cheque 4 comes later and can
  // reach it by following alone.
  for (const number of ['1', '2', '3']) issue(number);
  const { books } = make('with-cheques.db');
  issue('4');
  pay(old, '1', '2026-03-31');
  pay(old, '2', '2026-03-31');
  pay(books, '2', '2026-04-02');
  const notices = followYear(books, old);
  // Cheque 1 was paid in the old year and leaves the new one. Cheque 2 was paid in both, so the
  // new year keeps its own clearance and a notice tells of it. The other two still wait.
  expect(issuedCheques(books, {}).map(cheque => `${cheque.cheque_number} ${cheque.status}`)).toEqual([
    '2 cleared',
    '3 pending',
    '4 pending',
  ]);
  expect(notices).toContainEqual(expect.stringContaining('Cheque 2 was cleared in both years'));
});

/** Bills so many units of goods that were received without one. */
function billGoods(
  database: BooksDatabase,
  masters: Masters,
  goods: PendingGoods,
  units: number,
  date: string,
) {
  const item = masters.items.find(({ id }) => id === goods.item);
  const [batch] = item?.batches ?? [];
  const [party] = masters.suppliers;
  if (!item || !batch || !party) throw new Error('The sample has no goods to bill.');
  // Names the movement that the bill covers. That is what makes the bill use up waiting goods
  // instead of bringing in new ones.
  const taken = [{ movement_id: goods.movement, quantity: units, reference: '', movement_date: '' }];
  const lines = [{ item, units, batch, taken }];
  saveInvoice(new Change(database), masters, { type: 'PIN', date, party, payment: 'credit', lines });
}

/**
 * More than one unit must be waiting, so that a test can bill a single unit and still have some
 * left.
 */
const receivedGoods = (database: BooksDatabase) =>
  pendingGoods(new Change(database)).filter(({ pending }) => pending > 1000);

test('goods that wait for their bill can be billed in the new year, and move no stock again', () => {
  const { old, books, masters, result } = twoYears();
  const goods = pendingGoods(new Change(books));
  expect(goods).toEqual(pendingGoods(new Change(old)));
  expect(result.openGoods).toBe(goods.length);
  const notes = (database: BooksDatabase) => pendingDeliveryNotes(database, yearBounds(database), 'purchase');
  expect(notes(books)).toEqual(notes(old));
  // Taken before the bill, to show that billing these goods moves no stock: they were counted when
  // they came.
  const before = stockOf(books);
  const [received] = receivedGoods(books);
  if (received) billGoods(books, masters, received, received.pending / 1000, '2026-04-05');
  expect(stockOf(books)).toEqual(before);
  expect(pendingGoods(new Change(books))).toHaveLength(goods.length - 1);

  // The goods of last year are listed in April although they came before it, and the one that has
  // just been billed is still among them.
  const listed = listMovements(books, { from: '2026-04-01', to: '2026-04-30', product: '' });
  const open = listed.find(({ pending_quantity }) => pending_quantity > 1);
  const change = (changes: Partial<InventoryMovement>) => {
    if (open) updateMovement(new Change(books), open.id, { ...open, ...changes });
  };
  expect(listed).toHaveLength(goods.length);
  // The date and a higher quantity belong to the old year and are refused here. Bringing the
  // quantity down is allowed, and doing so leaves the stock as it was.
  expect(() => change({ movement_date: '2026-04-05' })).toThrow('goods came last year');
  expect(() => change({ quantity_change: 1000 })).toThrow('goods came last year');
  change({ quantity_change: 1 });
  expect(stockOf(books)).toEqual(before);
});

/**
 * A receipt for a purchase on the last day of the old year, with each field at its plain value.
 * Tests spread it and set what matters to them.
 */
const UNBILLED: Parameters<typeof createMovement>[1] = {
  ...{ id: '', product: '', stock_batch: '', batch_number: '', manufactured: '', expiry: '' },
  ...{ party_account: '', party_name: '', movement_type: 'receipt', business_purpose: 'purchase' },
  ...{ movement_date: OLD.end, quantity_change: 0, reference: '', document_reference: '', narration: '' },
  ...{ item_name: '', sku: '', unit_cost: 0, quoted_unit_price: 0, price_tax_basis: 'unspecified' },
  ...{ quantity_conversion_factor: 0, converted_unit: '', conversion_precision: 3, case_quantity: 0 },
  ...{ pieces_per_case: 0, conversion_basis: 'units' },
};

test('goods that went without a bill are carried with their value, also where none of them is left', () => {
  const { database: old, masters } = openSample();
  const product = masters.items[0]?.id ?? '';
  for (const { stock_batch, quantity } of readLots(old, product).lots) {
    // Sends out each lot whole and without a bill, so that no stock is left but its value still
    // stands.
    const goods = { ...UNBILLED, product, stock_batch, quantity_change: -quantity };
    createMovement(new Change(old), { ...goods, movement_type: 'delivery', business_purpose: 'sale' });
  }
  const stock = valueStock(old, OLD.end, 'exclusive').find(({ item }) => item === product);
  expect(stock?.quantity).toBe(0);
  const lots = closedStock(old).find(({ item }) => item === product)?.lots ?? [];
  // The lots cancel out in quantity and yet keep their cost. Dropping them for having no quantity
  // would lose that value from the new year.
  expect(total(lots.map(({ quantity }) => quantity))).toBe(0);
  expect(total(lots.map(({ cost_exclusive }) => cost_exclusive ?? 0))).toBe(stock?.value);
  // Without this, a product that is missing altogether would pass, as its sums are zero too.
  expect(stock?.value).toBeGreaterThan(0);
});

test('goods that were free are carried at no cost, whatever price their product has', () => {
  const { database: old, masters } = openSample();
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  const [party] = masters.suppliers;
  if (!item || !batch || !party) throw new Error('The sample has no goods.');
  // Clears the opening lots, so that the free goods are the stock that is left.
  replaceLots(new Change(old), item.id, []);
  const lines = [{ item, batch, units: 10, rate: 0 }];
  saveInvoice(new Change(old), masters, { type: 'PIN', date: OLD.end, party, payment: 'credit', lines });
  const lots = closedStock(old).find(stock => stock.item === item.id)?.lots;
  // A cost of zero is a known cost here. It must not be taken for a missing one and replaced by
  // the price of the product.
  expect(lots).toMatchObject([{ quantity: 10_000, cost_exclusive: 0, cost_inclusive: 0 }]);
});

test('what was sold out counts at what it last cost when customers bring it back in April', () => {
  const { old, masters, make } = twoYears('exclusive');
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  const [party] = masters.suppliers;
  const [customer] = masters.customers;
  if (!item || !batch || !party || !customer) throw new Error('The sample has no goods.');
  const save = (books: BooksDatabase, type: 'PIN' | 'SR', date: string, units: number, rate: number) => {
    const lines = [{ item, units, rate, ...(type === 'PIN' && { batch }) }];
    saveInvoice(new Change(books), masters, {
      type,
      date,
      party: type === 'PIN' ? party : customer,
      payment: 'credit',
      lines,
    });
  };
  // With no price on the product, the last cost is the one figure from which the returned goods
  // can get a value.
  run(old, 'UPDATE stock SET price = 0, purchase_price = 0 WHERE id = ?', item.id);
  save(old, 'PIN', OLD.end, 5, 120);
  const left = tuples<[string, number]>(
    old,
    'SELECT batch, sum(quantity) / 1000.0 FROM stock_moves WHERE item = ? GROUP BY batch',
    item.id,
  );
  // Takes out what is left batch by batch, so that each batch ends at zero and not just their sum.
  for (const [stock_batch, quantity] of left.filter(([, quantity]) => quantity)) {
    const gone = { product: item.id, stock_batch, adjustment_date: OLD.end, quantity_change: -quantity };
    createAdjustment(new Change(old), { ...gone, reason: 'damage', narration: '' });
  }
  const { books } = make('sold-out.db');
  save(books, 'SR', '2026-04-02', 5, 150);
  const stock = valueStock(books, '2026-04-02', 'exclusive').find(value => value.item === item.id);
  // Five units at the last cost of 120 are worth 600.00, stored as 60000. The 150 at which the
  // customer returned them must not count.
  expect(stock).toMatchObject({ quantity: 5_000, value: 600_00 });
});

test('goods whose bill comes in April change neither year by coming in March', () => {
  const { old, masters, make } = twoYears('exclusive');
  const resultOn = (database: BooksDatabase, day: string) =>
    closeBooks(database, { as_on_date: day, tax_mode: stockBasis(database) }).netResult;
  const before = resultOn(old, OLD.end);
  const goods = { product: masters.items[0]?.id ?? '', batch_number: 'MARCH', quantity_change: 36 };
  const movement = createMovement(new Change(old), { ...UNBILLED, ...goods, unit_cost: 4_900 });
  // Goods without a bill raise neither the purchases nor the result, though they came with a cost.
  expect(resultOn(old, OLD.end)).toBe(before);

  const { books } = make('with-goods.db');
  expect(resultOn(books, '2026-04-01')).toBe(0);
  // A carried movement keeps its id, which is how it is found again in the new year.
  const [carried] = pendingGoods(new Change(books)).filter(one => one.movement === movement);
  if (!carried) throw new Error('The goods were not carried over.');
  billGoods(books, masters, carried, 36, '2026-04-02');
  // The bill adds a purchase and the goods get their value in the same step, so that the two
  // cancel out.
  expect(resultOn(books, '2026-04-02')).toBe(0);
});

test('as many goods wait for their bill in a renewed year as the old one has left', () => {
  const { old, masters, random, make } = twoYears();
  const [whole, part, twice] = receivedGoods(old);
  const [like] = listMovements(old, { product: '' });
  if (!whole || !part || !twice || !like) throw new Error('The sample has too few goods to bill.');
  // A movement with a batch of its own, which is in the old year when the new one is made and is
  // removed right after. Following must take it out of the new year again.
  const ofOwnBatch = { stock_batch: '', batch_number: 'RETURNED', movement_date: '2026-03-20' };
  const returned = createMovement(new Change(old), { ...like, ...ofOwnBatch });
  const { books } = make('with-goods.db');
  removeMovement(new Change(old), returned);
  billGoods(old, masters, whole, whole.pending / 1000, '2026-03-31');
  // One unit of several is billed, so the rest must go on waiting in the new year.
  billGoods(old, masters, part, 1, '2026-03-31');
  // All of these are billed in the old year and one of them in the new year as well. That is one
  // unit too many, which the notice asks to be taken off.
  billGoods(old, masters, twice, twice.pending / 1000, '2026-03-31');
  billGoods(books, masters, twice, 1, '2026-04-02');
  const late = saveGoodsEntry(new Change(old), random, masters, '2026-03-30');

  const notices = followYear(books, old);
  const waiting = pendingGoods(new Change(books));
  // Compared as sets, because the order of waiting goods may differ between the two years.
  expect(new Set(waiting)).toEqual(new Set(pendingGoods(new Change(old))));
  expect(waiting.map(({ movement }) => movement)).toContain(late);
  expect(notices).toContainEqual(expect.stringContaining('billed in both years: take 1 of them off'));
});

// The last three stay as they are. In 12627- the digits of the year are part of a longer number,
// SV/25-26/ names a year that isn't the one closing, and P- names none.
test.each([
  ['SV/26-27/', 'SV/27-28/'],
  ['2026-27-A', '2027-28-A'],
  ['S2627-', 'S2728-'],
  ['2026-2027/', '2027-2028/'],
  ['12627-', '12627-'],
  ['SV/25-26/', 'SV/25-26/'],
  ['P-', 'P-'],
])('a series that names its year names the next one: %s', (series, renamed) => {
  // Gives the years 2026-27 and 2027-28, each from 1 April to 31 March.
  const [old, next] = [2026, 2027].map(year => ({ start: `${year}-04-01`, end: `${year + 1}-03-31` }));
  expect(old && next && withNextYear(series, old, next)).toBe(renamed);
});

test('it is settled of every table whether the next year gets it', () => {
  const { database } = openSample();
  const tables = values(database, "SELECT name FROM sqlite_master WHERE type = 'table'");
  // The two lists together must name each table exactly once. A new table that is in neither of
  // them fails here, and so does one that is in both.
  expect([...CARRIED_TABLES, ...YEARS_OWN_TABLES].sort()).toEqual(tables.sort());
});
