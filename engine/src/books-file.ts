import { closeSync, copyFileSync, existsSync, openSync, readdirSync, readSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { type BooksDatabase, openWritable, SqliteError } from '@zarvo/service/database';
import { hasRoom } from '@zarvo/service/disk-room';
import { moveSync, removeSync } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { requireTables } from './backup/damage';
import { migrateBooks, requireKnownSchema, type TellSteps } from './schema/migrate';
import { SCHEMA_VERSION } from './schema/steps';

/** Whoever opens them wants to enter bills, and to have each of them saved. */
const LEAST_MEGABYTES = 8;

/** Opens the books for the one connection that writes, lifted to this engine's schema. */
export function openBooks(file: string, tell?: TellSteps): BooksDatabase {
  readKnownHeader(file);
  if (!hasRoom(dirname(file), LEAST_MEGABYTES * 1024 * 1024)) {
    throw new Refusal(
      507,
      `The disk with these books has less than ${LEAST_MEGABYTES} MB left: make room on it, then open them again.`,
    );
  }
  const database = openWritable(file);
  requireTables(database);
  migrateBooks(database, undefined, tell ? { tell } : {});
  return database;
}

/** Whether books take long to open, since they are of an older schema. */
export function mustBeLifted(file: string, isWritable: boolean): boolean {
  const { schema } = readKnownHeader(file);
  return schema < SCHEMA_VERSION && (isWritable || !existsSync(copyOf(file)));
}

const COPY = 'reading';

/**
 * The file to read a copy's books from. The copy itself stays as it is, byte for byte: this device may become the
 * main device with it. Where reading would leave something beside it, or its schema is an older one, that is a
 * second copy, which is made once.
 */
export function readableBooks(file: string, tell?: TellSteps): string {
  const folder = dirname(file);
  const copy = copyOf(file);
  for (const name of readdirSync(folder)) {
    if (name.startsWith(COPY) && !name.startsWith(basename(copy))) removeSync(join(folder, name));
  }
  const { schema, usesWriteAhead } = readKnownHeader(file);
  if (schema === SCHEMA_VERSION && !usesWriteAhead) return file;
  if (existsSync(copy)) return copy;
  const made = join(folder, `${COPY}.new`);
  copyFileSync(file, made);
  const database = openWritable(made);
  try {
    migrateBooks(database, undefined, { keepsOlder: false, ...(tell && { tell }) });
    // Nothing may stand beside it when it gets its name.
    database.pragma('journal_mode = DELETE');
  } finally {
    database.close();
  }
  moveSync(made, copy);
  return copy;
}

/** Named after the file that it was made of, and after its schema. */
function copyOf(file: string): string {
  const { size, mtimeMs } = statSync(file);
  return join(dirname(file), `${COPY}-${SCHEMA_VERSION}-${size}-${Math.round(mtimeMs)}.db`);
}

/** The file is a year's own: where it has no schema, it has lost what it held. */
function readKnownHeader(file: string): BooksHeader {
  const header = readHeader(file);
  if (header.schema === 0) throw new SqliteError('These books are empty.', 'SQLITE_CORRUPT');
  requireKnownSchema(header.schema);
  return header;
}

interface BooksHeader {
  schema: number;
  usesWriteAhead: boolean;
}

const SIGNATURE = 'SQLite format 3\0';

/** Read without the database library, which would already change what stands beside the file. */
export function readHeader(file: string): BooksHeader {
  const header = Buffer.alloc(100);
  const descriptor = openSync(file, 'r');
  try {
    readSync(descriptor, header, 0, header.length, 0);
  } finally {
    closeSync(descriptor);
  }
  if (!header.toString('latin1').startsWith(SIGNATURE)) {
    throw new SqliteError('file is not a database', 'SQLITE_NOTADB');
  }
  return { schema: header.readUInt32BE(60), usesWriteAhead: header[19] === 2 };
}
