import { truncateSync } from 'node:fs';
import { access, constants } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { type BooksDatabase, SqliteError } from './database';
import { noteDataFolder } from './disk-room';
import { Refusal } from './refusal';
import { storageTrouble } from './storage-refusal';

const LOCK_FILE = 'process.lock';
const PAUSE_MS = 50;

interface FolderLock {
  release(): void;
}

/**
 * Lets one process at a time work in a folder. The lock is the operating system's: it ends with the process, however
 * that ends. Node.js has none of its own, but a database file does.
 */
export async function lockFolder(
  folder: string,
  patienceMs: number,
  content = 'these books',
): Promise<FolderLock> {
  noteDataFolder(folder);
  // The database would only say that it can't open its file, which sounds like a broken disk.
  await access(folder, constants.R_OK | constants.W_OK | constants.X_OK);
  const lock = new Database(join(folder, LOCK_FILE), { timeout: 0 });
  const giveUpAt = Date.now() + patienceMs;
  while (!takes(lock)) {
    if (Date.now() >= giveUpAt) {
      lock.close();
      throw new Refusal(503, `Another process is still working with ${content}. Try again in a moment.`);
    }
    await pause(PAUSE_MS);
  }
  return { release: () => lock.close() };
}

function takes(lock: BooksDatabase): boolean {
  try {
    lock.exec('BEGIN EXCLUSIVE');
    return true;
  } catch (error) {
    if (error instanceof SqliteError && error.code === 'SQLITE_BUSY') return false;
    if (storageTrouble(error) !== 'damaged') throw error;
    // It never has any content, and nobody holds it, or it would have been busy.
    truncateSync(lock.name);
    return false;
  }
}
