import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { type Period, yearBounds } from './year-bounds';

/** Of one account over a period, in paise; a balance is above zero in debit. */
export interface AccountSums {
  opening: number;
  debit: number;
  credit: number;
}

// Without statistics SQLite would take the index by date and sort a whole year.
const PERIOD_SUMS = `
  SELECT account, total(debit - credit) FILTER (WHERE date < @start), total(debit) FILTER (WHERE date >= @start),
    total(credit) FILTER (WHERE date >= @start)
  FROM ledger INDEXED BY ledger_by_account WHERE date <= @end GROUP BY account`;

const YEAR_SUMS = 'SELECT account, 0, sum(debit), sum(credit) FROM ledger GROUP BY account';

const OPENINGS = `
  SELECT id, iif(opening_balance_type = 'debit', opening_balance, -opening_balance)
  FROM accounts_master WHERE opening_balance > 0`;

/** The figures of every account that has any, from one pass over the ledger. */
export function accountSums(database: BooksDatabase, period: Period): Map<string, AccountSums> {
  const year = yearBounds(database);
  const wholeYear = period.start <= year.start && period.end >= year.end;
  const moved = wholeYear ? tuples(database, YEAR_SUMS) : tuples(database, PERIOD_SUMS, period);

  const sums = new Map<string, AccountSums>();
  for (const [account, opening, debit, credit] of moved as [string, number, number, number][]) {
    sums.set(account, { opening, debit, credit });
  }
  for (const [account, opening] of tuples<[string, number]>(database, OPENINGS)) {
    const known = sums.get(account);
    if (known) known.opening += opening;
    else sums.set(account, { opening, debit: 0, credit: 0 });
  }
  return sums;
}
