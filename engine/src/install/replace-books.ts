import { existsSync } from 'node:fs';
import { dirname } from 'node:path';
import { openWritable } from '@zarvo/service/database';
import { move, remove } from '@zarvo/service/held-files';
import { forgetLastBackup } from '../backup/last-backup';

const COMPANIONS = ['-wal', '-shm', '-journal'];

/**
 * Puts the fetched file in place of the books. A journal of the old books left beside the new file would silently
 * bring the old ones back, so it goes first; and since this may end at any moment, it is folded in before it goes.
 */
export async function replaceBooks(books: string, fetched: string): Promise<void> {
  if (COMPANIONS.some(name => existsSync(books + name))) foldJournal(books);
  for (const name of COMPANIONS) await remove(books + name);
  await forgetLastBackup(dirname(books));
  await move(fetched, books);
}

function foldJournal(books: string): void {
  try {
    const database = openWritable(books);
    database.pragma('wal_checkpoint(TRUNCATE)');
    database.close();
  } catch (error) {
    // Damaged books are kept aside by now, and this is what replaces them.
    console.error(error);
  }
}
