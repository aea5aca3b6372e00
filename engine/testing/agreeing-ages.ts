/*
 * Checks that several reports tell the same ages for the same debts. For each account that
 * `bookDebits` lists, the lines of `cashDiscount` give the unpaid amounts by date, and these are
 * the measure for the other lists. A statement of the last 40 days is then held against that of
 * the whole year. Amounts are compared in whole paise, and a disagreement fails the calling test
 * through `expect`.
 */
import type { CashDiscountRow } from '@zarvo/native-contract/books/reports/outstanding/cash-discount';
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays, daysBetween } from '@zarvo/values/calendar-date';
import { expect } from 'vitest';
import { accountRows } from '../src/figures/account-rows';
import { type Period, yearBounds } from '../src/figures/year-bounds';
import { broughtDebts } from '../src/reports/interest/brought-debts';
import { billAgeing } from '../src/reports/outstanding/bill-ageing';
import { bookDebits } from '../src/reports/outstanding/book-debits';
import { cashDiscount } from '../src/reports/outstanding/cash-discount';

type Unpaid = [since: string, paise: number][];

const DISCOUNTS = { buckets: [30, 60, 90, 120], discounts: [5, 4, 3, 2, 1] };

/**
 * Rounding takes away the float error of sums, so that `toBe` and `toEqual` can compare exactly:
 * 0.1 + 0.2 rupees gives 30.
 */
const paise = (rupees: number) => Math.round(rupees * 100);

/** Whichever list tells how old the debts of a party are on a day, it says the same. Answers them by account. */
export function expectAgesToAgree(database: BooksDatabase, day: string): Map<string, Unpaid> {
  const year = { start: yearBounds(database).start, end: day };
  const all = { as_on_date: day, group_by: 'area', groups: [], include_unassigned: true } as const;
  const ageing = (party_type: 'customer' | 'supplier' | 'farmer') =>
    billAgeing(database, { ...all, party_type, b1: 30, b2: 0, b3: 90, b4: 120 }).data;
  const debts = new Map<string, Unpaid>();
  // Farmers are aged apart but stand among the debit balances, so they join the customers here.
  for (const [kind, balance, listed] of [
    ['customer', 'debit', [...ageing('customer'), ...ageing('farmer')]],
    ['supplier', 'credit', ageing('supplier')],
  ] as const) {
    const aged = new Map(listed.map(row => [row.account_id, row]));
    for (const row of bookDebits(database, day, { days: 45, balance, group_by: 'type' })) {
      const account = row.account_id;
      const lines = cashDiscount(database, year, { ...DISCOUNTS, kind, account });
      const billed = lines.reduce((sum, line) => sum + paise(line.invoice_amount), 0);
      // Nothing of a bill may get lost: what is settled and what is due add up to what was billed.
      expect(lines.reduce((sum, line) => sum + paise(line.settled) + paise(line.due), 0)).toBe(billed);

      const unpaid = summed(lines.map(({ date, due }) => [date, paise(due)]));
      // The day itself counts, so a debt of today is 1 day old. One from 44 days before is 45 days
      // old and not yet older than 45.
      const olderThan = (days: number) =>
        unpaid.reduce((sum, [since, due]) => (daysBetween(since, day) + 1 > days ? sum + due : sum), 0);
      // Every age is above minus infinity, so this takes the whole debt.
      const [whole, older] = [olderThan(Number.NEGATIVE_INFINITY), olderThan(45)];
      expect([row.below, row.above].map(paise)).toEqual([whole - older, older]);
      const ranges = aged.get(account);
      if (ranges) {
        const { range_1, range_2, range_3, range_4, range_5, closing_balance } = ranges;
        // With 100 unpaid at 10 days and 50 at 100 days, `whole` is 150, `a` and `b` are 50 and
        // `c` is 0, which gives the ranges 100, 0, 0, 50, 0. The second is 0 throughout, since
        // `b2` is 0.
        const [a, b, c] = [olderThan(30), olderThan(90), olderThan(120)];
        expect([range_1, range_2, range_3, range_4, range_5, closing_balance].map(paise)).toEqual([
          ...[whole - a, 0, a - b, b - c, c],
          whole,
        ]);
      }
      if (kind === 'customer') {
        // Asked for the next day, so that what is brought forward is what stood open at the end of
        // `day`.
        const brought = broughtDebts(database, account, addDays(day, 1));
        expect(summed(brought.map(debt => [debt.since, debt.paise]))).toEqual(unpaid);
      }
      expectLaterStatementToAgree(database, kind, account, { start: addDays(day, -40), end: day }, lines);
      debts.set(account, unpaid);
    }
  }
  return debts;
}

/** A statement of a part of the year begins with the ledger's balance, and leaves the same open as the whole year's. */
function expectLaterStatementToAgree(
  database: BooksDatabase,
  kind: 'customer' | 'supplier',
  account: string,
  part: Period,
  whole: readonly CashDiscountRow[],
): void {
  const { start } = yearBounds(database);
  // Only a part that begins after the first day of the year has earlier days to bring a balance
  // from.
  if (part.start <= start) return;
  const lines = cashDiscount(database, part, { ...DISCOUNTS, kind, account });
  // Closes on the eve of the part, which is the balance that the part must open with.
  const [ledger] = accountRows(database, [account], { start, end: addDays(part.start, -1) });
  const opening = lines.filter(line => line.date === part.start && line.invoice_number === 'Op.Balance');
  // The ledger's closing is negative where a supplier is owed, so the sign is turned: -5000
  // becomes 5000 owed. Below zero it is an advance, and the opening lines must then add up to 0.
  const sign = kind === 'customer' ? 1 : -1;
  const owed = sign * (ledger?.closing ?? 0);
  expect(opening.reduce((sum, line) => sum + paise(line.invoice_amount), 0)).toBe(Math.max(0, owed));
  const left = (some: readonly CashDiscountRow[]) => some.reduce((sum, line) => sum + paise(line.due), 0);
  // Strictly after the first day, as the opening balance is dated on that day and stands in for
  // older bills.
  const since = (some: readonly CashDiscountRow[]) => some.filter(({ date }) => date > part.start);
  expect([left(lines), left(since(lines))]).toEqual([left(whole), left(since(whole))]);
  // One text for each line that earns a discount, to compare by value. The whole year may have
  // more of them than the part, but not fewer.
  const earning = (some: readonly CashDiscountRow[]) =>
    some
      .filter(({ discount }) => discount > 0)
      .map(line => [line.date, line.invoice_number, line.settlement_date, line.discount_percent].join(' '));
  // Of an advance, nobody knows on the first day whether money or goods were given.
  if (owed >= 0) expect(earning(whole)).toEqual(expect.arrayContaining(earning(lines)));
}

function summed(parts: Unpaid): Unpaid {
  const sums = new Map<string, number>();
  for (const [since, amount] of parts) sums.set(since, (sums.get(since) ?? 0) + amount);
  // Dates that cancel out are dropped, or lists that leave them out would differ. The plain sort
  // compares the pairs as text, and as each date occurs once, the date decides.
  return [...sums].filter(([, amount]) => amount !== 0).sort();
}
