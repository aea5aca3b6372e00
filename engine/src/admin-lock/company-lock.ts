import type { BooksDatabase } from '@zarvo/service/database';
import { indianTime } from '@zarvo/values/indian-time';
import { type Period, yearBounds } from '../figures/year-bounds';
import { findOwnYears, readOtherBooks } from '../other-books/other-books';
import { readSetting, writeSetting } from '../settings';
import { Change } from '../writing/change';
import type { Unlocks } from '../writing/unlocks';

// A company has one PIN. Each of its years keeps it with the time of its last change, also that of its removal, and
// the latest of them holds: a year that was closed meanwhile, or comes back from a backup, takes it over.

const LOCK = 'admin_lock';
const CHANGED = 'admin_lock_changed';

/** Both as hashes. */
export interface KeptPin {
  pin: string;
  recovery: string;
}

export interface Lock {
  /** Null while there is none, or once it was removed. */
  pin: KeptPin | null;
  /** In milliseconds; 0 from when each year had a lock of its own. */
  changed: number;
}

interface LockContext {
  database: BooksDatabase;
  unlocks: Unlocks;
  now: Date;
}

/** Takes over the lock that holds, and ends the unlocks of another one. */
export function followCompanyLock({ database, unlocks, now }: LockContext): Lock {
  const own = readLock(database);
  const lock = companyLock(database, now);
  if (isSamePin(own, lock) && own.changed === lock.changed) return lock;
  if (!isSamePin(own, lock)) unlocks.endAll();
  // A copy is only read, and asks nobody for a PIN.
  if (!database.readonly) keepLock(new Change(database), lock);
  return lock;
}

/** The lock that holds for the company, as far as its years on this computer know. */
export function companyLock(database: BooksDatabase, now: Date): Lock {
  const own = { ...readLock(database), year: yearBounds(database) };
  const locks = [own, ...locksOfOtherYears(database)];
  const latest = locks.reduce((found, lock) => (lock.changed > found.changed ? lock : found));
  if (latest.changed) return lockOf(latest);
  // The years may differ. Nobody gets a PIN that he doesn't use: only that of the present year goes into the others.
  const today = indianTime(now).slice(0, 10);
  const present = locks.find(({ year }) => year.start <= today && today <= year.end);
  return present?.pin ? { pin: present.pin, changed: now.getTime() } : lockOf(own);
}

export function keepLock(change: Change, { pin, changed }: Lock): void {
  writeSetting(change, LOCK, pin);
  writeSetting(change, CHANGED, changed);
}

/** A change of the lock is later than any that is known, whatever the clock says. */
export function changeLock(change: Change, pin: KeptPin | null, now: Date): void {
  const { changed } = companyLock(change.database, now);
  keepLock(change, { pin, changed: Math.max(now.getTime(), changed + 1) });
}

export function readLock(database: BooksDatabase): Lock {
  return {
    pin: readSetting<KeptPin>(database, LOCK),
    changed: readSetting<number>(database, CHANGED) ?? 0,
  };
}

export function isSamePin(one: Lock, other: Lock): boolean {
  return one.pin?.pin === other.pin?.pin;
}

interface YearLock extends Lock {
  year: Period;
}

const lockOf = ({ pin, changed }: YearLock): Lock => ({ pin, changed });

/** A year that can't be read now has no say. */
function locksOfOtherYears(database: BooksDatabase): YearLock[] {
  return findOwnYears(database).flatMap(({ isHere, file, year }) => {
    if (isHere || !year.start) return [];
    try {
      return [{ ...readOtherBooks(file, readLock), year }];
    } catch {
      return [];
    }
  });
}
