import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { BooksDatabase } from '@zarvo/service/database';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';

/** What the desktop process has noted of the backup that these books began with. */
export interface BooksOrigin {
  /** Another one after each restore and with each main device; empty for books of earlier versions. */
  books: string;
  /** What the books before these took in later is missing here. Not a number where nothing is. */
  lostAfter: number;
  /** Whether another main device than the first one keeps the company's books. */
  hasMoved: boolean;
}

export function originOf(database: BooksDatabase): BooksOrigin {
  return readOrigin(dirname(database.name));
}

export function readOrigin(folder: string): BooksOrigin {
  const file = join(folder, 'installation.json');
  const record = existsSync(file) ? readJson(readFileSync(file, 'utf8')) : null;
  const { books, lostAfter, epoch } = isRecord(record) ? record : {};
  return {
    books: typeof books === 'string' ? books : '',
    lostAfter: Date.parse(String(lostAfter)),
    hasMoved: Number(epoch) > 1,
  };
}
