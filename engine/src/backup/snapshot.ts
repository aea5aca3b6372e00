import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import { openReadOnly } from '@zarvo/service/database';
import { remove } from '@zarvo/service/held-files';
import Database from 'better-sqlite3';

/** More pages than a database can have: copied in small steps, books that are being written to never get done. */
const ALL_PAGES = 0x7fffffff;

const READ_BYTES = 256 * BACKUP_PAGE_BYTES;

/** A copy of the books at one moment, and how the control service knows it. */
export interface Snapshot {
  file: string;
  /** The SHA-256 of each page, one after another. */
  pageList: Buffer;
  /** The SHA-256 of the page list. */
  root: string;
  /** The SHA-256 of the whole file. */
  sha256: string;
  size: number;
}

/** Copies the books page by page while they are being worked with. Unchanged books give the same bytes each time. */
export async function takeSnapshot(books: string, file: string): Promise<Snapshot> {
  await remove(file);
  const source = openReadOnly(books);
  try {
    await source.backup(file, { progress: () => ALL_PAGES });
  } finally {
    source.close();
  }
  leaveWriteAheadMode(file);
  return { file, ...(await digestPages(file)) };
}

/** In that mode even a read-only copy would get companion files beside it. */
function leaveWriteAheadMode(file: string): void {
  const copy = new Database(file);
  copy.pragma('journal_mode = DELETE');
  copy.close();
}

export async function digestPages(file: string): Promise<Omit<Snapshot, 'file'>> {
  const whole = createHash('sha256');
  const digests: Buffer[] = [];
  let size = 0;
  for await (const chunk of createReadStream(file, { highWaterMark: READ_BYTES })) {
    const bytes: Buffer = chunk;
    whole.update(bytes);
    size += bytes.length;
    for (let start = 0; start < bytes.length; start += BACKUP_PAGE_BYTES) {
      digests.push(pageDigest(bytes.subarray(start, start + BACKUP_PAGE_BYTES)));
    }
  }
  const pageList = Buffer.concat(digests);
  return { pageList, root: pageDigest(pageList).toString('hex'), sha256: whole.digest('hex'), size };
}

export function pageDigest(bytes: Uint8Array): Buffer {
  return createHash('sha256').update(bytes).digest();
}
