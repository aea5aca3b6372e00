import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { DeviceAccess } from '../outside/control-client';

/** A backup that the control service has. */
export interface TakenBackup {
  record: BackupRecord;
  pageList: Uint8Array;
  /** Whether all of the books were looked at for damage. */
  isChecked: boolean;
}

/** One backup, made in a thread of its own. */
export interface BackupTask {
  books: string;
  /** Where a copy stands until its pages are sent, if the books are too large for memory. */
  scratch: string;
  access: DeviceAccess;
  epoch: number;
  kind: 'auto' | 'manual' | 'final';
  /** The backup taken last, as far as this device knows. */
  last: BackupRecord | null;
  /** Whether changed books are looked at for damage, which takes as long as the rest of a backup. */
  checksBooks: boolean;
  /** The pages of the backup that this engine has taken last. */
  known: Uint8Array | null;
}

export type BackupOutcome =
  | ({ kind: 'taken' } & TakenBackup)
  | { kind: 'failed'; sentence: string; status: number; code: string | undefined };
