/*
 * Writes the old books to a file, has `makeNextYear` make the next year's file beside it, and
 * loads that one into memory.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BooksDatabase } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { makeNextYear } from '../src/next-year';

/** The books of the year after others, both in memory. */
export function nextBooks(old: BooksDatabase): BooksDatabase {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-next-'));
  try {
    writeFileSync(join(folder, 'old.db'), old.serialize());
    makeNextYear(join(folder, 'old.db'), join(folder, 'next.db'));
    return new Database(readFileSync(join(folder, 'next.db')));
  } finally {
    // Runs after a failure too; the returned database was built from a buffer, so it doesn't need
    // the folder.
    rmSync(folder, { recursive: true });
  }
}
