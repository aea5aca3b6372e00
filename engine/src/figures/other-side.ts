import { type BooksDatabase, row, tuples } from '@zarvo/service/database';
import type { Period } from './year-bounds';

// The lines of a cash or bank book are the rows of the other accounts in every entry that moves this one. Their
// credits brought it money and their debits took some: together they are what the account itself moved by.

const OTHER_SIDE = `
  FROM (SELECT DISTINCT date, entry FROM ledger INDEXED BY ledger_by_account
        WHERE account = @account AND date BETWEEN @start AND @end) moved
  CROSS JOIN ledger row ON row.entry = moved.entry AND row.account <> @account AND row.debit + row.credit > 0`;

export interface OtherSide {
  /** A JSON list. */
  lines: string;
  /** By how much they raised the account. */
  moved: number;
}

/**
 * A book of a year has more lines than this process could build in time, so the database writes them as JSON:
 * `fields` are in SQL, over the `row`, its `voucher` and its `account`.
 */
export function otherSide(
  database: BooksDatabase,
  account: string,
  period: Period,
  fields: Readonly<Record<string, string>>,
): OtherSide {
  const record = Object.entries(fields).map(([name, sql]) => `'${name}', ${sql}`);
  const found = row<OtherSide>(
    database,
    `SELECT json_group_array(json_object(${record.join(', ')})) AS lines,
       coalesce(sum(row.credit - row.debit), 0) AS moved
     ${OTHER_SIDE}
     CROSS JOIN journal_master voucher ON voucher.entry = row.entry
     CROSS JOIN accounts_master account ON account.id = row.account`,
    { ...period, account },
  );
  return found ?? { lines: '[]', moved: 0 };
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
