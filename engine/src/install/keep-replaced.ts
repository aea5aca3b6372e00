import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { replacedBooksName } from '@zarvo/native-contract/replaced-books';
import { discard, move } from '@zarvo/service/held-files';
import { isRecord } from '@zarvo/values/record';
import { isUnreadable } from '../backup/damage';
import { readLastBackup } from '../backup/last-backup';
import { copySnapshot } from '../backup/snapshot';
import { keepDamaged } from './keep-damaged';

/**
 * Another device can become the main device while this one is off. What this one had saved after its last backup is
 * then nowhere else, so its books are kept beside those that take their place.
 */
export async function keepReplacedBooks(books: string): Promise<void> {
  const folder = dirname(books);
  if (await isMereCopy(folder)) return;
  const scratch = `${books}.old`;
  const kept = join(folder, replacedBooksName(new Date()));
  try {
    const { root } = await copySnapshot(books, scratch);
    if (root !== (await readLastBackup(folder))?.root) await move(scratch, kept);
  } catch (error) {
    if (!isUnreadable(error)) throw error;
    await keepDamaged(books, kept);
  } finally {
    await discard(scratch);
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
