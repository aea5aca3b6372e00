import { closeSync, copyFileSync, openSync, readdirSync, readSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { type BooksDatabase, openWritable, SqliteError } from '@zarvo/service/database';
import { hasRoom } from '@zarvo/service/disk-room';
import { removeSync } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { migrateBooks, requireKnownSchema } from './schema/migrate';
import { SCHEMA_VERSION } from './schema/steps';

/** Whoever opens them wants to enter bills, and to have each of them saved. */
const LEAST_MEGABYTES = 8;

/** Opens the books for the one connection that writes, lifted to this engine's schema. */
export function openBooks(file: string): BooksDatabase {
  requireKnownSchema(readHeader(file).schema);
  if (!hasRoom(dirname(file), LEAST_MEGABYTES * 1024 * 1024)) {
    throw new Refusal(
      507,
      `The disk with these books has less than ${LEAST_MEGABYTES} MB left: make room on it, then open them again.`,
    );
  }
  const database = openWritable(file);
  migrateBooks(database);
  return database;
}

const COPY = 'reading.db';

/**
 * The file to read a copy's books from. The copy itself stays as it is, byte for byte: this device may become the
 * main device with it. Where reading would leave something beside it, or its schema is an older one, that is a
 * second copy.
 */
export function readableBooks(file: string): string {
  const folder = dirname(file);
  for (const name of readdirSync(folder)) if (name.startsWith(COPY)) removeSync(join(folder, name));
  const { schema, usesWriteAhead } = readHeader(file);
  requireKnownSchema(schema);
  if (schema === SCHEMA_VERSION && !usesWriteAhead) return file;
  const copy = join(folder, COPY);
  copyFileSync(file, copy);
  openBooks(copy).close();
  return copy;
}

const SIGNATURE = 'SQLite format 3\0';

/** Read without the database library, which would already change what stands beside the file. */
export function readHeader(file: string): { schema: number; usesWriteAhead: boolean } {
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
