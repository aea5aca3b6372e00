/*
 * Opens the books of a year once under the folder's lock, passing on the progress of the schema
 * steps, and leaves nothing open.
 */
import { join } from 'node:path';
import { lockFolder } from '@zarvo/service/folder-lock';
import { openBooks, readableBooks } from './books-file';
import type { ManagedConfig } from './outside/managed-config';
import type { TellSteps } from './schema/migrate';

const LOCK_PATIENCE_MS = 20_000;

/** Brings a year to this engine's schema, so that it can be served at once. */
export async function liftYear(
  { data_dir: folder, role }: ManagedConfig,
  tell: (phase: 'lifting', done: number, total: number) => void,
): Promise<void> {
  const lock = await lockFolder(folder, LOCK_PATIENCE_MS);
  const tellSteps: TellSteps = (done, total) => tell('lifting', done, total);
  try {
    const books = join(folder, 'data.db');
    // Only the primary role opens the data file itself; others go through readableBooks.
    if (role === 'primary') openBooks(books, tellSteps).close();
    else readableBooks(books, tellSteps);
  } finally {
    // Runs after a failure too, or the folder would stay locked.
    lock.release();
  }
}
