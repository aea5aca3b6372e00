import { type BooksDatabase, value } from '@zarvo/service/database';
import type { Change } from './writing/change';

/** A setting of these books, as it was written; null while there is none. */
export function readSetting<Value>(database: BooksDatabase, key: string): Value | null {
  const text = value(database, 'SELECT value FROM settings WHERE key = ?', key);
  return typeof text === 'string' ? JSON.parse(text) : null;
}

export function writeSetting(change: Change, key: string, value: unknown): void {
  change.put('settings', key, { value: JSON.stringify(value) });
}
