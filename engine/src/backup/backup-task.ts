import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { DeviceAccess } from '../control-client';

/** One backup, made in a thread of its own. */
export interface BackupTask {
  books: string;
  /** Where the copy stands until its pages are sent. */
  scratch: string;
  access: DeviceAccess;
  epoch: number;
  kind: 'auto' | 'manual' | 'final';
  /** The backup taken last, as far as this device knows. */
  last: BackupRecord | null;
}

export type BackupOutcome =
  | { kind: 'taken'; record: BackupRecord }
  | { kind: 'failed'; sentence: string; status: number; code: string | undefined };
