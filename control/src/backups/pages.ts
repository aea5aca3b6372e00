import { hash } from 'node:crypto';
import { dirname } from 'node:path';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES } from '@zarvo/native-contract/control/backups';
import { type BooksDatabase, run, SqliteError, value, values } from '@zarvo/service/database';
import { hasRoom } from '@zarvo/service/disk-room';
import { Refusal } from '@zarvo/service/refusal';
import { type ControlRecords, timeText } from '../control';
import { pagesMissing } from '../records/page-files';
import type { Steps } from '../steps';

// Pages are kept once a store, whichever of its backups hold them, and never shared between stores: the digest of
// somebody else's page opens nothing.

export const DAMAGED_BACKUP = 'This backup is damaged. Open another one.';

/** How many pages a step works on, so that each takes some milliseconds. */
const PER_STEP = { lookedUp: 1024, read: 256, kept: 512, compared: 8192, placed: 512 };

/** Moves the digests of pages that are missing to the beginning of the list, and answers that part: a list may be long. */
export function* findMissingPages(
  control: ControlRecords,
  store: string,
  digests: Uint8Array,
): Steps<Uint8Array> {
  let end = 0;
  for (const step of slices(digests, PER_STEP.lookedUp * DIGEST_BYTES, DIGEST_BYTES)) {
    control.pages.use(store, pages => {
      const known = pages.prepare('SELECT 1 FROM pages WHERE digest = ?');
      for (const digest of slices(step, DIGEST_BYTES)) {
        if (known.get(digest)) continue;
        digests.set(digest, end);
        end += DIGEST_BYTES;
      }
    });
    yield;
  }
  return digests.subarray(0, end);
}

/**
 * Keeps pages for a backup that is still to come, and answers their page list. They reach the disk with that list, at
 * the latest: after a power cut the device is asked for them again. `leftBytes` of the disk stay free.
 */
export function* keepPages(
  control: ControlRecords,
  store: string,
  bytes: Uint8Array,
  leftBytes = 0,
): Steps<Buffer> {
  const digests: Buffer[] = [];
  for (const step of slices(bytes, PER_STEP.kept * BACKUP_PAGE_BYTES, BACKUP_PAGE_BYTES)) {
    requireRoom(control, leftBytes);
    control.pages.changeUnsynced(store, pages => {
      const keep = pages.prepare(
        `INSERT OR IGNORE INTO pages (number, digest, bytes)
           VALUES ((SELECT number FROM lost_pages WHERE digest = @digest), @digest, @page)`,
      );
      const find = pages.prepare('DELETE FROM lost_pages WHERE digest = ?');
      const loosen = pages.prepare('INSERT INTO loose_pages (page, since) VALUES (?, ?)');
      for (const page of slices(step, BACKUP_PAGE_BYTES)) {
        const digest = sha256(page);
        digests.push(digest);
        const { changes, lastInsertRowid } = keep.run({ digest, page });
        // A page that was lost and has come again stands in backups already; a new one has yet to get into one.
        if (changes && !find.run(digest).changes) loosen.run(lastInsertRowid, timeText(control));
      }
    });
    yield;
  }
  return Buffer.concat(digests);
}

function requireRoom(control: ControlRecords, leftBytes: number): void {
  if (hasRoom(dirname(control.database.name), leftBytes)) return;
  throw new SqliteError('The disk has too little room left for more backups.', 'SQLITE_FULL');
}

/** Reads pages for whoever opens a backup. What the disk has changed is never given out. */
export function* readPages(control: ControlRecords, store: string, digests: Uint8Array): Steps<Buffer> {
  const found: Buffer[] = [];
  for (const step of slices(digests, PER_STEP.read * DIGEST_BYTES, DIGEST_BYTES)) {
    const lost = control.pages.use(store, pages => {
      const find = pages.prepare<[Uint8Array], Buffer>('SELECT bytes FROM pages WHERE digest = ?').pluck();
      return slices(step, DIGEST_BYTES).filter(digest => {
        const page = find.get(digest);
        if (!page || !sha256(page).equals(digest)) return true;
        found.push(page);
        return false;
      });
    });
    if (lost.length) {
      losePages(control, store, Buffer.concat(lost));
      throw new Refusal(409, DAMAGED_BACKUP);
    }
    yield;
  }
  return Buffer.concat(found);
}

/**
 * Drops pages that the disk has changed, though they may still look well from here, where the database has read them
 * before. Every later backup that shares one of them is refused until the device has sent it again, and then the older
 * ones have it back as well.
 */
export function losePages(control: ControlRecords, store: string, digests: Uint8Array): void {
  control.pages.change(store, pages => {
    for (const digest of slices(digests, DIGEST_BYTES)) {
      const page = value<number>(pages, 'DELETE FROM pages WHERE digest = ? RETURNING number', digest);
      if (page === undefined) continue;
      const { changes } = run(pages, 'DELETE FROM loose_pages WHERE page = ?', page);
      if (!changes) run(pages, 'INSERT INTO lost_pages (digest, number) VALUES (?, ?)', digest, page);
    }
  });
}

interface PlacedPages {
  store: string;
  ledger: string;
}

/**
 * Notes where the pages of a year's newest backup stand, and answers the number of their list. Only what differs from
 * the list before is written. Whoever calls this takes it to the disk and writes the backup's line then: a power cut
 * between the two costs nothing. Where something differs, `leftBytes` of the disk stay free.
 */
