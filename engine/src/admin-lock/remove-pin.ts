import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { type BooksDatabase, openReadOnly, openWritable } from '@zarvo/service/database';
import { lockFolder } from '@zarvo/service/folder-lock';
import { Refusal } from '@zarvo/service/refusal';
import { yearSpan } from '@zarvo/values/months';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { companyValue } from '../company-value';
import { yearBounds } from '../figures/year-bounds';
import { Change } from '../writing/change';
import { keepLock, type Lock, readLock } from './company-lock';

// A forgotten PIN is removed by whoever looks after the computer that keeps the books, while none of them is open.

interface KeptYear {
  file: string;
  company: string;
  place: string;
  /** 2025-26 */
  name: string;
  lock: Lock;
  /** The main device's own; others are mere copies of a backup. */
  isWritable: boolean;
}

/** A line for each company whose books lie in this folder of all companies. */
export function listLocks(root: string): string[] {
  const lines = foldersIn(root).flatMap(store => {
    const years = keptYears(join(root, store));
    const newest = years.at(-1);
    if (!newest) return [];
    const has = latestLock(years).pin ? 'has an admin PIN' : 'has no admin PIN';
    const names = years.map(({ name }) => name).join(', ');
    return [`--store ${store}  ${newest.company}, ${newest.place}: ${names}; ${has}`];
  });
  if (!lines.length) return ['This computer keeps no books that can be read.'];
  return [...lines, 'Name one of them to remove its PIN.'];
}

/** A removal is a change like any other: later than all before, it holds also against an older backup. */
export async function removePin(root: string, store: string, now = Date.now()): Promise<string[]> {
  const years = foldersIn(root).includes(store) ? keptYears(join(root, store)) : [];
  const newest = years.at(-1);
  if (!newest) throw new Refusal(404, 'This computer keeps no books of a company with this id.');
  const own = years.filter(({ isWritable }) => isWritable);
  const changed = Math.max(now, latestLock(years).changed + 1);
  const locks = await lockAll(own);
  try {
    for (const { file } of own) {
      const database = openWritable(file);
      try {
        database.transaction(() => keepLock(new Change(database), { pin: null, changed }))();
      } finally {
        database.close();
      }
    }
  } finally {
    for (const lock of locks) lock.release();
  }
  return [
    `${newest.company} has no admin PIN any more, in ${own.map(({ name }) => name).join(', ')}.`,
    'Anyone can change and delete saved work until a new one is set in Admin Lock.',
  ];
}

async function lockAll(years: readonly KeptYear[]): Promise<{ release(): void }[]> {
  const locks: { release(): void }[] = [];
  try {
    for (const { file } of years) locks.push(await lockFolder(dirname(file), 0));
    return locks;
  } catch (error) {
    for (const lock of locks) lock.release();
    if (error instanceof Refusal) throw new Refusal(409, 'Close Zarvo on this computer first.');
    throw error;
  }
}

/** By their dates. None where this computer only has copies; those that can't be read are left out. */
function keptYears(company: string): KeptYear[] {
  const years = foldersIn(company).flatMap(year => {
    const file = join(company, year, 'data.db');
    const record = join(company, year, 'installation.json');
    if (!existsSync(file) || !existsSync(record)) return [];
    const installed = readJson(readFileSync(record, 'utf8'));
    const isWritable = !(isRecord(installed) && installed.writable === false);
    try {
      const books = openReadOnly(file);
      try {
        return [{ file, isWritable, ...describe(books) }];
      } finally {
        books.close();
      }
    } catch {
      return [];
    }
  });
  if (!years.some(({ isWritable }) => isWritable)) return [];
  return years.toSorted((one, other) => one.name.localeCompare(other.name));
}

function describe(books: BooksDatabase): Omit<KeptYear, 'file' | 'isWritable'> {
  const { start, end } = yearBounds(books);
  return {
    company: companyValue(books, 'name'),
    place: companyValue(books, 'place'),
    name: yearSpan(start, end),
    lock: readLock(books),
  };
}

function latestLock(years: readonly KeptYear[]): Lock {
  // From before there was one lock for all, each may have its own.
  const locks = years.map(({ lock }) => lock).toSorted((one, other) => other.changed - one.changed);
  return locks.find(({ pin, changed }) => pin || changed) ?? { pin: null, changed: 0 };
}

function foldersIn(folder: string): string[] {
  if (!existsSync(folder)) return [];
  return readdirSync(folder, { withFileTypes: true })
    .filter(entry => entry.isDirectory())
    .map(({ name }) => name);
}
