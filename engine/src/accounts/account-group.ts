import { type BooksDatabase, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';

/** The group's name as it is listed. An account keeps the group that it has, though it be listed no longer. */
export function knownGroup(database: BooksDatabase, typed: string, saved: string): string {
  const name = typed.trim();
  if (!name || name === saved) return name;
  const listed = value(database, 'SELECT name FROM account_groups WHERE name = ? COLLATE NOCASE', name);
  if (typeof listed === 'string') return listed;
  throw new Refusal(400, `${name} is not an account group.`);
}
