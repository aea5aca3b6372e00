import type { BooksDatabase } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { fillSampleBooks, type SampleBooks, SMALL_YEAR, type YearSize } from './sample-books';

/** Parties, items and books, but no document yet. */
const NO_DOCUMENTS: YearSize = {
  ...SMALL_YEAR,
  accounts: 24,
  bills: 0,
  vouchers: 0,
  goodsEntries: 0,
  adjustments: 0,
};

/** Books in memory, for a test that writes the documents it is about. */
export function openSample(
  size: YearSize = NO_DOCUMENTS,
  seed = 1,
): SampleBooks & { database: BooksDatabase } {
  const database = new Database(':memory:');
  return { database, ...fillSampleBooks(database, size, seed) };
}
