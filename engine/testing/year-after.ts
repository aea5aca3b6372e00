import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BooksDatabase } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { onTestFinished } from 'vitest';
import { makeNextYear } from '../src/next-year';

/** The books of the year after these, which may lie in memory. */
export function yearAfter(old: BooksDatabase): BooksDatabase {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-bills-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'old.db'), old.serialize());
  makeNextYear(join(folder, 'old.db'), join(folder, 'next.db'));
  const books = new Database(join(folder, 'next.db'));
  onTestFinished(() => void books.close());
  return books;
}
