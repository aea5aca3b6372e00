import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { cashParts, MOVES_CASH } from './cash-parts';
import { dayByDay, dayColumns, type JsonPart, joinLists } from './written-json';
import type { Period } from './year-bounds';

// The lines of a cash book are the rows that its account was moved for, each with its part of that money: a journal may
// move much else besides. Together they are what the account itself moved by.

const PARTS = cashParts(MOVES_CASH);

const DAYS = `
  SELECT DISTINCT date FROM ledger INDEXED BY ledger_by_account
  WHERE account = @account AND date BETWEEN @start AND @end ORDER BY date`;

export interface OtherSide {
  /** `ColumnsByDay`. */
  lines: JsonPart[];
  /** By how much they raised the account. */
  moved: number;
}

/** `fields` are in SQL, over the `row` with its `receipt` and `payment`, its `voucher` and its `account`. */
export function otherSide(
  database: BooksDatabase,
  account: string,
  period: Period,
  fields: Readonly<Record<string, string>>,
): OtherSide {
  const days = dayByDay<[lines: Uint8Array, moved: number]>(
    database,
    DAYS,
    `${PARTS}
     SELECT ${dayColumns(fields)}, coalesce(sum(row.receipt - row.payment), 0)
     FROM part row
     CROSS JOIN journal_master voucher ON voucher.entry = row.entry
     CROSS JOIN accounts_master account ON account.id = row.account
     WHERE row.receipt + row.payment > 0`,
    { ...period, account, cash: JSON.stringify([account]) },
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
    `${PARTS}
     SELECT date, sum(receipt), sum(payment) FROM part WHERE receipt + payment > 0 GROUP BY date ORDER BY date`,
    { ...period, cash: JSON.stringify([account]) },
  );
}
