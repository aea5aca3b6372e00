import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { addDays, addMonths } from '@zarvo/values/calendar-date';
import { type Period, yearBounds } from './year-bounds';

/** Of one account over a period, in paise; a balance is above zero in debit. */
export interface AccountSums {
  opening: number;
  debit: number;
  credit: number;
}

type Moved = [account: string, debit: number, credit: number];

const MONTHS = `
  SELECT account, sum(debit), sum(credit) FROM ledger_months
  WHERE month >= substr(@from, 1, 7) AND month < substr(@to, 1, 7) GROUP BY account`;

const DAYS = `
  SELECT account, @sign * debit, @sign * credit FROM ledger_days WHERE date >= @from AND date < @to`;

const OPENINGS = `
  SELECT id, iif(opening_balance_type = 'debit', opening_balance, 0), iif(opening_balance_type = 'debit', 0, opening_balance)
  FROM accounts_master WHERE opening_balance > 0`;

/** The figures of every account that has any. */
export function accountSums(database: BooksDatabase, period: Period): Map<string, AccountSums> {
  const sums = new Map<string, AccountSums>();
  const sumsOf = (account: string) => {
    const known = sums.get(account) ?? { opening: 0, debit: 0, credit: 0 };
    sums.set(account, known);
    return known;
  };
  const before = { start: yearBounds(database).start, end: addDays(period.start, -1) };
  for (const [account, debit, credit] of [...tuples<Moved>(database, OPENINGS), ...moved(database, before)]) {
    sumsOf(account).opening += debit - credit;
  }
  for (const [account, debit, credit] of moved(database, period)) {
    const known = sumsOf(account);
    known.debit += debit;
    known.credit += credit;
  }
  return sums;
}

/** An account may come several times: with whole months, and with the days by which the period differs from them. */
function moved(database: BooksDatabase, { start, end }: Period): Moved[] {
  const after = addDays(end, 1);
  const [from, to] = [nearestMonth(start), nearestMonth(after)];
  if (from === to) return movedOnDays(database, start, after);
  return [
    ...tuples<Moved>(database, MONTHS, { from, to }),
    ...movedOnDays(database, start, from),
    ...movedOnDays(database, to, after),
  ];
}

/** Below zero where the second day comes first. */
function movedOnDays(database: BooksDatabase, from: string, to: string): Moved[] {
  const days = from <= to ? { from, to, sign: 1 } : { from: to, to: from, sign: -1 };
  return tuples(database, DAYS, days);
}

/** The first day of a month. */
function nearestMonth(day: string): string {
  const month = `${day.slice(0, 7)}-01`;
  return day.slice(8) <= '16' ? month : (addMonths(month, 1) ?? month);
}
