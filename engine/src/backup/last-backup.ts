import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { remove } from '@zarvo/service/held-files';
import { writeFileSafely } from '@zarvo/service/safe-file';

// The backup taken last is noted beside the books: inside them, each backup would call for the next.

/** Null when it isn't known; the books are then compared with the control service's latest backup. */
export async function readLastBackup(folder: string): Promise<BackupRecord | null> {
  try {
    return JSON.parse(await readFile(recordFile(folder), 'utf8'));
  } catch {
    return null;
  }
}

/** The backup itself is safe by now, so a full disk here is no failure of it. */
export async function noteLastBackup(folder: string, record: BackupRecord): Promise<void> {
  await writeFileSafely(recordFile(folder), JSON.stringify(record)).catch(error => console.error(error));
}

export async function forgetLastBackup(folder: string): Promise<void> {
  await remove(recordFile(folder));
}

/** Whose answer doesn't come may be the latest backup all the same: it is known by its pages. */
export async function noteSending(folder: string, root: string): Promise<void> {
  await writeFileSafely(sendingFile(folder), root).catch(error => console.error(error));
}

export function readSending(folder: string): Promise<string> {
  return readFile(sendingFile(folder), 'utf8').catch(() => '');
}

function sendingFile(folder: string): string {
  return join(folder, 'backup-sent.txt');
}

function recordFile(folder: string): string {
  return join(folder, 'backup.json');
}
