import { existsSync } from 'node:fs';
import { copyFile, rm } from 'node:fs/promises';
import { openReadOnly } from '@zarvo/service/database';
import { storageTrouble } from '@zarvo/service/storage-refusal';
import { takeSnapshot } from '../backup/snapshot';
import { uploadSnapshot } from '../backup/upload';
import type { ControlClient } from '../control-client';
import type { TellProgress } from './tell-progress';

/** Keeps the books that a restore replaces as a backup of their own, so that they can be restored in turn. */
export async function preserveBooks(
  client: ControlClient,
  books: string,
  epoch: number,
  tell: TellProgress,
): Promise<void> {
  // Restoring a backup is the way out also for whoever has lost the file.
  if (!existsSync(books)) return;
  // No backup service takes damaged books, and restoring an older backup is the way out of just that.
  if (isDamaged(books)) {
    await copyFile(books, `${books}.damaged`);
    return;
  }
  const scratch = `${books}.old`;
  try {
    const capturedAt = new Date();
    const snapshot = await takeSnapshot(books, scratch);
    await uploadSnapshot(client, snapshot, { kind: 'before_restore', epoch, capturedAt }, (done, total) =>
      tell('uploading', done, total),
    );
  } finally {
    await rm(scratch, { force: true });
  }
}

function isDamaged(books: string): boolean {
  try {
    const database = openReadOnly(books);
    try {
      return database.pragma('quick_check', { simple: true }) !== 'ok';
    } finally {
      database.close();
    }
  } catch (error) {
    return storageTrouble(error) === 'damaged';
  }
}
