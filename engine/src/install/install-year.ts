import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { lockFolder } from '@zarvo/service/folder-lock';
import { discard } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { RequestFailure } from '@zarvo/service/request-failure';
import { writeFileSafely } from '@zarvo/service/safe-file';
import { storageTrouble } from '@zarvo/service/storage-refusal';
import { opensLock, wrongPin } from '../admin-lock/pin';
import { readHeader } from '../books-file';
import { ControlClient } from '../outside/control-client';
import { deviceAccess, type InstallConfig } from '../outside/managed-config';
import { requireKnownSchema } from '../schema/migrate';
import { carryDrafts } from './carry-drafts';
import { fetchBooks } from './fetch-books';
import { keepReplacedBooks } from './keep-replaced';
import { preserveBooks } from './preserve-books';
import { replaceBooks } from './replace-books';
import { carryLock, replacedLock } from './replaced-lock';
import type { TellProgress } from './tell-progress';

/** An engine that lost its desktop process ends by itself a few seconds later. */
const LOCK_PATIENCE_MS = 20_000;

/**
 * Puts a verified backup in place of a year's books. Until the very last step nothing of the old ones is touched.
 * `readPin` gives what was typed by whoever restores.
 */
export async function installYear(
  config: InstallConfig,
  tell: TellProgress,
  readPin: () => Promise<string>,
): Promise<void> {
  const folder = config.data_dir;
  const books = join(folder, 'data.db');
  const fetched = join(folder, 'data.db.new');
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const lock = await lockFolder(folder, LOCK_PATIENCE_MS);
  try {
    const adminLock = config.needs_pin ? replacedLock(books) : null;
    if (adminLock && !(await opensLock(adminLock, await readPin()))) throw wrongPin();
    const client = new ControlClient(deviceAccess(config));
    if (config.preserve) await preserveBooks(client, books, config.epoch, tell);
    await fetchBooks({
      client,
      backupId: config.backup_id,
      root: config.root,
      old: books,
      target: fetched,
      tell,
    });
    // A device that could not open them would leave the company without a main device that works.
    requireKnownSchema(readHeader(fetched).schema);
    if (config.preserve) carryDrafts(books, fetched);
    else if (existsSync(books)) await keepReplacedBooks(books);
    if (adminLock) carryLock(adminLock, fetched);
    await replaceBooks(books, fetched);
    await writeFileSafely(join(folder, 'installation.json'), JSON.stringify(config.installation));
  } catch (error) {
    throw sentenceFor(error);
  } finally {
    await discard(fetched);
    lock.release();
  }
}

function sentenceFor(error: unknown): Refusal {
  if (error instanceof Refusal) return error;
  if (error instanceof RequestFailure) return new Refusal(error.status || 503, error.message);
  console.error(error);
  return new Refusal(
    500,
    storageTrouble(error) === 'full'
      ? 'There is no room on this disk for the backup; existing data has been retained'
      : 'The backup could not be installed; existing data has been retained',
  );
}
