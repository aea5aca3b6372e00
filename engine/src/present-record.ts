import { type BooksDatabase, value } from '@zarvo/service/database';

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
