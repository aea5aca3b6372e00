import { type BooksDatabase, tuples, value } from '@zarvo/service/database';
import type { PartyQuery } from './figures/bill-party';

const PRESENT = {
  account: `SELECT id FROM accounts_master WHERE id = coalesce(
    (SELECT account FROM carried_records WHERE kind = 'account' AND record = @id), @id)`,
  item: `SELECT id FROM stock WHERE id = coalesce(
    (SELECT item FROM carried_records WHERE kind = 'item' AND record = @id), @id)`,
};

/** What these books call an account or item of last year's, which may have been merged since; null once it is gone. */
export function presentRecord(
  database: BooksDatabase,
  kind: keyof typeof PRESENT,
  id: string,
): string | null {
  return value<string>(database, PRESENT[kind], { id }) ?? null;
}

/**
 * What last year's books call these accounts or items: themselves, and what was merged into them since. Each of their ids
 * leads to the record that it is now; without any, all that were merged do.
 */
export function earlierRecords(
  database: BooksDatabase,
  kind: 'account' | 'item',
  present: readonly string[] = [],
): ReadonlyMap<string, string> {
  const merged = tuples<[earlier: string, present: string]>(
    database,
    `SELECT record, ${kind} FROM carried_records
     WHERE kind = '${kind}' AND ${kind} <> record AND (@ids = '[]' OR ${kind} IN (SELECT value FROM json_each(@ids)))`,
    { ids: JSON.stringify(present) },
  );
  return new Map([...present.map(id => [id, id] as const), ...merged]);
}

/** A party as last year's books know it. */
export function inLastYear<Party extends PartyQuery>(database: BooksDatabase, party: Party): Party {
  if (!party.account) return party;
  const accounts = earlierRecords(database, 'account', [party.account]);
  return { ...party, merged: [...accounts.keys()].filter(id => id !== party.account) };
}

/** A party as the next year's books know it, where it may have been merged; by no account once it is gone there. */
export function inNextYear<Party extends PartyQuery>(books: BooksDatabase, party: Party): Party {
  return party.account ? { ...party, account: presentRecord(books, 'account', party.account) ?? '' } : party;
}
