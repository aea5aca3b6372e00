/*
 * Tests that account groups, their schedules and their members follow the old year without undoing
 * what the new year changed itself. Two tests go through fixed cases; the last lets random
 * auditors work on three years in a row and compares balance sheets. There the rule is that each
 * year opens with the same groups and sums with which the one before closed.
 */
import { type BooksDatabase, rows, value, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { addDays } from '@zarvo/values/calendar-date';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { followYear, forgetCarried } from '../../testing/follow-year';
import { nextBooks } from '../../testing/next-books';
import { createGroup, groupAccounts, listGroups, removeGroup, updateGroup } from '../account-groups/groups';
import { mergeAccounts } from '../accounts/merge-accounts';
import { yearBounds } from '../figures/year-bounds';
import { groupedBalanceSheet } from '../reports/financial/grouped-balance-sheet';
import { openSample } from '../sample/open-sample';
import { Random } from '../sample/random';
import { SMALL_YEAR } from '../sample/sample-books';
import { saveVoucher } from '../sample/save-voucher';
import { settleStockBasis } from '../stock-basis';
import { Change } from '../writing/change';

/** How long the test tries random auditors; more seconds find rarer faults. */
const SECONDS = Number(process.env.PROPERTY_SECONDS ?? 4);

/**
 * Built once for the whole file, since the tests only need copies of it.
 */
const base = openSample({ ...SMALL_YEAR, accounts: 24, items: 12, batches: 24, bills: 20, vouchers: 10 });
// Has to come before the books are serialized, so that every copy starts with the stock basis
// settled.
settleStockBasis(base.database);
/**
 * Each test opens its own database from these bytes, so no change leaks into another test.
 */
const file = base.database.serialize();

const LOANS = { name: 'Loans and Advances', classification: 'asset', schedule_number: 5 };

/** Puts accounts into a group, by their places among those of the year. */
function regroup(books: BooksDatabase, account_group: string, places: readonly number[]): void {
  // Sorted by id, so that a place means the same account in both years as long as they hold the
  // same accounts. Places beyond the end wrap around, which lets the random test pass any number.
  const ids = values<string>(books, 'SELECT id FROM accounts_master ORDER BY id');
  const accounts = places.map(place => ({ id: ids[place % ids.length] ?? '', account_group }));
  groupAccounts(
    new Change(books),
    accounts.map(account => ({ ...account, representative: '', area: '' })),
  );
}

/**
 * Unlike `regroup`, this does not wrap: a place beyond the last account gives an empty text.
 */
function groupOf(books: BooksDatabase, place: number): string {
  const sql = 'SELECT account_group FROM accounts_master ORDER BY id LIMIT 1 OFFSET ?';
  return value<string>(books, sql, place) ?? '';
}

const shown = (books: BooksDatabase) =>
  listGroups(books).map(({ name, schedule_number }) => `${name} ${schedule_number}`);

function twoYears() {
  const old = new Database(file);
  return { old, next: nextBooks(old) };
}

test('groups, their schedules and their accounts follow the old year, but for what was changed in the new one', () => {
  const { old, next } = twoYears();
  const change = new Change(old);
  // The id is used for the new year's books further down too, which works because a group keeps
  // its id when it comes over.
  const loans = createGroup(change, LOANS);
  regroup(old, LOANS.name, [1, 2, 3]);
  followYear(next, old);
  expect([shown(next), groupOf(next, 1)]).toEqual([['Loans and Advances 5'], LOANS.name]);

  createGroup(new Change(next), { ...LOANS, name: 'Staff' });
  regroup(next, 'Staff', [2]);
  // The new year changes only the schedule, while the old one changes name and schedule, so the
  // two collide in one field alone.
  updateGroup(new Change(next), loans, { ...LOANS, schedule_number: 9 });
  updateGroup(change, loans, { ...LOANS, name: 'Advances', schedule_number: 6 });
  regroup(old, '', [2, 3]);
  followYear(next, old);
  // Fields are followed one by one: the name comes from the old year, and the new year's own 9
  // stands against the old year's 6.
  expect(shown(next)).toEqual(['Advances 9', 'Staff 5']);
  // Account 1 goes along with the renamed group, account 2 stays where the new year put it, and
  // account 3 leaves its group as in the old year.
  expect([1, 2, 3].map(place => groupOf(next, place))).toEqual(['Advances', 'Staff', '']);

  regroup(old, '', [1]);
  removeGroup(change, loans);
  followYear(next, old);
  // The new year has changed this group itself, so it outlives its removal in the old year, but
  // account 1 is in no group any more.
  expect([shown(next), groupOf(next, 1)]).toEqual([['Advances 9', 'Staff 5'], '']);
});

test('a group that both years have made is one, and an account that has none here gets the old year’s', () => {
  const { old, next } = twoYears();
  const loans = createGroup(new Change(old), LOANS);
  // Differs from the old year's name in case and spacing only and has no schedule, so it must be
  // taken for the same group and get both name and schedule 5 from there.
  createGroup(new Change(next), { ...LOANS, name: 'loans and  advances', schedule_number: 0 });
  createGroup(new Change(next), { ...LOANS, name: 'Staff' });
  regroup(next, 'Staff', [2]);
  regroup(old, LOANS.name, [1, 2]);
  // Without a memory of what came over, the groups of both years meet as if for the first time.
  forgetCarried(next);
  followYear(next, old);
  expect(shown(next)).toEqual(['Loans and Advances 5', 'Staff 5']);
  expect([1, 2].map(place => groupOf(next, place))).toEqual([LOANS.name, 'Staff']);

  // The old year's group takes a name that another group of the new year has already, so the two
  // must become one with the accounts of both.
  updateGroup(new Change(old), loans, { ...LOANS, name: 'Staff' });
  followYear(next, old);
  expect(shown(next)).toHaveLength(1);
  expect([1, 2].map(place => groupOf(next, place))).toEqual(['Staff', 'Staff']);
});

function enterLate(books: BooksDatabase, debited: string, credited: string, amount: number): void {
  // Dated on the year's last day, so the amount changes the closing balances and with them the
  // next year's opening.
  const { end: date } = yearBounds(books);
  saveVoucher(new Change(books), base.masters, {
    ...{ type: 'JV', date },
    rows: [
      { account: debited, debit: amount },
      { account: credited, credit: amount },
    ],
  });
}

const NAMES = ['Loans', 'Advances', 'Staff', 'Deposits', 'Sundries'];

/** Late entries, other groups, and accounts that become one. What the books refuse has changed nothing. */
function audit(books: BooksDatabase, random: Random): void {
  // Deeds are drawn at random and many cannot be done, such as removing a group that isn't there.
  // A `Refusal` is expected then; another error fails the test.
  const change = new Change(books);
  const group = () => ({
    ...{ name: random.pick(NAMES), classification: '' },
    schedule_number: random.between(1, 5),
  });
  // The empty id is among the choices, so deeds without a record are tried as well, and there is
  // something to pick when the table is empty.
  const anyId = (table: string) =>
    random.pick(values<string>(books, `SELECT id FROM ${table} UNION ALL SELECT '' ORDER BY id`));
  const deeds = [
    () => createGroup(change, group()),
    () => updateGroup(change, anyId('account_groups'), group()),
    () => removeGroup(change, anyId('account_groups')),
    () =>
      regroup(
        books,
        random.pick(['', ...NAMES]),
        [1, 2, 3].map(() => random.between(0, 60)),
      ),
    () => mergeAccounts(change, { remove: anyId('accounts_master'), keep: anyId('accounts_master') }),
    () => enterLate(books, anyId('accounts_master'), anyId('accounts_master'), random.between(1, 90_000)),
  ];
  for (let time = 0; time < 12; time++) {
    try {
      // The transaction rolls back when a deed throws, so a refused one leaves nothing half done
      // for the next.
      books.transaction(random.pick(deeds))();
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
    }
  }
}

/** The groups of the balance sheet with their schedules and sums, in paise; the result stands with the owner's capital. */
function groupsOn(books: BooksDatabase, as_on_date: string, capital: string) {
  // Whole paise keep rounding errors of the decimal amounts from adding up: 0.1 and 0.2 are summed
  // as 10 and 20.
  const sums = new Map<string, number>();
  for (const { kind, group_name, schedule, debit, credit } of groupedBalanceSheet(books, { as_on_date })
    .group_entries) {
    if (kind === 'closing_stock') continue;
    // The old year still shows its result apart, while the new one opens with it in the capital.
    // Adding it to the owner's group on both sides makes them comparable.
    const name = kind === 'net_result' ? capital : `${group_name} ${schedule}`;
    sums.set(name, (sums.get(name) ?? 0) + Math.round(debit * 100) - Math.round(credit * 100));
  }
  // Groups that come to nothing may appear in one year only, and the order may differ; neither is
  // a difference here.
  return [...sums].filter(([, sum]) => sum !== 0).sort();
}

function expectToOpenGrouped(next: BooksDatabase, old: BooksDatabase): void {
  // Finds the heading under which the Profit & Loss account stands: its listed group, or else the
  // name of its account type with schedule 0.
  const [owner] = rows<{ name: string; schedule: number }>(
    next,
    `SELECT coalesce(listed.name, type.name) AS name, coalesce(schedule_number, 0) AS schedule
     FROM accounts_master account JOIN account_types type ON type.id = account_type
     LEFT JOIN account_groups listed ON listed.name = account_group WHERE display_name = 'Profit & Loss A/c'`,
  );
  const capital = `${owner?.name} ${owner?.schedule}`;
  // The day before the new year starts shows its opening balances alone, without any of its own
  // entries.
  const opened = groupsOn(next, addDays(yearBounds(next).start, -1), capital);
  expect(opened).toEqual(groupsOn(old, yearBounds(old).end, capital));
}

test('whatever auditors group, merge and enter late, the grouped balance sheet opens as the one before closed', {
  timeout: (SECONDS + 60) * 1000,
}, () => {
  // The number of runs is practically unlimited, so the time limit ends the search. The test's own
  // timeout leaves a minute more for the run in progress.
  fc.assert(
    fc.property(fc.nat(), seed => {
      // All choices come from this seed, so a failing seed repeats the same deeds.
      const random = new Random(seed);
      const first = new Database(file);
      audit(first, random);
      const second = nextBooks(first);
      const third = nextBooks(second);
      expectToOpenGrouped(second, first);
      for (let time = 0; time < 3; time++) {
        audit(first, random);
        // The second year must follow before the third does, because the third takes its opening
        // from the second.
        followYear(second, first);
        followYear(third, second);
        expectToOpenGrouped(second, first);
        expectToOpenGrouped(third, second);
      }
      // Now the middle year changes on its own. It may differ from the first from here on, so only
      // the third is compared with it.
      for (let time = 0; time < 3; time++) {
        audit(second, random);
        followYear(third, second);
        expectToOpenGrouped(third, second);
      }
    }),
    { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
  );
});
