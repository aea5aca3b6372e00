/*
 * Shows when saves reach the database file itself and not just its journal. Each test gets a fresh
 * folder and database, saves rows of five million characters, reports each save to
 * `JournalFolding` and then counts the rows in a copy of the file.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BooksDatabase, openReadOnly, openWritable, run, value } from '@zarvo/service/database';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { JournalFolding } from './journal-folding';

let folder: string;
let database: BooksDatabase;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zarvo-journal-'));
  database = openWritable(join(folder, 'data.db'));
  database.exec('CREATE TABLE notes (text TEXT)');
  // Puts the new table into the file, so that the first copy can already be counted and holds 0
  // rows.
  database.pragma('wal_checkpoint(TRUNCATE)');
});

afterEach(() => {
  database.close();
  rmSync(folder, { recursive: true });
});

/** More than SQLite leaves in its journal by itself. */
const save = () => run(database, 'INSERT INTO notes VALUES (?)', 'x'.repeat(5_000_000));

/** What stands in the file itself. */
function folded(): number | undefined {
  const copy = join(folder, 'copy.db');
  // The journal is a file of its own and stays behind, so rows not yet folded are missing from the
  // copy.
  copyFileSync(join(folder, 'data.db'), copy);
  const books = openReadOnly(copy);
  const count = value<number>(books, 'SELECT count(*) FROM notes');
  books.close();
  return count;
}

test('the journal waits for a pause between saves', async () => {
  const folding = new JournalFolding(database, { pauseMs: 20, longestMs: 60_000 });
  for (let count = 0; count < 3; count += 1) {
    save();
    folding.saved();
  }
  expect(folded()).toBe(0);
  await expect.poll(folded).toBe(3);
});

test('where no pause comes, it waits no longer than it may', async () => {
  // With a minute as pause, only the limit of 20 ms can bring the fold within the poll's time.
  const folding = new JournalFolding(database, { pauseMs: 60_000, longestMs: 20 });
  save();
  folding.saved();
  await expect.poll(folded).toBe(1);
});
