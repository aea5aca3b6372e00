/*
 * Trades at random through two years of books and checks that the lists agree on the age of each
 * debt. Each case starts from the same copy of the sample and is checked on some of its days and
 * at the end of each year. The books are then carried into the next year, which must give the same
 * debts for the old year's last day, and the purchases falling due are held against them.
 */
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { expectAgesToAgree } from '../../../testing/agreeing-ages';
import { nextBooks } from '../../../testing/next-books';
import { TRADE_DEEDS, trade } from '../../../testing/trade';
import { yearBounds } from '../../figures/year-bounds';
import { openSample } from '../../sample/open-sample';
import { Random } from '../../sample/random';
import { namedAccounts } from './outstanding-accounts';
import { purchaseDueDates } from './purchase-due-dates';

/** How long the test tries random books; more seconds find rarer faults. */
const SECONDS = Number(process.env.PROPERTY_SECONDS ?? 4);

test('all lists agree on the age of debts on each day of two years, whoever has paid whom', {
  timeout: (SECONDS + 60) * 1000,
}, () => {
  const { database, masters } = openSample();
  // Each case opens its own database from this copy, so the trades of one seed never reach the
  // next.
  const empty = database.serialize();
  const parties = [...masters.customers.slice(0, 2), ...masters.suppliers.slice(0, 2)];
  fc.assert(
    fc.property(fc.nat(), seed => {
      // All choices of a case come from this one seed, so a failing seed repeats the same trades.
      const random = new Random(seed);
      let books = new Database(empty);
      for (const _year of ['first', 'second']) {
        const { start, end } = yearBounds(books);
        for (let date = start; date <= end; date = addDays(date, random.between(1, 25))) {
          // Equal amounts come up often, so a payment may clear a bill exactly as well as stop in
          // the middle of one.
          const amount = random.pick([100, 100, 250, 400]);
          const dated = addDays(date, -random.between(0, 20));
          trade(books, masters, {
            ...{ party: random.pick(parties), date, dated, amount },
            deed: random.pick(TRADE_DEEDS),
          });
          if (random.chance(0.3)) expectAgesToAgree(books, date);
        }
        const closed = expectAgesToAgree(books, end);
        books = nextBooks(books);
        expect(expectAgesToAgree(books, end)).toEqual(closed);
        expectDuesToBeUnpaid(books, closed);
      }
    }),
    { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
  );
});

/** Last year's purchases fall due with what was left unpaid of them. */
function expectDuesToBeUnpaid(books: BooksDatabase, unpaid: ReturnType<typeof expectAgesToAgree>): void {
  const accounts = new Map(namedAccounts(books).map(account => [account.account_name, account.account_id]));
  const any = { start: '2000-01-01', end: '2099-12-31' };
  // Paise by account and date of the paper. Bills of the same day are added up, since the debts
  // are known by their day alone.
  const left = new Map<string, number>();
  for (const row of purchaseDueDates(books, any, { view: 'due-date', account: '' })) {
    const bills = `${accounts.get(row.account_name)} ${row.invoice_date}`;
    left.set(bills, (left.get(bills) ?? 0) + Math.round(row.amount * 100));
  }
  for (const [account, debts] of unpaid) {
    for (const [since, paise] of debts) {
      const bills = `${account} ${since}`;
      // A journal of the same day may be unpaid, too.
      expect(left.get(bills) ?? 0).toBeLessThanOrEqual(paise);
      // Matched bills are taken out, so a key that remains is a purchase falling due without an
      // unpaid debt behind it.
      left.delete(bills);
    }
  }
  expect([...left.keys()]).toEqual([]);
}
