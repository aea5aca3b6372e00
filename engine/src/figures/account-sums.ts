import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { addDays, addMonths } from '@zarvo/values/calendar-date';
import type { Period } from './year-bounds';

/** Of one account over a period, in paise; a balance is above zero in debit. */
export interface AccountSums {
  opening: number;
  debit: number;
  credit: number;
}

const OPENINGS = `
  SELECT id AS account, iif(opening_balance_type = 'debit', opening_balance, -opening_balance) AS opening,
    0 AS debit, 0 AS credit
  FROM accounts_master WHERE opening_balance > 0`;

const MONTHS = `
  SELECT account, sum(iif(month < @first, debit - credit, 0)), sum(iif(month < @first, 0, debit)),
    sum(iif(month < @first, 0, credit))
  FROM ledger_months WHERE month < @last GROUP BY account`;

/** The days that `daysBetween` gives by this name. */
const onDays = (name: string, figures: string) => `
  SELECT account, ${figures} FROM ledger_days WHERE date >= @${name}_from AND date < @${name}_to`;

/**
 * What makes up the sums of all accounts, with the values of `partsAsked`. An account may come several times: with whole
 * months, and with the days by which the period differs from them.
 */
const PARTS = [
  OPENINGS,
  MONTHS,
  onDays('before', '@before_sign * (debit - credit), 0, 0'),
  onDays('start', '0, @start_sign * debit, @start_sign * credit'),
  onDays('end', '0, @end_sign * debit, @end_sign * credit'),
].join(' UNION ALL ');

/** The same as `accountSums` in SQL, with the values of `partsAsked`. */
export const ACCOUNT_SUMS = `
  SELECT account, sum(opening) AS opening, sum(debit) AS debit, sum(credit) AS credit FROM (${PARTS}) GROUP BY account`;

/** The figures of every account that has any. */
export function accountSums(database: BooksDatabase, period: Period): Map<string, AccountSums> {
  const sums = new Map<string, AccountSums>();
  const parts = tuples<[account: string, opening: number, debit: number, credit: number]>(
    database,
    PARTS,
    partsAsked(period),
  );
  for (const [account, opening, debit, credit] of parts) {
    const known = sums.get(account);
    if (known) {
      known.opening += opening;
      known.debit += debit;
      known.credit += credit;
    } else sums.set(account, { opening, debit, credit });
  }
  return sums;
}

export function partsAsked({ start, end }: Period): Record<string, string | number> {
  const after = addDays(end, 1);
  const [first, last] = [nearestMonth(start), nearestMonth(after)];
  return {
    first: first.slice(0, 7),
    last: last.slice(0, 7),
    ...daysBetween('before', first, start),
    // Of a few days no month is read.
    ...daysBetween('start', start, first === last ? after : first),
    ...daysBetween('end', last, first === last ? last : after),
  };
}

/** Below zero where the second day comes first. */
function daysBetween(name: string, from: string, to: string): Record<string, string | number> {
  const [first, last] = from <= to ? [from, to] : [to, from];
  return { [`${name}_from`]: first, [`${name}_to`]: last, [`${name}_sign`]: from <= to ? 1 : -1 };
}

/** The first day of a month. */
function nearestMonth(day: string): string {
  const month = `${day.slice(0, 7)}-01`;
  return day.slice(8) <= '16' ? month : (addMonths(month, 1) ?? month);
}