export function* placePages(
  control: ControlRecords,
  { store, ledger }: PlacedPages,
  pageList: Buffer,
  leftBytes = 0,
): Steps<number> {
  const total = pageList.length / DIGEST_BYTES;
  const { list: before, length } = control.pages.use(store, pages => newestList(pages, ledger));
  const changed: number[] = [];
  for (let from = 0; from < Math.max(total, length); from += PER_STEP.compared) {
    const to = from + PER_STEP.compared;
    changed.push(
      ...control.pages.use(store, pages =>
        values<number>(pages, CHANGED_PLACES, {
          ledger,
          from,
          to: Math.min(to, total),
          digests: pageList.subarray(from * DIGEST_BYTES, to * DIGEST_BYTES),
        }),
      ),
    );
    yield;
  }
  for (let place = Math.min(total, length); place < Math.max(total, length); place += 1) changed.push(place);

  let list = before;
  for (let done = 0; list === before || done < changed.length; done += PER_STEP.placed) {
    const step = changed.slice(done, done + PER_STEP.placed);
    if (step.length) requireRoom(control, leftBytes);
    list = control.pages.changeUnsynced(store, pages => {
      if (newestList(pages, ledger).list !== list) {
        throw new Refusal(409, 'Another backup of this year has come meanwhile. Back up again.');
      }
      const number = list === before ? addList(control, pages, ledger, pageList) : list;
      writePlaces(pages, { ledger, list: number, pageList }, step);
      return number;
    });
    yield;
  }
  return list;
}

const CHANGED_PLACES = `
  SELECT place FROM page_places INDEXED BY newest_places
  WHERE ledger = @ledger AND next IS NULL AND place >= @from AND place < @to
    AND digest <> substr(@digests, (place - @from) * ${DIGEST_BYTES} + 1, ${DIGEST_BYTES})`;

/** The list placed last, and how many pages it has. */
function newestList(pages: BooksDatabase, ledger: string): { list: number; length: number } {
  const last = value<number>(
    pages,
    `SELECT place FROM page_places INDEXED BY newest_places
       WHERE ledger = ? AND next IS NULL ORDER BY place DESC LIMIT 1`,
    ledger,
  );
  const list = value<number | null>(pages, 'SELECT max(number) FROM page_lists WHERE ledger = ?', ledger);
  return { list: list ?? 0, length: (last ?? -1) + 1 };
}

function addList(control: ControlRecords, pages: BooksDatabase, ledger: string, pageList: Buffer): number {
  const lost = values<Buffer>(pages, 'SELECT digest FROM lost_pages');
  if (lost.some(digest => pageList.includes(digest))) throw pagesMissing();
  const { lastInsertRowid } = run(
    pages,
    'INSERT INTO page_lists (ledger, placed_at) VALUES (?, ?)',
    ledger,
    timeText(control),
  );
  return Number(lastInsertRowid);
}

interface WrittenPlaces {
  ledger: string;
  list: number;
  pageList: Buffer;
}

function writePlaces(
  pages: BooksDatabase,
  { ledger, list, pageList }: WrittenPlaces,
  places: number[],
): void {
  const find = pages.prepare<[Uint8Array], number>('SELECT number FROM pages WHERE digest = ?').pluck();
  const close = pages.prepare(
    'UPDATE page_places SET next = ? WHERE ledger = ? AND place = ? AND next IS NULL',
  );
  const add = pages.prepare(
    'INSERT INTO page_places (ledger, place, first, page, digest) VALUES (?, ?, ?, ?, ?)',
  );
  const hold = pages.prepare('DELETE FROM loose_pages WHERE page = ?');
  for (const place of places) {
    close.run(list, ledger, place);
    const digest = pageList.subarray(place * DIGEST_BYTES, (place + 1) * DIGEST_BYTES);
    if (digest.length === 0) continue;
    const page = find.get(digest);
    if (!page) throw pagesMissing();
    add.run(ledger, place, list, page, digest);
    hold.run(page);
  }
}

export function* readPageList(
  control: ControlRecords,
  { store, ledger, list }: PlacedPages & { list: number },
): Steps<Buffer> {
  const digests: Buffer[] = [];
  for (let from = 0; ; from += PER_STEP.compared) {
    const found = control.pages.use(store, pages =>
      values<Buffer>(
        pages,
        `SELECT digest FROM page_places
           WHERE ledger = @ledger AND place >= @from AND place < @to
             AND first <= @list AND (next IS NULL OR next > @list) ORDER BY place`,
        { ledger, list, from, to: from + PER_STEP.compared },
      ),
    );
    digests.push(Buffer.concat(found));
    if (found.length < PER_STEP.compared) return Buffer.concat(digests);
    yield;
  }
}

export function sha256(bytes: Uint8Array): Buffer {
  return hash('sha256', bytes, 'buffer');
}

/** The bytes in pieces of `size`, the last one shorter when they are made of smaller `unit`s. */
function slices(bytes: Uint8Array, size: number, unit = size): Uint8Array[] {
  if (bytes.length === 0 || bytes.length % unit) {
    throw new Refusal(400, `The request must be made of pieces of ${unit} bytes.`);
  }
  return Array.from({ length: Math.ceil(bytes.length / size) }, (_, index) =>
    bytes.subarray(index * size, (index + 1) * size),
  );
}
