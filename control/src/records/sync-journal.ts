import { closeSync, existsSync, fdatasyncSync, openSync } from 'node:fs';
import { open } from 'node:fs/promises';
import type { BooksDatabase } from '@zarvo/service/database';

// What was committed unsynced is on the disk once the database's journal is. Waiting for the disk is then no matter of
// the thread that answers. A journal that is gone was folded into its file, which the database syncs itself.

export async function syncJournal(database: BooksDatabase): Promise<void> {
  if (!existsSync(journalOf(database))) return;
  const journal = await open(journalOf(database), 'r+');
  await journal.datasync().finally(() => journal.close());
}

/** Syncs the journal for work that has to be done in one go. */
export function syncJournalNow(database: BooksDatabase): void {
  if (!existsSync(journalOf(database))) return;
  const journal = openSync(journalOf(database), 'r+');
  try {
    fdatasyncSync(journal);
  } finally {
    closeSync(journal);
  }
}

function journalOf({ name }: BooksDatabase): string {
  return `${name}-wal`;
}
