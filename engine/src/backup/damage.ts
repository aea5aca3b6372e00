import { type BooksDatabase, openReadOnly, SqliteError, value } from '@zarvo/service/database';
import { storageTrouble } from '@zarvo/service/storage-refusal';

/** Whether books are broken in themselves, or lie on a disk that no longer gives them back. */
export function isDamaged(books: string): boolean {
  try {
    const database = openReadOnly(books);
    try {
      return database.pragma('quick_check(1)', { simple: true }) !== 'ok' || !hasTables(database);
    } finally {
      database.close();
    }
  } catch (error) {
    if (isUnreadable(error)) return true;
    throw error;
  }
}

/**
 * A power failure can leave a file with nothing in it, which the database takes for a new one. Books have had this table
 * from the first day.
 */
export function hasTables(database: BooksDatabase): boolean {
  return value(database, "SELECT 1 FROM sqlite_schema WHERE type = 'table' AND name = 'settings'") === 1;
}

export function requireTables(database: BooksDatabase): void {
  if (!hasTables(database)) throw new SqliteError('These books have lost their tables.', 'SQLITE_CORRUPT');
}

export function isUnreadable(error: unknown): boolean {
  return ['damaged', 'failing'].includes(storageTrouble(error) ?? '');
}

/** A copy page by page takes damage along: as the latest backup, it would come to every other device. */
export function requireSound(books: string): void {
  if (isDamaged(books))
    throw new SqliteError(
      'The books are damaged. Restore the latest backup in Devices and backups.',
      'SQLITE_CORRUPT',
    );
}
