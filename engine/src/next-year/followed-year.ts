import type { BooksDatabase } from '@zarvo/service/database';
import type { Change } from '../change';
import { readSetting, writeSetting } from '../settings';

/** What these books know of the year before them. */
export interface FollowedYear {
  /** The kinds of records that they know to have got; none in a year that an earlier version made. */
  kinds: readonly string[];
}

const KEY = 'followed_year';
const UNKNOWN: FollowedYear = { kinds: [] };

export function followedYear(database: BooksDatabase): FollowedYear {
  return { ...UNKNOWN, ...readSetting<Partial<FollowedYear>>(database, KEY) };
}

export function noteFollowedYear(change: Change, news: Partial<FollowedYear>): void {
  writeSetting(change, KEY, { ...followedYear(change.database), ...news });
}

/** A new year gets the settings of the one before, which says this of yet another. */
export function forgetFollowedYear(change: Change): void {
  writeSetting(change, KEY, UNKNOWN);
}
