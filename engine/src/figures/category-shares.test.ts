/*
 * Checks how `categoryShares` divides the rows of party ledgers among item categories, where the
 * key '' holds money that falls to none. Each test changes a sample shop's books, reads statements
 * with `accountRows` and passes them on with the side 'debit'. The first follows receipts against
 * one bill to the paisa, the second compares many ledgers at once with each alone, and the third
 * adds up what stays open by category.
 */
import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';
import { openSample } from '../sample/open-sample';
import { SMALL_YEAR } from '../sample/sample-books';
import { saveVoucher } from '../sample/save-voucher';
import { Change } from '../writing/change';
import { accountRows } from './account-rows';
import { categoryShares } from './category-shares';

test('a receipt falls to the categories of the bill that it settles, and all of them add up to it', async () => {
  const { database, masters, books, page } = sampleShop();
  const change = new Change(database);
  const [first = '', second = ''] = masters.itemsByCategory.keys();
  const { type, draft, lines, tax } = await page.plainBill('SIN', '2025-06-10', 3);
  change.update('transaction_types', draft.transaction_type, { item_categories: '[]' });
  const { items } = await page.multiBody('2025-06-10', [first, second]);
  const body = { ...page.outwardBody({ type, draft, lines, shipTo: false }), items };
  await books.write('POST', 'outward-invoice', body);
  const account = draft.party.account_id;
  change.update('accounts_master', account, { opening_balance: 50_00, opening_balance_type: 'debit' });
  // Takes paise, while a voucher's row is in rupees: 51_01 is saved as 51.01.
  const receive = (paise: number, category_id = '') =>
    saveVoucher(change, masters, {
      type: 'CR',
      date: '2025-06-12',
      rows: [{ account, credit: paise / 100, category_id }],
    });
  // Reads the ledger anew, so that a later call sees the receipts saved since; the result has one
  // object for each row, in the ledger's order.
  const shares = () => {
    const statements = accountRows(database, [account], { start: '2025-04-01', end: '2026-03-31' });
    const [divided] = categoryShares(database, statements, 'debit');
    return (divided?.statement.rows ?? []).map(row => Object.fromEntries(divided?.shares.get(row) ?? []));
  };

  const [bill = {}] = shares();
  // There is no key '' here: the whole bill, whatever it has beside its items, falls to the two
  // categories.
  expect(Object.keys(bill).sort()).toEqual([first, second].sort());
  const net = (bill[first] ?? 0) + (bill[second] ?? 0);
  expect(tax.isIgst).toBe(false);
  // The opening balance takes 50_00 of it under '', and 1_01 is left for the bill. Being odd, that
  // cannot fall into two equal parts of whole paise, yet the parts must add up to it.
  receive(50_00 + 1_01);
  // Pays what is left of the bill and 7_00 more.
  receive(net - 1_01 + 7_00);
  receive(9_00, second);
  const [, part = {}, rest = {}, named = {}] = shares();
  expect(part['']).toBe(50_00);
  expect((part[first] ?? 0) + (part[second] ?? 0)).toBe(1_01);
  expect((part[first] ?? 0) + (rest[first] ?? 0)).toBe(bill[first]);
  expect((part[second] ?? 0) + (rest[second] ?? 0) + 9_00).toBe(bill[second]);
  // The last receipt names its category and claims 9_00 of the bill there, although it is saved
  // later. The receipt before it finds that much less to settle, so 7_00 + 9_00 of it stay without
  // a category.
  expect(rest['']).toBe(7_00 + 9_00);
  expect(named).toEqual({ [second]: 9_00 });
});

test('the ledgers of many parties at once are divided as each alone', () => {
  const { database, masters } = openSample(SMALL_YEAR);
  // Books sell one category each; bills are of several once items have changed theirs.
  const [, other = ''] = masters.itemsByCategory.keys();
  database.prepare('UPDATE stock_groups SET category = ? WHERE rowid % 2').run(other);
  // Comes after the update above, so that a row such as the fifth, which has just got the other
  // category, ends without one.
  database.prepare('UPDATE stock_groups SET category = NULL WHERE rowid % 5 = 0').run();
  const parties = [...masters.customers, ...masters.suppliers].map(({ account }) => account);
  const statements = accountRows(database, parties, { start: '2025-04-01', end: '2026-03-31' });
  const divided = (all: typeof statements) =>
    [...categoryShares(database, all, 'debit')].map(({ statement, shares }) =>
      statement.rows.map(row => shares.get(row)),
    );

  // Only the first of the five copies is compared below, which relies on one result for each
  // statement, in the order given.
  const many = Array.from({ length: 5 }, () => statements).flat();
  const alone = statements.flatMap(statement => divided([statement]));
  expect(divided(many).slice(0, statements.length)).toEqual(alone);
  // Without a row of several categories the comparison above would prove little.
  expect(alone.flat().some(shares => shares && shares.size > 1)).toBe(true);
});

// Postings are in rupees, debits above zero and credits below. In 'more cash than was owed', 300
// of the 1000 settle the seeds, 700 stay under '', and the 500 that come back leave 200.
test.each<[case_: string, postings: [rupees: number, category?: 'seeds' | 'sprays'][], open: object]>([
  ['a dealer’s bill that was paid, and his debts', [[-3000, 'seeds'], [3000], [500, 'sprays'], [-500]], {}],
  ['goods that came back for cash', [[-300, 'seeds'], [300], [500, 'sprays']], { sprays: 500 }],
  [
    'goods that came back on account',
    [
      [500, 'seeds'],
      [400, 'sprays'],
      [-700, 'seeds'],
    ],
    { seeds: -200, sprays: 400 },
  ],
  ['more cash than was owed', [[-300, 'seeds'], [1000], [-500]], { '': 200 }],
  ['an advance of which a part went back', [[-1000], [400], [100, 'sprays']], { '': -500 }],
])('%s: by category stays open what neither has paid', (_, postings, open) => {
  const { database, masters } = openSample({ ...SMALL_YEAR, bills: 0, vouchers: 0 });
  const change = new Change(database);
  const [seeds = '', sprays = ''] = masters.itemsByCategory.keys();
  const ids = { seeds, sprays };
  const account = masters.customers[0]?.account ?? '';
  // An opening balance would take part of the payments and show up under ''.
  change.update('accounts_master', account, { opening_balance: 0 });
  for (const [amount, category] of postings) {
    const side = amount > 0 ? { debit: amount } : { credit: -amount };
    const row = { account, ...side, category_id: category ? ids[category] : '' };
    saveVoucher(change, masters, { type: amount > 0 ? 'CP' : 'CR', date: '2025-06-12', rows: [row] });
  }
  const statements = accountRows(database, [account], { start: '2025-04-01', end: '2026-03-31' });
  const sums = new Map<string, number>();
  for (const { statement, shares } of categoryShares(database, statements, 'debit')) {
    for (const row of statement.rows) {
      // Shares are above zero on either side of the ledger, so the sign has to come from the row.
      const sign = row.debit ? 1 : -1;
      for (const [id, paise] of shares.get(row) ?? []) sums.set(id, (sums.get(id) ?? 0) + sign * paise);
    }
  }
  const named = { seeds: sums.get(seeds), sprays: sums.get(sprays), '': sums.get('') };
  // Drops sums of zero, so that a settled category and one that never occurred look the same, and
  // turns paise into rupees.
  expect(
    Object.fromEntries(Object.entries(named).flatMap(([name, sum]) => (sum ? [[name, sum / 100]] : []))),
  ).toEqual(open);
});
