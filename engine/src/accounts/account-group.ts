import { type BooksDatabase, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { singleSpaced } from '@zarvo/values/format';

/**
 * The group's name as it is listed, however many blanks stand between its words. An account keeps the group that it
 * has, though it be listed no longer.
 */
export function knownGroup(database: BooksDatabase, typed: string, saved: string): string {
  const name = typed.trim();
  if (!name || name === saved) return name;
  const listed = values<string>(database, 'SELECT name FROM account_groups');
  const same = [...listed, saved].filter(other => groupNameForm(other) === groupNameForm(name));
  const known = same.find(other => other === name) ?? same[0];
  if (known === undefined) throw new Refusal(400, `${name} is not an account group.`);
  return known;
}

/** What names of groups are told apart by. */
export function groupNameForm(name: string): string {
  return singleSpaced(name).toLowerCase();
}
