import { parentPort, workerData } from 'node:worker_threads';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { discard } from '@zarvo/service/held-files';
import { RequestFailure } from '@zarvo/service/request-failure';
import { refusalOf, storageTrouble } from '@zarvo/service/storage-refusal';
import type { BackupOutcome, BackupTask, TakenBackup } from './backup/backup-task';
import { requireSound } from './backup/damage';
import { takeSnapshot } from './backup/snapshot';
import { uploadSnapshot } from './backup/upload';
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
  const unchanged = (record: BackupRecord) => ({ record, pageList, isChecked: false });
  if (kind === 'auto') {
    // Books that are opened and closed again are the same as before, and so is their backup.
    if (last?.root === snapshot.root && (await client.stillHolds(last))) return unchanged(last);
    const latest = await client.latestBackup();
    if (latest?.root === snapshot.root) return unchanged(latest);
  }
  if (checksBooks) requireSound(books);
  const record = await uploadSnapshot(client, snapshot, { kind, epoch, capturedAt }, known ? { known } : {});
  return { record, pageList, isChecked: checksBooks };
}

function outcomeOf(error: unknown): BackupOutcome {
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
