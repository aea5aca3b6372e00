import { type Dirent, existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { isIdentifier } from '@zarvo/native-contract/identifier';
import { NEWER_BOOKS } from '@zarvo/native-contract/older-books';
import { OWN_COMPANIES_FILE } from '@zarvo/native-contract/own-companies';
import { type BooksDatabase, openReadOnly } from '@zarvo/service/database';
import { isMissingFile } from '@zarvo/service/safe-file';
import { storageTrouble } from '@zarvo/service/storage-refusal';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { noteFile, noteTrouble } from '../answers/read-files';
import { readHeader } from '../books-file';
import { companyValue } from '../company-value';
import { type Period, yearBounds } from '../figures/year-bounds';
import { SCHEMA_VERSION } from '../schema/steps';

// Every year on this computer lies at <store>/<year>/data.db. Others are read for one request at a time: their own
// engine may be writing to them, or replacing them as a whole. Whatever is looked at is noted, so that an answer is kept
// only until it changes.

export interface OtherBooks {
  /** The names of the two folders: the only thing that anybody may name them by. */
  path: string;
  file: string;
  company: string;
  year: Period;
  isHere: boolean;
  /** Why they can't be read; empty when they can. */
  error: string;
}

const BOOKS = 'data.db';
const RECORD = 'installation.json';

/** The books on this computer of this company, and of the others that the signed-in account owns. */
export function findBooks(database: BooksDatabase): OtherBooks[] {
  const place = placeOf(database);
  if (!place) return [];
  const own = ownCompanies(place);
  return foldersIn(place.root).flatMap(store => (own.has(store) ? yearsOf(place, store) : []));
}

/** Whether books, named by their path, may be read from within these, be they on this computer or not. */
export function mayRead(database: BooksDatabase, path: string): boolean {
  const place = placeOf(database);
  const [store = ''] = path.split('/');
  return place !== null && ownCompanies(place).has(store);
}

/** The years of the company whose books these are. */
export function findOwnYears(database: BooksDatabase): OtherBooks[] {
  const place = placeOf(database);
  return place ? yearsOf(place, place.store) : [];
}

interface Place {
  database: BooksDatabase;
  root: string;
  store: string;
  /** The folder of these books. */
  here: string;
}

/** None for books that weren't installed on a computer, such as those of a test. */
function placeOf(database: BooksDatabase): Place | null {
  const here = dirname(database.name);
  if (database.memory || !isInstalled(here)) return null;
  const company = dirname(here);
  return { database, root: dirname(company), store: basename(company), here };
}

/** Read each time, since companies come and go while these books are open. */
function ownCompanies({ root, store }: Place): Set<unknown> {
  const file = join(root, OWN_COMPANIES_FILE);
  noteFile(file);
  const known = existsSync(file) ? readJson(readFileSync(file, 'utf8')) : null;
  return new Set([store, ...(isRecord(known) && Array.isArray(known.companies) ? known.companies : [])]);
}

function yearsOf({ database, root, here }: Place, store: string): OtherBooks[] {
  return foldersIn(join(root, store)).flatMap(year => {
    const folder = join(root, store, year);
    const file = join(folder, BOOKS);
    const isHere = folder === here;
    if (!isHere) noteFile(file);
    if (!isInstalled(folder)) return [];
    return describeBooks(`${store}/${year}`, file, isHere ? database : null);
  });
}

/** Opens other books for reading, as long as `read` takes. */
export function readOtherBooks<Result>(file: string, read: (books: BooksDatabase) => Result): Result {
  // What is saved reaches the journal first.
  for (const path of [file, `${file}-wal`]) noteFile(path);
  const books = openReadOnly(file);
  try {
    return read(books);
  } finally {
    books.close();
  }
}

/** These books are read as they are open: a second opening could have to wait for what is being written to them. */
function describeBooks(path: string, file: string, here: BooksDatabase | null): OtherBooks {
  const unknown = { path, file, company: '', year: { start: '', end: '' }, isHere: here !== null };
  try {
    const known = here ? companyAndYear(here) : readOtherBooks(file, companyAndYear);
    return { ...unknown, ...known, error: schemaProblem(readHeader(file).schema) };
  } catch (error) {
    noteTrouble(file);
    const isBusy = storageTrouble(error) === 'busy';
    return {
      ...unknown,
      error: isBusy ? 'These books are in use. Try again in a moment.' : 'These books cannot be read.',
    };
  }
}

function companyAndYear(books: BooksDatabase): Pick<OtherBooks, 'company' | 'year'> {
  return {
    company: companyValue(books, 'name'),
    year: yearBounds(books),
  };
}

function schemaProblem(schema: number): string {
  if (schema === SCHEMA_VERSION) return '';
  return schema < SCHEMA_VERSION
    ? 'These books are from an earlier version. Open that year once, then come back.'
    : NEWER_BOOKS;
}

/** Without its record, a year is still being installed. */
function isInstalled(folder: string): boolean {
  noteFile(join(folder, RECORD));
  const files = entriesOf(folder).filter(entry => entry.isFile());
  return [BOOKS, RECORD].every(name => files.some(file => file.name === name));
}

/** Links aren't followed here either, so that nothing outside is ever read. */
function foldersIn(folder: string): string[] {
  noteFile(folder);
  return entriesOf(folder)
    .filter(entry => entry.isDirectory() && isIdentifier(entry.name))
    .map(entry => entry.name)
    .sort();
}

/** A folder that has gone since it was listed holds nothing: somebody has removed its year from this computer. */
function entriesOf(folder: string): Dirent[] {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch (error) {
    if (isMissingFile(error)) return [];
    throw error;
  }
}
