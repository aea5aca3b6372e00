import { copyFile, readFile, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { replacedBooksName } from '@zarvo/native-contract/replaced-books';
import { SqliteError } from '@zarvo/service/database';
import { isRecord } from '@zarvo/values/record';
import { readLastBackup } from '../backup/last-backup';
import { takeSnapshot } from '../backup/snapshot';

/**
 * Another device can become the main device while this one is off. What this one had saved after its last backup is
 * then nowhere else, so its books are kept beside those that take their place.
 */
export async function keepReplacedBooks(books: string): Promise<void> {
  const folder = dirname(books);
  if (await isMereCopy(folder)) return;
  const scratch = `${books}.old`;
  try {
    if (await isBackedUp(books, scratch)) return;
    await rename(scratch, join(folder, replacedBooksName(new Date())));
  } finally {
    await rm(scratch, { force: true });
  }
}

/** Books whose record is lost may be a main device's. */
async function isMereCopy(folder: string): Promise<boolean> {
  try {
    const installation: unknown = JSON.parse(await readFile(join(folder, 'installation.json'), 'utf8'));
    return isRecord(installation) && installation.writable === false;
  } catch {
    return false;
  }
}

async function isBackedUp(books: string, copy: string): Promise<boolean> {
  try {
    const { root } = await takeSnapshot(books, copy);
    return root === (await readLastBackup(dirname(books)))?.root;
  } catch (error) {
    if (!(error instanceof SqliteError) || !/^SQLITE_(CORRUPT|NOTADB)/.test(error.code)) throw error;
    // Somebody may still get out of damaged books what no backup has.
    await copyFile(books, copy);
    return false;
  }
}
