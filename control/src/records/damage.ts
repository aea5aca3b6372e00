import { SqliteError } from '@zarvo/service/database';

/** What SQLite says of a file that is broken in itself, or that the disk no longer gives back. */
const DAMAGE = /^SQLITE_(CORRUPT|NOTADB|IOERR_(READ|SHORT_READ|DATA|CORRUPTFS))/;

export function isDamage(error: unknown): boolean {
  return error instanceof SqliteError && DAMAGE.test(error.code);
}
