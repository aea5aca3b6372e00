import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { openReadOnly, value } from '@zarvo/service/database';
import { hasRoom } from '@zarvo/service/disk-room';
import Database from 'better-sqlite3';
import { expect, test, vi } from 'vitest';
import { newYear } from '../testing/test-engine';
import { openBooks, readableBooks } from './books-file';

vi.mock('@zarvo/service/disk-room', async original => ({
  ...(await original<typeof import('@zarvo/service/disk-room')>()),
  hasRoom: vi.fn(() => true),
}));

/** The books' file and whatever the database put beside it. */
function filesOf(file: string) {
  const folder = dirname(file);
  const names = readdirSync(folder).filter(name => name.startsWith('data.db'));
  return names.map(name => [name, readFileSync(join(folder, name)).toString('base64')]);
}

test('a copy that reading would leave traces beside is read from another one', () => {
  const file = join(newYear(), 'data.db');
  expect(readableBooks(file)).toBe(file);
  // In write-ahead mode, as the main device's own books are.
  openBooks(file).close();
  const before = filesOf(file);
  for (let time = 0; time < 2; time += 1) {
    const readable = readableBooks(file);
    expect(readable).not.toBe(file);
    const database = openReadOnly(readable);
    expect(value(database, 'SELECT count(*) FROM account_types')).toBeGreaterThan(10);
    database.close();
    expect(filesOf(file)).toEqual(before);
  }
});

test('books are not opened for writing where the disk has hardly any room', () => {
  const file = join(newYear(), 'data.db');
  const before = filesOf(file);
  vi.mocked(hasRoom).mockReturnValueOnce(false);
  expect(() => openBooks(file)).toThrow('less than 8 MB left');
  expect(filesOf(file)).toEqual(before);
});

test('books of a newer version are refused and left as they are', () => {
  const file = join(newYear(), 'data.db');
  const database = new Database(file);
  database.pragma('user_version = 99');
  database.close();
  const before = filesOf(file);
  expect(() => openBooks(file)).toThrow('newer version');
  expect(() => readableBooks(file)).toThrow('newer version');
  expect(filesOf(file)).toEqual(before);
});
