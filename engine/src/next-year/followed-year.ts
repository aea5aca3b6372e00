import type { OpeningDifference } from '@zarvo/native-contract/books/next-year/last-year';
import type { BooksDatabase } from '@zarvo/service/database';
import { readSetting, writeSetting } from '../settings';
import type { Change } from '../writing/change';

/** What these books know of the year before them. */
export interface FollowedYear {
  /** The kinds of records that these books know to have got; none in a year that an earlier version made. */
  kinds: readonly string[];
  /**
   * The question whether a year of an earlier version is to follow: open, or answered with no. `differences` is what
   * would change.
   */
  question: 'none' | 'open' | 'no';
  differences: readonly OpeningDifference[];
  /** What came over and should be looked at, until somebody has read it. */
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

const MOST_NOTICES = 100;

/** Keeps for the user of these books what came over and should be looked at. */
export function keepNotices(change: Change, told: readonly string[]): void {
  const { notices } = followedYear(change.database);
  noteFollowedYear(change, { notices: [...new Set([...notices, ...told])].slice(-MOST_NOTICES) });
}

/** Begins anew in a new year, which got this setting from the one before: there it tells of yet another year. */
export function forgetFollowedYear(change: Change): void {
  writeSetting(change, KEY, UNKNOWN);
}
