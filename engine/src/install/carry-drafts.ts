import { existsSync } from 'node:fs';
import { type BooksDatabase, openReadOnly, rows, value } from '@zarvo/service/database';
import { localTimestamp } from '@zarvo/values/format';
import { HAS_DOCUMENT } from '../entry-drafts/drafts';
import type { Row } from '../writing/change';
import { changeFetched } from './change-fetched';

interface Draft extends Row {
  id: string;
  document_id: string;
  updated: string;
}

/**
 * What is being typed belongs to whoever types it, and not to the books that a restore replaces: another tab or
 * computer may be in the middle of it.
 */
export function carryDrafts(books: string, fetched: string): void {
  if (!existsSync(books)) return;
  try {
    const drafts = readDrafts(books);
    if (drafts.length) writeDrafts(drafts, fetched);
  } catch (error) {
    // Restoring is the way out of damaged books, whatever becomes of the drafts in them.
    console.error(error);
  }
}

function readDrafts(books: string): Draft[] {
  const database = openReadOnly(books);
  try {
    return rows<Draft>(database, 'SELECT * FROM entry_drafts');
  } finally {
    database.close();
  }
}

function writeDrafts(drafts: readonly Draft[], fetched: string): void {
  changeFetched(fetched, change => {
    for (const { id, ...draft } of drafts.filter(unfinishedIn(change.database))) {
      change.put('entry_drafts', id, draft);
    }
  });
}

/**
 * A draft that these books lack, though they have been saved in since it was written, is a document in them: kept, it
 * would be booked twice. An edit goes with its document.
 */
function unfinishedIn(database: BooksDatabase): (draft: Draft) => boolean {
  const saved = value<string | null>(database, 'SELECT max(received) FROM request_log');
  const lastSave = saved ? localTimestamp(new Date(saved)) : '';
  return ({ id, document_id: document, updated }) =>
    value(database, HAS_DOCUMENT, { document }) === 1 &&
    (updated > lastSave || value(database, 'SELECT 1 FROM entry_drafts WHERE id = ?', id) === 1);
}
