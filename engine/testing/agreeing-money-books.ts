/*
 * Compares the bank books, cash books, daily cash balances and four-column day books of a period
 * with the rows of the ledger accounts. Figures are compared as whole paise, with debits above
 * zero and credits below. The loop over the cash accounts also gathers their daily movement in one
 * map, so it has to finish before the day books are read against that map.
 */
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { CashBook } from '@zarvo/native-contract/books/reports/money/cash-book';
import { dayBookEntries } from '@zarvo/native-contract/books/reports/money/four-column-day-book';
import type { BooksDatabase } from '@zarvo/service/database';
import { expect } from 'vitest';
import { accountRows } from '../src/figures/account-rows';
import { paise } from '../src/figures/amounts';
import type { Period } from '../src/figures/year-bounds';
import { bankBook } from '../src/reports/money/bank-book';
import { cashBalanceBreakup } from '../src/reports/money/cash-balance-breakup';
import { cashBook } from '../src/reports/money/cash-book';
import { fourColumnDayBook } from '../src/reports/money/four-column-day-book';
import { moneyAccounts } from '../src/reports/money/money-account';
import { readWritten } from './read-written';

/** The books of cash close each day, and those of the banks each period, with what the ledgers of their accounts hold. */
export function expectMoneyBooksToAgree(database: BooksDatabase, period: Period): void {
  const banks = moneyAccounts(database, 'Bank').map(({ id }) => id);
  for (const { account, closing } of accountRows(database, banks, period)) {
    const { entries, ...book } = bankBook(database, period, account);
    // The flag carries the sign, since the book gives the balance beside it. A credit opening of
    // 500 with deposits of 800 and withdrawals of 200 gives -50000 + 80000 - 20000 = 10000.
    const opening = paise(book.opening_balance) * (book.opening_balance_is_credit ? -1 : 1);
    const moved = entries.reduce(
      (sum, { deposit, withdrawal }) => sum + paise(deposit) - paise(withdrawal),
      0,
    );
    expect(opening + moved).toBe(closing);
  }
  const together = new Map<string, number>();
  const cash = moneyAccounts(database, 'Cash').map(({ id }) => id);
  for (const { account, rows } of accountRows(database, cash, period)) {
    const days = new Map<string, number>();
    for (const { date, debit, credit } of rows) days.set(date, (days.get(date) ?? 0) + debit - credit);
    // A transfer of 300 between two cash accounts on one day adds -30000 and 30000 here, so the
    // day stays in the map with 0.
    for (const [date, moved] of days) together.set(date, (together.get(date) ?? 0) + moved);

    const book: CashBook = readWritten(cashBook(database, period, account));
    expect(book.reconciliation_difference).toBe(0);
    expect(moving(dailyCash(recordsOfDays(book.entries)))).toEqual(moving(days));
    const closings = cashBalanceBreakup(database, period, account).days.map(
      day => [day.date, paise(day.closing_balance) * (day.closing_balance_is_credit ? -1 : 1)] as const,
    );
    // A Map keeps the last pair of a date, so the balance after the last row of each day is what
    // counts, and the rows must come in order of date.
    const held = rows.map(({ date, balance }) => [date, balance] as const);
    // A date that the ledger lacks gives undefined, which is not 0, so a day that stands only in
    // the breakup is kept and fails the comparison.
    const hasMoved = ([date]: readonly [string, number]) => days.get(date) !== 0;
    expect(new Map(closings.filter(hasMoved))).toEqual(new Map(held.filter(hasMoved)));
  }
  for (const variant of ['standard', 'cash', 'bills'] as const) {
    const entries = dayBookEntries(readWritten(fourColumnDayBook(database, period, variant)));
    // Credits are put as receipts and debits as payments so that dailyCash nets the other two
    // columns, which must come to nothing each day.
    const others = entries.map(({ date, credit, debit }) => ({ date, receipt: credit, payment: debit }));
    expect([...dailyCash(others).values()].filter(Boolean)).toEqual([]);
    const moved = dailyCash(entries);
    // The bills variant is held against no ledger day, so all its daily cash must net to zero
    // below.
    for (const [date, expected] of variant === 'bills' ? [] : together) {
      expect(moved.get(date) ?? 0).toBe(expected);
      // Days already compared are taken out, so that what is left is cash on days when the cash
      // accounts have no rows.
      moved.delete(date);
    }
    expect([...moved.values()].filter(Boolean)).toEqual([]);
  }
}

/** A cash bill that comes to nothing stands in the ledger, and the books of cash have no line for it. */
function moving(days: ReadonlyMap<string, number>): Map<string, number> {
  return new Map([...days].filter(([, moved]) => moved !== 0));
}

/**
 * Nets receipts less payments by date, turning each amount into paise before adding so that
 * fractions of a rupee do not drift. A day that nets to nothing keeps its entry with 0, which
 * callers filter out themselves.
 */
function dailyCash(
  entries: readonly { date: string; receipt: number; payment: number }[],
): Map<string, number> {
  const days = new Map<string, number>();
  for (const { date, receipt, payment } of entries) {
    days.set(date, (days.get(date) ?? 0) + paise(receipt) - paise(payment));
  }
  return days;
}
