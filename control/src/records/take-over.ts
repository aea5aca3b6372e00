import { open } from 'node:fs/promises';
import { setImmediate as othersTurn } from 'node:timers/promises';
import { type BooksDatabase, openWritable, run, value, values } from '@zarvo/service/database';
import { allTables, hasPages, openControlDatabase } from '../schema';
import { carryRecords } from './carry-records';
import { isDamage } from './damage';
import { beginFile, fileAt, pagesFile, putInPlace, recordsFile } from './file-place';
import { openPages } from './page-files';

// Older versions kept the pages of all backups among the records.

interface OldRecords {
  folder: string;
  busyPatienceMs: number;
  signal: AbortSignal;
}

/** A step carries so many pages, or places of them, and others get their turn between two steps. */
const PAGES_PER_STEP = 512;
const PLACES_PER_STEP = 10_000;

/**
 * Tables that aren't taken over: the new records have a state of their own, and older versions noted sign-ins of
 * devices that nobody had proved.
 */
const LEFT_BEHIND = ['records_state', 'device_sign_ins'];

/**
 * Gives each company's pages a file of their own. The old file stays until everything is taken out of it; ended in the
 * middle, this goes on with the companies that are still to come.
 */
export async function takeOverPages({ folder, busyPatienceMs, signal }: OldRecords): Promise<void> {
  const file = recordsFile(folder);
  const stores = storesWithPages(file);
  if (!stores) return;
  console.error(`The backups of ${stores.length} companies get files of their own. This takes a while.`);
  for (const store of stores) {
    const target = pagesFile(folder, store);
    if (!fileAt(target)) await takePages({ from: file, store, target, busyPatienceMs, signal });
  }
  const made = beginFile(file);
  const records = openControlDatabase(made, busyPatienceMs);
  try {
    const tables = allTables(records).filter(table => !LEFT_BEHIND.includes(table));
    await carryRecords(records, { from: file, tables, signal });
    records.exec('UPDATE backups SET page_list = number');
  } finally {
    records.close();
  }
  putInPlace(made, file);
  console.error('The backups have their files.');
}

/** The companies whose pages lie among the records; null where the records are of this version, missing or damaged. */
function storesWithPages(file: string): string[] | null {
  if (!fileAt(file)) return null;
  try {
    const records = openWritable(file);
    try {
      return hasPages(records) ? values<string>(records, 'SELECT id FROM stores') : null;
    } finally {
      records.close();
    }
  } catch (error) {
    if (isDamage(error)) return null;
    throw error;
  }
}

interface TakenPages {
  from: string;
  store: string;
  target: string;
  busyPatienceMs: number;
  signal: AbortSignal;
}

async function takePages({ store, target, ...taken }: TakenPages): Promise<void> {
  const made = beginFile(target);
  try {
    await fillPages({ store, target: made, ...taken });
    const handle = await open(made, 'r+');
    await handle.sync().finally(() => handle.close());
    putInPlace(made, target);
  } catch (error) {
    beginFile(target);
    if (!isDamage(error)) throw error;
    // What can't be read any more is no backup; the main device makes a new one.
    console.error(`The backups of company ${store} are damaged:`, error);
  }
}

async function fillPages({ from, store, target, busyPatienceMs, signal }: TakenPages): Promise<void> {
  const pages = openPages(target, busyPatienceMs);
  try {
    // The file is synced once, as a whole.
    pages.pragma('synchronous = OFF');
    run(pages, 'ATTACH ? AS source', from);
    await copyPages(pages, store, signal);
    for (const ledger of values<string>(pages, 'SELECT id FROM source.ledgers WHERE store = ?', store)) {
      await copyPlaces(pages, ledger, signal);
    }
    run(
      pages,
      `INSERT INTO loose_pages (page, since)
         SELECT number, ? FROM main.pages WHERE number NOT IN (SELECT page FROM main.page_places)`,
      new Date().toISOString(),
    );
  } finally {
    pages.close();
  }
}

async function copyPages(pages: BooksDatabase, store: string, signal: AbortSignal): Promise<void> {
  for (;;) {
    const { changes } = run(
      pages,
      `INSERT INTO main.pages (number, digest, bytes)
         SELECT number, digest, bytes FROM source.pages
         WHERE store = ? AND digest > (SELECT coalesce(max(digest), x'') FROM main.pages)
         ORDER BY digest LIMIT ${PAGES_PER_STEP}`,
      store,
    );
    if (changes === 0) return;
    await othersTurn(null, { signal });
  }
}

async function copyPlaces(pages: BooksDatabase, ledger: string, signal: AbortSignal): Promise<void> {
  run(
    pages,
    `INSERT INTO main.page_lists (number, ledger, placed_at)
       SELECT number, ledger, captured_at FROM source.backups WHERE ledger = ?`,
    ledger,
  );
  const last = value<number>(pages, 'SELECT max(place) FROM source.page_places WHERE ledger = ?', ledger);
  for (let place = 0; place <= (last ?? -1); place += PLACES_PER_STEP) {
    run(
      pages,
      `INSERT INTO main.page_places (ledger, place, first, next, page, digest)
         SELECT ledger, place, first, next, page, digest FROM source.page_places JOIN source.pages ON number = page
         WHERE ledger = ? AND place >= ? AND place < ?`,
      ledger,
      place,
      place + PLACES_PER_STEP,
    );
    await othersTurn(null, { signal });
  }
}
