import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { newYear } from '../../testing/test-engine';
import { openBooks } from '../books-file';
import { copySnapshot, takeSnapshot } from './snapshot';

test('books taken from memory are those of a copy, byte for byte, and leave nothing on the disk', async () => {
  const folder = newYear();
  const [books, scratch, copied] = ['data.db', 'scratch.db', 'copied.db'].map(name => join(folder, name));
  if (!books || !scratch || !copied) throw new Error('There is no folder.');
  const older = new Database(books);
  for (const table of ['a', 'b', 'c']) older.exec(`CREATE TABLE ${table} (what TEXT)`);
  older.close();
  const database = openBooks(books);
  for (const change of ['CREATE TABLE trial (what TEXT)', "INSERT INTO trial VALUES ('urea')"]) {
    database.exec(change);
    const { readPages, ...snapshot } = await takeSnapshot(books, scratch);
    expect(existsSync(scratch)).toBe(false);
    const { readPages: readCopied, ...copy } = await copySnapshot(books, copied);
    expect(snapshot).toEqual(copy);
    const all = Array.from({ length: copy.size / 4096 }, (_, place) => place);
    expect((await readPages(all)).equals(readFileSync(copied))).toBe(true);
    expect((await readCopied(all)).equals(readFileSync(copied))).toBe(true);
  }
  database.close();
});
