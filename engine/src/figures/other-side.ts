import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { dayByDay, dayColumns, type JsonPart, joinLists } from './written-json';
import type { Period } from './year-bounds';

// The lines of a cash book are the rows of the other accounts in every entry that moves this one. Their
// credits brought it money and their debits took some: together they are what the account itself moved by.

const OTHER_SIDE = `
  FROM (SELECT DISTINCT date, entry FROM ledger INDEXED BY ledger_by_account
        WHERE account = @account AND date BETWEEN @start AND @end) moved
  CROSS JOIN ledger row ON row.entry = moved.entry AND row.account <> @account AND row.debit + row.credit > 0`;

const DAYS = `
  SELECT DISTINCT date FROM ledger INDEXED BY ledger_by_account
  WHERE account = @account AND date BETWEEN @start AND @end ORDER BY date`;

export interface OtherSide {
  /** `ColumnsByDay`. */
  lines: JsonPart[];
  /** By how much they raised the account. */
  moved: number;
}

/** `fields` are in SQL, over the `row`, its `voucher` and its `account`. */
export function otherSide(
  database: BooksDatabase,
  account: string,
  period: Period,
  fields: Readonly<Record<string, string>>,
): OtherSide {
  const days = dayByDay<[lines: Uint8Array, moved: number]>(
    database,
    DAYS,
    `SELECT ${dayColumns(fields)}, coalesce(sum(row.credit - row.debit), 0)
     ${OTHER_SIDE}
     CROSS JOIN journal_master voucher ON voucher.entry = row.entry
     CROSS JOIN accounts_master account ON account.id = row.account`,
    { ...period, account },
  );
  return {
    lines: joinLists(days.map(([lines]) => lines)),
    moved: days.reduce((sum, [, moved]) => sum + moved, 0),
  };
}

export type DayMovement = [date: string, receipts: number, payments: number];

/** The sums of the same lines for each day that has any. */
export function otherSideByDay(database: BooksDatabase, account: string, period: Period): DayMovement[] {
  return tuples<DayMovement>(
    database,
    `SELECT moved.date, sum(row.credit), sum(row.debit) ${OTHER_SIDE} GROUP BY moved.date ORDER BY moved.date`,
    { ...period, account },
  );
}
