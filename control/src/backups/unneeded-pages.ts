import { once } from 'node:events';
import { dirname } from 'node:path';
import { Worker } from 'node:worker_threads';
import { type BooksDatabase, rows, run, value, values } from '@zarvo/service/database';
import { hasRoom } from '@zarvo/service/disk-room';
import { type ControlRecords, timeText } from '../control';
import type { Steps } from '../steps';
import { ROOM_WORKER } from '../worker-files';

/** Pages without a backup stay so long: any backup under way is recorded by then. */
const UNNEEDED_PAGES_STAY_MS = 24 * 3_600_000;

/** How much a step looks at, so that each takes some milliseconds. */
const PER_STEP = { places: 1024, pages: 64 };

/** Drops the page lists that no backup of the store names any more, and the pages that stand in none. */
export function* dropUnneededPages(control: ControlRecords, store: string): Steps<void> {
  const needed = values<number>(
    control.database,
    'SELECT page_list FROM backups WHERE ledger IN (SELECT id FROM ledgers WHERE store = ?)',
    store,
  );
  const before = timeText(control, -UNNEEDED_PAGES_STAY_MS);
  const shortened = control.pages.change(store, pages =>
    values<string>(
      pages,
      `DELETE FROM page_lists WHERE placed_at < ? AND number NOT IN (SELECT value FROM json_each(?))
         RETURNING ledger`,
      before,
      JSON.stringify(needed),
    ),
  );
  for (const ledger of new Set(shortened)) yield* freePages(control, store, ledger);
  for (let left = PER_STEP.pages; left === PER_STEP.pages; ) {
    yield;
    left = control.pages.change(store, pages => {
      const old =
        'DELETE FROM loose_pages WHERE page IN (SELECT page FROM loose_pages WHERE since < ? LIMIT ?)';
      const dropped = values<number>(pages, `${old} RETURNING page`, before, PER_STEP.pages);
      for (const page of dropped) run(pages, 'DELETE FROM pages WHERE number = ?', page);
      return dropped.length;
    });
  }
}

interface Place {
  place: number;
  first: number;
  next: number;
  page: number;
}

/** Drops pages that stood only in lists that are gone, at the places that have had several pages. */
function* freePages(control: ControlRecords, store: string, ledger: string): Steps<void> {
  let last = { place: -1, first: 0 };
  for (;;) {
    const ended = control.pages.change(store, pages => {
      const found = rows<Place>(
        pages,
        `SELECT place, first, next, page FROM page_places
           WHERE ledger = ? AND (place, first) > (?, ?) AND next IS NOT NULL ORDER BY place, first LIMIT ?`,
        ledger,
        last.place,
        last.first,
        PER_STEP.places,
      );
      for (const place of found) if (!isListed(pages, ledger, place)) freePage(control, pages, ledger, place);
      return found.at(-1);
    });
    if (!ended) return;
    last = ended;
    yield;
  }
}

function isListed(pages: BooksDatabase, ledger: string, { first, next }: Place): boolean {
  const sql = 'SELECT 1 FROM page_lists WHERE ledger = ? AND number >= ? AND number < ? LIMIT 1';
  return value(pages, sql, ledger, first, next) !== undefined;
}

function freePage(
  control: ControlRecords,
  pages: BooksDatabase,
  ledger: string,
  { place, first, page }: Place,
): void {
  run(pages, 'DELETE FROM page_places WHERE ledger = ? AND place = ? AND first = ?', ledger, place, first);
  run(
    pages,
    `INSERT OR IGNORE INTO loose_pages (page, since)
       SELECT @page, @now WHERE NOT EXISTS (SELECT 1 FROM page_places WHERE page = @page)`,
    { page, now: timeText(control) },
  );
}

/**
 * Files of an earlier version keep the room of what is dropped. Once that is most of such a file, it is written anew, and
 * gives room back by itself from then on.
 */
export async function shrinkOldFile(control: ControlRecords, store: string): Promise<void> {
  const file = control.pages.use(store, pages => {
    const tell = (what: string) => Number(pages.pragma(what, { simple: true }));
    const free = tell('freelist_count');
    const kept = tell('page_count') - free;
    if (tell('auto_vacuum') || free <= kept) return null;
    // What it keeps is on the disk twice more until it is done, and others go on meanwhile.
    return hasRoom(dirname(pages.name), 3 * kept * tell('page_size')) ? pages.name : null;
  });
  if (file) await once(new Worker(ROOM_WORKER, { workerData: file }), 'exit');
}
