import { existsSync } from 'node:fs';
import { openReadOnly } from '@zarvo/service/database';
import { companyLock, isSamePin, keepLock, type Lock, readLock } from '../admin-lock/company-lock';
import { opensLock } from '../admin-lock/pin';
import { hasTables, isDamaged, isUnreadable } from '../backup/damage';
import { changeFetched } from './change-fetched';

/** Whether who has typed this may put a backup in place of the books. */
export async function mayReplace(books: string, typed: string): Promise<boolean> {
  const lock = replacedLock(books);
  return lock === null || opensLock(lock, typed);
}

/**
 * The admin lock of the books that a restore replaces. None where they are gone or damaged: a restore is the way out of
 * that, and the company's other years still know the lock.
 */
export function replacedLock(books: string): Lock | null {
  if (!existsSync(books)) return null;
  try {
    const database = openReadOnly(books);
    try {
      if (!hasTables(database)) return null;
      const lock = companyLock(database, new Date());
      return lock.pin && isDamaged(books) ? null : lock;
    } finally {
      database.close();
    }
  } catch (error) {
    if (isUnreadable(error)) return null;
    throw error;
  }
}

/** Whoever restores a backup from before the PIN would otherwise be rid of it. */
export function carryLock(lock: Lock, fetched: string): void {
  changeFetched(fetched, change => {
    const old = readLock(change.database);
    if (!isSamePin(old, lock) || old.changed !== lock.changed) keepLock(change, lock);
  });
}
