import { existsSync } from 'node:fs';
import { discard } from '@zarvo/service/held-files';
import { isDamaged } from '../backup/damage';
import { takeSnapshot } from '../backup/snapshot';
import { uploadSnapshot } from '../backup/upload';
import type { ControlClient } from '../outside/control-client';
import { keepDamaged } from './keep-damaged';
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
  // Damaged books are no backup, and restoring an older backup is the way out of just that.
  if (isDamaged(books)) return keepDamaged(books, `${books}.damaged`);
  const scratch = `${books}.old`;
  try {
    const capturedAt = new Date();
    const snapshot = await takeSnapshot(books, scratch);
    await uploadSnapshot(
      client,
      snapshot,
      { kind: 'before_restore', epoch, capturedAt },
      { progress: (done, total) => tell('uploading', done, total) },
    );
    tell('preserved', 1, 1);
  } finally {
    await discard(scratch);
  }
}
