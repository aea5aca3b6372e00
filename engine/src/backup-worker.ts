import { dirname } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { PLACE_LENGTH } from '@zarvo/native-contract/control/backups';
import { openReadOnly } from '@zarvo/service/database';
import { discard } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { RequestFailure } from '@zarvo/service/request-failure';
import { refusalOf, storageTrouble } from '@zarvo/service/storage-refusal';
import { oneLine } from '@zarvo/values/format';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import type { BackupOutcome, BackupTask, TakenBackup } from './backup/backup-task';
import { requireSound } from './backup/damage';
import { noteSending, readSending } from './backup/last-backup';
import { takeSnapshot } from './backup/snapshot';
import { uploadSnapshot } from './backup/upload';
import { companyValue } from './company-value';
import { ControlClient } from './outside/control-client';

const task: BackupTask = workerData;
parentPort?.postMessage(await carryOut(task));

async function carryOut(task: BackupTask): Promise<BackupOutcome> {
  try {
    return { kind: 'taken', ...(await takeBackup(task)) };
  } catch (error) {
    return outcomeOf(error);
  } finally {
    await discard(task.scratch);
  }
}

async function takeBackup(task: BackupTask): Promise<TakenBackup> {
  const { books, scratch, access, epoch, kind, last, known, checksBooks } = task;
  const client = new ControlClient(access);
  const capturedAt = new Date();
  const snapshot = await takeSnapshot(books, scratch);
  const { pageList } = snapshot;
  const folder = dirname(books);
  if (kind === 'auto') {
    // Books that are opened and closed again are the same as before, and so is their backup. A service that doesn't
    // answer is taken to have it.
    const latest = await client.latestBackup().catch((error: unknown) => {
      if (last?.root === snapshot.root) return last;
      throw error;
    });
    if (latest?.root === snapshot.root) return { record: latest, pageList, isChecked: false };
    if (last && latest) await requireNewest(folder, last, latest);
  }
  if (checksBooks) requireSound(books);
  await noteSending(folder, snapshot.root);
  const backup = { kind, epoch, capturedAt, place: readPlace(books) };
  const record = await uploadSnapshot(client, snapshot, backup, known ? { known } : {});
  return { record, pageList, isChecked: checksBooks };
}

function readPlace(books: string): string {
  const database = openReadOnly(books);
  try {
    return oneLine(companyValue(database, 'place')).slice(0, PLACE_LENGTH);
  } finally {
    database.close();
  }
}

/**
 * A computer that got an old copy of its disk back opens books that lack what came later, and so does one of two that
 * work with copies of one disk. Backed up by themselves, they would become the latest backup, and nobody would miss
 * anything before it is too late.
 */
async function requireNewest(folder: string, last: BackupRecord, latest: BackupRecord): Promise<void> {
  if (latest.captured_at <= last.captured_at) return;
  // The service may have taken one in without this computer hearing of it.
  if (latest.root === (await readSending(folder))) return;
  throw new Refusal(
    409,
    `These books are older than their backup of ${formatIstDateTime(latest.captured_at)}. Restore that one in Devices and backups, or choose “Back up now” to go on with these. If another computer works with a copy of this disk, close Zarvo on one of the two first: each saves into books of its own.`,
  );
}

function outcomeOf(error: unknown): BackupOutcome {
  if (error instanceof Refusal) {
    return { kind: 'failed', sentence: error.message, status: error.status, code: error.code };
  }
  if (error instanceof RequestFailure) {
    return { kind: 'failed', sentence: error.message, status: error.status, code: error.reason };
  }
  console.error(error);
  const sentence =
    storageTrouble(error) === 'full'
      ? 'There is no room on this disk for the copy that a backup needs.'
      : (refusalOf(error)?.message ?? 'The backup could not be made.');
  return { kind: 'failed', sentence, status: 500, code: undefined };
}
