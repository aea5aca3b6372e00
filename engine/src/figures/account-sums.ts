import { type BooksDatabase, tuples } from '@zarvo/service/database';
import type { Period } from './year-bounds';

/** Of one account over a period, in paise; a balance is above zero in debit. */
export interface AccountSums {
  opening: number;
  debit: number;
  credit: number;
}

const PERIOD_SUMS = `
  SELECT account, total(debit - credit) FILTER (WHERE date < @start), total(debit) FILTER (WHERE date >= @start),
    total(credit) FILTER (WHERE date >= @start)
  FROM ledger_days WHERE date <= @end GROUP BY account`;

const OPENINGS = `
  SELECT id, iif(opening_balance_type = 'debit', opening_balance, -opening_balance)
  FROM accounts_master WHERE opening_balance > 0`;

/** The figures of every account that has any, from one pass over the days on which something was posted. */
export function accountSums(database: BooksDatabase, period: Period): Map<string, AccountSums> {
  const sums = new Map<string, AccountSums>();
  const moved = tuples<[string, number, number, number]>(database, PERIOD_SUMS, period);
  for (const [account, opening, debit, credit] of moved) {
    sums.set(account, { opening, debit, credit });
  }
  for (const [account, opening] of tuples<[string, number]>(database, OPENINGS)) {
    const known = sums.get(account);
    if (known) known.opening += opening;
    else sums.set(account, { opening, debit: 0, credit: 0 });
  }
  return sums;
}
