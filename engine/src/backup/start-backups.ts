import { join } from 'node:path';
import { deviceAccess, type ManagedConfig } from '../outside/managed-config';
import type { WriteGate } from '../outside/write-gate';
import { dropOlderBooks } from '../schema/migrate';
import { BackupKeeper } from './backup-keeper';
import { noteLastBackup, readLastBackup } from './last-backup';
import { runBackup } from './run-backup';

const CHECK_EVERY_MS = 3_600_000;

/** Keeps the books of a main device backed up from now on. */
export async function startBackups(
  config: ManagedConfig,
  books: string,
  gate: WriteGate,
): Promise<BackupKeeper> {
  const { data_dir: folder, epoch } = config;
  const task = { books, scratch: join(folder, 'backup.db'), access: deviceAccess(config), epoch };
  let known: Uint8Array | null = null;
  let checkedAt = Number.NEGATIVE_INFINITY;
  return new BackupKeeper({
    async take(kind, last) {
      const startedAt = performance.now();
      const checksBooks = kind !== 'auto' || startedAt - checkedAt >= CHECK_EVERY_MS;
      const { record, pageList, isChecked } = await runBackup({ ...task, kind, last, known, checksBooks });
      known = pageList;
      if (isChecked) checkedAt = startedAt;
      return record;
    },
    last: await readLastBackup(folder),
    async keep(record) {
      await noteLastBackup(folder, record);
      await dropOlderBooks(folder);
    },
    mayRun: () => gate.pausedBecause === '',
    now: Date.now,
    later(work, delayMs) {
      const timer = setTimeout(work, delayMs);
      return () => clearTimeout(timer);
    },
  });
}
