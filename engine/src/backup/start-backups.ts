import { join } from 'node:path';
import { deviceAccess, type ManagedConfig } from '../managed-config';
import type { WriteGate } from '../write-gate';
import { BackupKeeper } from './backup-keeper';
import { noteLastBackup, readLastBackup } from './last-backup';
import { runBackup } from './run-backup';

/** Keeps the books of a main device backed up from now on. */
export async function startBackups(
  config: ManagedConfig,
  books: string,
  gate: WriteGate,
): Promise<BackupKeeper> {
  const { data_dir: folder, epoch } = config;
  const task = { books, scratch: join(folder, 'backup.db'), access: deviceAccess(config), epoch };
  return new BackupKeeper({
    take: (kind, last) => runBackup({ ...task, kind, last }),
    last: await readLastBackup(folder),
    keep: record => noteLastBackup(folder, record),
    mayRun: () => gate.pausedBecause === '',
    now: Date.now,
    later(work, delayMs) {
      const timer = setTimeout(work, delayMs);
      return () => clearTimeout(timer);
    },
  });
}
