import { openReadOnly, SqliteError } from '@zarvo/service/database';
import { storageTrouble } from '@zarvo/service/storage-refusal';

/** Whether books are broken in themselves, or lie on a disk that no longer gives them back. */
export function isDamaged(books: string): boolean {
  try {
    const database = openReadOnly(books);
    try {
      return database.pragma('quick_check(1)', { simple: true }) !== 'ok';
    } finally {
      database.close();
    }
  } catch (error) {
    if (isUnreadable(error)) return true;
    throw error;
  }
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
