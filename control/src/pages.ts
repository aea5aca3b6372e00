import { createHash } from 'node:crypto';
import { open } from 'node:fs/promises';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES, PAGES_MISSING } from '@zarvo/native-contract/control/backups';
import { values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { type ControlRecords, inOneStep, timeText } from './control';

// Pages are kept once a store, whichever of its backups hold them, and never shared between stores: the digest of
// somebody else's page opens nothing.

/** Other calls get their turn between blocks of this many pages. */
const PAGES_PER_BLOCK = 256;

/** A page that the disk has changed is emptied: its places in the backups stay, and it counts as missing. */
const IS_WHOLE = 'length(bytes) > 0';

export function findMissingPages(control: ControlRecords, store: string, digests: Uint8Array): Buffer {
  const known = control.database.prepare(
    `SELECT 1 FROM pages WHERE store = ? AND digest = ? AND ${IS_WHOLE}`,
  );
  return Buffer.concat(slices(digests, DIGEST_BYTES).filter(digest => !known.get(store, digest)));
}

/** Keeps pages for a backup that is still to come, and answers their page list. */
export function keepPages(control: ControlRecords, store: string, bytes: Uint8Array): Buffer {
  const keep = control.database.prepare<[string, Buffer, Uint8Array]>(
    'INSERT OR IGNORE INTO pages (store, digest, bytes) VALUES (?, ?, ?)',
  );
  const mend = control.database.prepare<[Uint8Array, string, Buffer]>(
    `UPDATE pages SET bytes = ? WHERE store = ? AND digest = ? AND NOT ${IS_WHOLE}`,
  );
  const loosen = control.database.prepare('INSERT INTO loose_pages (page, since) VALUES (?, ?)');
  return inOneStep(control, () =>
    Buffer.concat(
      slices(bytes, BACKUP_PAGE_BYTES).map(page => {
        const digest = sha256(page);
        const { changes, lastInsertRowid } = keep.run(store, digest, page);
        if (changes) loosen.run(lastInsertRowid, timeText(control));
        else mend.run(page, store, digest);
        return digest;
      }),
    ),
  );
}

export function readPages(control: ControlRecords, store: string, digests: Uint8Array): Buffer {
  const find = control.database
    .prepare<[string, Uint8Array], Buffer>(
      `SELECT bytes FROM pages WHERE store = ? AND digest = ? AND ${IS_WHOLE}`,
    )
    .pluck();
  return Buffer.concat(slices(digests, DIGEST_BYTES).map(digest => find.get(store, digest) ?? missing()));
}

/**
 * Has the device send again what has changed on this service's disk: every later backup that shares such a page would
 * be refused for it, and the older ones get it back as well.
 */
export function requireWholePages(control: ControlRecords, store: string, pageList: Uint8Array): void {
  const find = control.database
    .prepare<[string, Uint8Array], Buffer>('SELECT bytes FROM pages WHERE store = ? AND digest = ?')
    .pluck();
  const isDamaged = (digest: Uint8Array) => !sha256(find.get(store, digest) ?? missing()).equals(digest);
  const damaged = slices(pageList, DIGEST_BYTES).filter(isDamaged);
  if (damaged.length === 0) return;
  const empty = control.database.prepare("UPDATE pages SET bytes = x'' WHERE store = ? AND digest = ?");
  inOneStep(control, () => damaged.forEach(digest => void empty.run(store, digest)));
  missing();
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
      const pages = readPages(control, store, digests);
      hash.update(pages);
      await handle.writeFile(pages);
      written(pages.length);
    }
  } finally {
    await handle.close();
  }
  return hash.digest('hex');
}

/** Notes where the pages of a year's newest backup stand; only what differs from the one before is written. */
export function placePages(
  control: ControlRecords,
  at: { store: string; ledger: string; backup: number },
  pageList: Uint8Array,
): void {
  const before = currentDigests(control, at.ledger);
  const findPage = control.database
    .prepare<[string, Uint8Array], number>('SELECT number FROM pages WHERE store = ? AND digest = ?')
    .pluck();
  const close = control.database.prepare(
    'UPDATE page_places SET next = ? WHERE ledger = ? AND place = ? AND next IS NULL',
  );
  const place = control.database.prepare(
    'INSERT INTO page_places (ledger, place, first, page) VALUES (?, ?, ?, ?)',
  );
  const hold = control.database.prepare('DELETE FROM loose_pages WHERE page = ?');

  const digests = slices(pageList, DIGEST_BYTES);
  for (let index = 0; index < Math.max(digests.length, before.length); index++) {
    const [old, digest] = [before[index], digests[index]];
    if (old && digest && old.equals(digest)) continue;
    if (old) close.run(at.backup, at.ledger, index);
    if (!digest) continue;
    const page = findPage.get(at.store, digest) ?? missing();
    place.run(at.ledger, index, at.backup, page);
    hold.run(page);
  }
}

export function readPageList(control: ControlRecords, ledger: string, backup: number): Buffer {
  return Buffer.concat(
    values<Buffer>(
      control.database,
      `SELECT digest FROM page_places JOIN pages ON pages.number = page
         WHERE ledger = ? AND first <= ? AND (next IS NULL OR next > ?) ORDER BY place`,
      ledger,
      backup,
      backup,
    ),
  );
}

export function sha256(bytes: Uint8Array): Buffer {
  return createHash('sha256').update(bytes).digest();
}

function currentDigests(control: ControlRecords, ledger: string): Buffer[] {
  return values<Buffer>(
    control.database,
    `SELECT digest FROM page_places JOIN pages ON pages.number = page
       WHERE ledger = ? AND next IS NULL ORDER BY place`,
    ledger,
  );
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

function missing(): never {
  throw new Refusal(409, 'The service lacks pages of this backup. Back up again.', PAGES_MISSING);
}
