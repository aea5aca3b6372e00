import { Worker } from 'node:worker_threads';
import { Refusal } from '@zarvo/service/refusal';
import { workerScript } from '../threads/worker-script';
import type { BackupOutcome, BackupTask, TakenBackup } from './backup-task';

/** Makes a backup in a thread that lives as long as it takes. */
export function runBackup(task: BackupTask): Promise<TakenBackup> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(workerScript('backup-worker'), { workerData: task });
    worker.once('message', (outcome: BackupOutcome) => {
      if (outcome.kind === 'taken') resolve(outcome);
      else reject(new Refusal(outcome.status || 503, outcome.sentence, outcome.code));
    });
    worker.once('error', reject);
    worker.once('exit', () => reject(new Refusal(500, 'The backup stopped halfway.')));
  });
}
