import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES } from '@zarvo/native-contract/control/backups';
import { type BooksDatabase, run, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { type ControlRecords, timeText } from './control';
import { pagesMissing } from './records/page-files';

// Pages are kept once a store, whichever of its backups hold them, and never shared between stores: the digest of
// somebody else's page opens nothing.

export const DAMAGED_BACKUP = 'This backup is damaged. Open another one.';

/** Other calls get their turn between blocks of this many pages. */
const PAGES_PER_BLOCK = 256;

/** Long enough for any backup under way to be recorded. */
const UNNEEDED_PAGES_STAY_MS = 24 * 3_600_000;

/** A page that the disk has changed is emptied: its places in the backups stay, and it counts as missing. */
const IS_WHOLE = 'length(bytes) > 0';

export function findMissingPages(control: ControlRecords, store: string, digests: Uint8Array): Buffer {
  return control.pages.use(store, pages => {
    const known = pages.prepare(`SELECT 1 FROM pages WHERE digest = ? AND ${IS_WHOLE}`);
    return Buffer.concat(slices(digests, DIGEST_BYTES).filter(digest => !known.get(digest)));
  });
}

/** Keeps pages for a backup that is still to come, and answers their page list. */
export function keepPages(control: ControlRecords, store: string, bytes: Uint8Array): Buffer {
  return control.pages.change(store, pages => {
    const keep = pages.prepare<[Buffer, Uint8Array]>(
      'INSERT OR IGNORE INTO pages (digest, bytes) VALUES (?, ?)',
    );
    const mend = pages.prepare<[Uint8Array, Buffer]>(
      `UPDATE pages SET bytes = ? WHERE digest = ? AND NOT ${IS_WHOLE}`,
    );
    const loosen = pages.prepare('INSERT INTO loose_pages (page, since) VALUES (?, ?)');
    return Buffer.concat(
      slices(bytes, BACKUP_PAGE_BYTES).map(page => {
        const digest = sha256(page);
        const { changes, lastInsertRowid } = keep.run(digest, page);
        if (changes) loosen.run(lastInsertRowid, timeText(control));
        else mend.run(page, digest);
        return digest;
      }),
    );
  });
}

/** For whoever opens a backup: what the disk has changed is never given out. */
export function readPages(control: ControlRecords, store: string, digests: Uint8Array): Buffer {
  const found = findPages(control, store, digests);
  if (found && sha256EachPage(found).equals(digests)) return found;
  throw new Refusal(409, DAMAGED_BACKUP);
}

/** None where one of them is missing. */
function findPages(control: ControlRecords, store: string, digests: Uint8Array): Buffer | null {
  return control.pages.use(store, pages => {
    const find = pages
      .prepare<[Uint8Array], Buffer>(`SELECT bytes FROM pages WHERE digest = ? AND ${IS_WHOLE}`)
      .pluck();
    const found: Buffer[] = [];
    for (const digest of slices(digests, DIGEST_BYTES)) {
      const page = find.get(digest);
      if (!page) return null;
      found.push(page);
    }
    return Buffer.concat(found);
  });
}

/**
 * Has the device send again what has changed on this service's disk: every later backup that shares such a page would
 * be refused for it, and the older ones get it back as well.
 */
export function requireWholePages(control: ControlRecords, store: string, pageList: Uint8Array): void {
  const damaged = control.pages.change(store, pages => {
    const find = pages.prepare<[Uint8Array], Buffer>('SELECT bytes FROM pages WHERE digest = ?').pluck();
    const empty = pages.prepare("UPDATE pages SET bytes = x'' WHERE digest = ?");
    const isDamaged = (digest: Uint8Array) => !sha256(find.get(digest) ?? new Uint8Array()).equals(digest);
    const found = slices(pageList, DIGEST_BYTES).filter(isDamaged);
    for (const digest of found) empty.run(digest);
    return found;
  });
  if (damaged.length) throw pagesMissing();
}

/** Writes the file that a page list describes and answers its SHA-256. */
export async function putTogether(
  control: ControlRecords,
  store: string,
  pageList: Uint8Array,
  file: string,
  written: (bytes: number) => void = () => undefined,
): Promise<string> {
  const hash = createHash('sha256');
  const handle = await open(file, 'wx', 0o600);
  try {
    for (const digests of slices(pageList, PAGES_PER_BLOCK * DIGEST_BYTES, DIGEST_BYTES)) {
      const pages = findPages(control, store, digests);
      if (!pages) throw pagesMissing();
      hash.update(pages);
      await handle.writeFile(pages);
      written(pages.length);
    }
  } finally {
    await handle.close();
  }
  return hash.digest('hex');
}

/**
 * Notes where the pages of a year's newest backup stand, and answers the number of their list. Only what differs from
 * the list before is written. The backup's line comes after it: a power cut between the two costs nothing.
 */
export function placePages(
  control: ControlRecords,
  { store, ledger }: { store: string; ledger: string },
  pageList: Uint8Array,
): number {
  return control.pages.change(store, pages => {
    const before = currentDigests(pages, ledger);
    const { lastInsertRowid: list } = run(
      pages,
      'INSERT INTO page_lists (ledger, placed_at) VALUES (?, ?)',
      ledger,
      timeText(control),
    );
    const findPage = pages.prepare<[Uint8Array], number>('SELECT number FROM pages WHERE digest = ?').pluck();
    const close = pages.prepare(
      'UPDATE page_places SET next = ? WHERE ledger = ? AND place = ? AND next IS NULL',
    );
    const place = pages.prepare('INSERT INTO page_places (ledger, place, first, page) VALUES (?, ?, ?, ?)');
    const hold = pages.prepare('DELETE FROM loose_pages WHERE page = ?');

    const digests = slices(pageList, DIGEST_BYTES);
    for (let index = 0; index < Math.max(digests.length, before.length); index++) {
      const [old, digest] = [before[index], digests[index]];
      if (old && digest && old.equals(digest)) continue;
      if (old) close.run(list, ledger, index);
      if (!digest) continue;
      const page = findPage.get(digest);
      if (!page) throw pagesMissing();
      place.run(ledger, index, list, page);
      hold.run(page);
    }
    return Number(list);
  });
}

export function readPageList(
  control: ControlRecords,
  { store, ledger, list }: { store: string; ledger: string; list: number },
): Buffer {
  return Buffer.concat(
    control.pages.use(store, pages =>
      values<Buffer>(
        pages,
        `SELECT digest FROM page_places JOIN pages ON pages.number = page
           WHERE ledger = ? AND first <= ? AND (next IS NULL OR next > ?) ORDER BY place`,
        ledger,
        list,
        list,
      ),
    ),
  );
}

/** Drops the page lists that no backup of the store names any more, and the pages that stand in none. */
export function dropUnneededPages(control: ControlRecords, store: string): void {
  const needed = values<number>(
    control.database,
    'SELECT page_list FROM backups WHERE ledger IN (SELECT id FROM ledgers WHERE store = ?)',
    store,
  );
  const before = timeText(control, -UNNEEDED_PAGES_STAY_MS);
  control.pages.change(store, pages => {
    const shortened = values<string>(
      pages,
      `DELETE FROM page_lists WHERE placed_at < ? AND number NOT IN (SELECT value FROM json_each(?))
         RETURNING ledger`,
      before,
      JSON.stringify(needed),
    );
    for (const ledger of new Set(shortened)) freePages(control, pages, ledger);
    const dropped = values<number>(pages, 'DELETE FROM loose_pages WHERE since < ? RETURNING page', before);
    const drop = pages.prepare('DELETE FROM pages WHERE number = ?');
    for (const page of dropped) drop.run(page);
  });
}

function freePages(control: ControlRecords, pages: BooksDatabase, ledger: string): void {
  const freed = values<number>(
    pages,
    `DELETE FROM page_places WHERE ledger = ? AND next IS NOT NULL AND NOT EXISTS (
         SELECT 1 FROM page_lists l WHERE l.ledger = page_places.ledger AND l.number >= first AND l.number < next)
       RETURNING page`,
    ledger,
  );
  const loosen = pages.prepare(
    `INSERT OR IGNORE INTO loose_pages (page, since)
     SELECT ?, ? WHERE NOT EXISTS (SELECT 1 FROM page_places WHERE page = ?)`,
  );
  for (const page of freed) loosen.run(page, timeText(control), page);
}

function currentDigests(pages: BooksDatabase, ledger: string): Buffer[] {
  return values<Buffer>(
    pages,
    `SELECT digest FROM page_places JOIN pages ON pages.number = page
       WHERE ledger = ? AND next IS NULL ORDER BY place`,
    ledger,
  );
}

function sha256EachPage(bytes: Uint8Array): Buffer {
  return Buffer.concat(slices(bytes, BACKUP_PAGE_BYTES).map(sha256));
}

export function sha256(bytes: Uint8Array): Buffer {
  return createHash('sha256').update(bytes).digest();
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
