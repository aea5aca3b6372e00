import type { OpeningDifference } from '@zarvo/native-contract/books/next-year/last-year';
import type { BooksDatabase } from '@zarvo/service/database';
import { readSetting, writeSetting } from '../settings';
import type { Change } from '../writing/change';

/** What these books know of the year before them. */
export interface FollowedYear {
  /** The kinds of records that they know to have got; none in a year that an earlier version made. */
  kinds: readonly string[];
  /** What the user is asked about before such a year follows; `question` is where the answer stands. */
  question: 'none' | 'open' | 'no';
  differences: readonly OpeningDifference[];
  /** What came over late and should be looked at. */
  notices: readonly string[];
}

const KEY = 'followed_year';
const UNKNOWN: FollowedYear = { kinds: [], question: 'none', differences: [], notices: [] };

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
