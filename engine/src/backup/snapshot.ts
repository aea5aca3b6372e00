import { createHash, hash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { type FileHandle, open } from 'node:fs/promises';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES } from '@zarvo/native-contract/control/backups';
import { type BooksDatabase, openReadOnly, value } from '@zarvo/service/database';
import { remove } from '@zarvo/service/held-files';
import Database from 'better-sqlite3';

/** More pages than a database can have: copied in small steps, books that are being written to never get done. */
const ALL_PAGES = 0x7fffffff;

const READ_BYTES = 256 * BACKUP_PAGE_BYTES;

/** The database library allocates no more at once. */
const MOST_IN_MEMORY_BYTES = 2 ** 31 - 2 ** 20;
/** Where a database's first page says that it has a write-ahead log. */
const LOG_VERSIONS = { start: 18, end: 20 };
/** Where it counts its changes, and what a copy in a file begins with: both kinds are to have the same digests. */
const COUNTERS = [
  { at: 24, copied: 2 },
  { at: 40, copied: 1 },
  { at: 92, copied: 2 },
];

const EMPTY_PAGE = pageDigest(Buffer.alloc(BACKUP_PAGE_BYTES));
/** The database never writes the page at 1 GiB; this is its digest's place in a page list. */
const LOCK_PAGE = (2 ** 30 / BACKUP_PAGE_BYTES) * DIGEST_BYTES;

interface BooksDigests {
  /** The SHA-256 of each page, one after another. */
  pageList: Buffer;
  /** The SHA-256 of the page list. */
  root: string;
  /** The SHA-256 of the whole file. */
  sha256: string;
  size: number;
}

/** The books at one moment, and how the control service knows them. */
export interface Snapshot extends BooksDigests {
  /** The pages at these places, one after another. */
  readPages(places: number[]): Promise<Buffer>;
}

/**
 * Takes the books as they are now, while they are being worked with. Unchanged books give the same bytes each time,
 * in memory or copied to `scratch`, which is for books that memory has no room for.
 */
export async function takeSnapshot(books: string, scratch: string): Promise<Snapshot> {
  const bytes = readIntoMemory(books);
  const digests = bytes && (await digestPages([bytes]));
  if (!digests || hasEmptyPage(digests)) return copySnapshot(books, scratch);
  const readPages = async (places: number[]) =>
    Buffer.concat(
      places.map(place => bytes.subarray(place * BACKUP_PAGE_BYTES, (place + 1) * BACKUP_PAGE_BYTES)),
    );
  return { ...digests, readPages };
}

/** Copies the books to a file page by page. */
export async function copySnapshot(books: string, file: string): Promise<Snapshot> {
  await remove(file);
  const source = openReadOnly(books);
  try {
    await source.backup(file, { progress: () => ALL_PAGES });
  } finally {
    source.close();
  }
  leaveWriteAheadMode(file);
  return { ...(await digestFile(file)), readPages: places => readPagesOf(file, places) };
}

function readIntoMemory(books: string): Buffer | null {
  const source = openReadOnly(books);
  try {
    // Half of what is free: the shop's other programs need theirs, too.
    if (sizeOf(source) > Math.min(MOST_IN_MEMORY_BYTES, process.availableMemory() / 2)) return null;
    return asCopied(source.serialize());
  } finally {
    source.close();
  }
}

/** What the disk doesn't give back comes into memory as an empty page, and without a word; a copy fails for it. */
function hasEmptyPage({ pageList }: BooksDigests): boolean {
  const first = pageList.indexOf(EMPTY_PAGE);
  return first >= 0 && (first !== LOCK_PAGE || pageList.includes(EMPTY_PAGE, LOCK_PAGE + DIGEST_BYTES));
}

function asCopied(bytes: Buffer): Buffer {
  // With a log even a read-only copy would get companion files beside it.
  bytes.fill(1, LOG_VERSIONS.start, LOG_VERSIONS.end);
  for (const { at, copied } of COUNTERS) bytes.writeUInt32BE(copied, at);
  return bytes;
}

function sizeOf(database: BooksDatabase): number {
  return Number(value(database, 'SELECT page_count * page_size FROM pragma_page_count, pragma_page_size'));
}

function leaveWriteAheadMode(file: string): void {
  const copy = new Database(file);
  copy.pragma('journal_mode = DELETE');
  copy.close();
}

export function digestFile(file: string): Promise<BooksDigests> {
  return digestPages(createReadStream(file, { highWaterMark: READ_BYTES }));
}

/** Of books that come in chunks of whole pages. */
async function digestPages(chunks: AsyncIterable<Buffer> | Iterable<Buffer>): Promise<BooksDigests> {
  const whole = createHash('sha256');
  const digests: Buffer[] = [];
  let size = 0;
  for await (const bytes of chunks) {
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
  return hash('sha256', bytes, 'buffer');
}

async function readPagesOf(path: string, places: number[]): Promise<Buffer> {
  const bytes = Buffer.alloc(places.length * BACKUP_PAGE_BYTES);
  const file = await open(path);
  try {
    for (const [index, place] of places.entries()) await readPage(file, bytes, index, place);
  } finally {
    await file.close();
  }
  return bytes;
}

async function readPage(file: FileHandle, bytes: Buffer, index: number, place: number): Promise<void> {
  await file.read(bytes, index * BACKUP_PAGE_BYTES, BACKUP_PAGE_BYTES, place * BACKUP_PAGE_BYTES);
}
