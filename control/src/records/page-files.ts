import { existsSync, mkdirSync, readdirSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { PAGES_MISSING } from '@zarvo/native-contract/control/backups';
import { type BooksDatabase, commitUnsynced, openWritable, run, values } from '@zarvo/service/database';
import { discardSync } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { shopsWithOpenFiles } from '../open-files';
import { isDamage } from './damage';
import { fileAt, isPutAside, pagesFile, putAside } from './file-place';
import { JournalFolding } from './journal-folding';

interface PageFilesOptions {
  /** The folder of everything that the service keeps. */
  folder: string;
  /** The database of accounts and of the list of backups. */
  records: BooksDatabase;
  busyPatienceMs: number;
  mostOpen?: number;
}

interface OpenFile {
  database: BooksDatabase;
  place: string;
}

const SCHEMA = `
CREATE TABLE pages (
  number INTEGER PRIMARY KEY AUTOINCREMENT,
  digest BLOB NOT NULL UNIQUE,
  bytes BLOB NOT NULL
) STRICT;

-- What the disk has changed. Backups that name such a page are refused until a device has sent it again, and it has its
-- number back.
CREATE TABLE lost_pages (
  digest BLOB PRIMARY KEY,
  number INTEGER NOT NULL
) STRICT, WITHOUT ROWID;

-- One for each backup, in their order. A backup's line in the records is written after its list.
CREATE TABLE page_lists (
  number INTEGER PRIMARY KEY AUTOINCREMENT,
  ledger TEXT NOT NULL,
  placed_at TEXT NOT NULL
) STRICT;
CREATE INDEX lists_by_ledger ON page_lists (ledger, number);

-- Which page stands at which place of a year's file, from the list "first" on and up to before the list "next" (none:
-- still). A backup adds rows only for what has changed, where a list of its own would repeat them all.
CREATE TABLE page_places (
  ledger TEXT NOT NULL,
  place INTEGER NOT NULL,
  first INTEGER NOT NULL,
  next INTEGER,
  page INTEGER NOT NULL,
  digest BLOB NOT NULL,
  PRIMARY KEY (ledger, place, first)
) STRICT, WITHOUT ROWID;
CREATE INDEX places_by_page ON page_places (page);
-- Compared with each backup that comes, without a look at all the others or at the pages themselves.
CREATE INDEX newest_places ON page_places (ledger, place, digest) WHERE next IS NULL;

-- Pages in no list: sent for one that is still to come, or left over from those that were thinned out.
CREATE TABLE loose_pages (
  page INTEGER PRIMARY KEY,
  since TEXT NOT NULL
) STRICT;
`;

/**
 * The pages of each company's backups, in a file of its own: a bad place on the disk costs one company its restore
 * points, and nobody his account. Files are opened when they are used.
 */
export class PageFiles {
  readonly #options: Required<PageFilesOptions>;
  /** The open files; the one used last comes last. */
  readonly #open = new Map<string, OpenFile>();
  readonly #folding = new JournalFolding();

  constructor(options: PageFilesOptions) {
    this.#options = { mostOpen: shopsWithOpenFiles(), ...options };
  }

  /**
   * Works with the pages of a company. Where their file turns out to be damaged, a new one takes its place; devices
   * answer the refusal by sending their pages again.
   */
  use<Result>(store: string, work: (pages: BooksDatabase) => Result): Result {
    try {
      return work(this.#find(store));
    } catch (error) {
      if (!isDamage(error)) throw error;
      console.error(`The pages of the backups of company ${store} are damaged:`, error);
      this.#close(store);
      putAside(pagesFile(this.#options.folder, store));
      this.#find(store);
      throw pagesMissing();
    }
  }

  /** Changes a company's pages: all of it or nothing. */
  change<Result>(store: string, work: (pages: BooksDatabase) => Result): Result {
    return this.#fold(store, pages => pages.transaction(() => work(pages)).immediate());
  }

  /** Makes a change that can be sent again: it is on the disk only once the next other change is. */
  changeUnsynced<Result>(store: string, work: (pages: BooksDatabase) => Result): Result {
    return this.#fold(store, pages =>
      commitUnsynced(pages, () => pages.transaction(() => work(pages)).immediate()),
    );
  }

  /** Takes backups from the list whose file is gone. */
  forgetLost(): void {
    const stores = values<string>(
      this.#options.records,
      'SELECT id FROM stores WHERE id IN (SELECT store FROM ledgers JOIN backups ON ledger = ledgers.id)',
    );
    const lost = stores.filter(store => !fileAt(pagesFile(this.#options.folder, store)));
    for (const store of lost) this.use(store, () => undefined);
  }

  /**
   * Deletes damaged files that were put aside so long ago: they are nobody's hope any more, and as large as all backups
   * of a company.
   */
  forgetPutAside(before: number): void {
    const folder = dirname(pagesFile(this.#options.folder, ''));
    if (!existsSync(folder)) return;
    for (const name of readdirSync(folder).filter(isPutAside)) {
      const file = join(folder, name);
      if (statSync(file).ctimeMs < before) discardSync(file);
    }
  }

  close(): void {
    this.#folding.close();
    for (const store of [...this.#open.keys()]) this.#close(store);
  }

  #fold<Result>(store: string, change: (pages: BooksDatabase) => Result): Result {
    return this.use(store, pages => {
      const result = change(pages);
      this.#folding.changed(pages);
      return result;
    });
  }

  #find(store: string): BooksDatabase {
    const file = pagesFile(this.#options.folder, store);
    const known = this.#open.get(store);
    this.#open.delete(store);
    if (known && known.place === fileAt(file)) {
      this.#open.set(store, known);
      return known.database;
    }
    // The open file was taken away, or another one lies in its place now.
    known?.database.close();
    const [oldest] = this.#open.keys();
    if (oldest !== undefined && this.#open.size >= this.#options.mostOpen) this.#close(oldest);
    const database = openPages(file, this.#options.busyPatienceMs);
    this.#folding.begin(database);
    this.#open.set(store, { database, place: fileAt(file) });
    this.#forgetWithoutPages(store, database);
    return database;
  }

  /**
   * Takes backups from the list whose pages are missing. A file may have lost them, with its journal or altogether, so
   * it is looked at before anybody relies on it.
   */
  #forgetWithoutPages(store: string, pages: BooksDatabase): void {
    const { records } = this.#options;
    const ofStore = 'ledger IN (SELECT id FROM ledgers WHERE store = ?)';
    const named = values<number>(records, `SELECT page_list FROM backups WHERE ${ofStore}`, store);
    const there = new Set(values<number>(pages, 'SELECT number FROM page_lists'));
    const lost = named.filter(list => !there.has(list));
    if (lost.length === 0) return;
    console.error(`${lost.length} backups of company ${store} have lost their pages and leave the list.`);
    run(
      records,
      `DELETE FROM backups WHERE ${ofStore} AND page_list IN (SELECT value FROM json_each(?))`,
      store,
      JSON.stringify(lost),
    );
  }

  #close(store: string): void {
    this.#open.get(store)?.database.close();
    this.#open.delete(store);
  }
}

export function openPages(file: string, busyPatienceMs: number): BooksDatabase {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const database = openWritable(file, busyPatienceMs);
  try {
    // Each database gets a small cache: hundreds of them are open at once, and the system keeps in memory what is asked
    // for often.
    database.pragma('cache_size = -1024');
    const isNew = () => database.pragma('user_version', { simple: true }) === 0;
    if (isNew()) {
      // What is dropped later gives its room back to the disk, since other companies may need it.
      database.pragma('auto_vacuum = FULL');
      database.exec('VACUUM');
      database
        .transaction(() => {
          // A command of the service may have made the tables meanwhile.
          if (!isNew()) return;
          database.exec(SCHEMA);
          database.pragma('user_version = 1');
        })
        .immediate();
    }
    return database;
  } catch (error) {
    database.close();
    throw error;
  }
}

export function pagesMissing(): Refusal {
  return new Refusal(409, 'The service lacks pages of this backup. Back up again.', PAGES_MISSING);
}
