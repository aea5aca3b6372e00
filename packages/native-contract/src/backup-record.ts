/** One backup of a year, as the control service describes it. */
export interface BackupRecord {
  id: string;
  ledger_id: string;
  /** "verified" once the whole file has been put together and opened; nothing else is ever installed. */
  verification_status: string;
  /** SHA-256 of the list of page digests. */
  root: string;
  /** SHA-256 of the whole file. */
  sha256: string;
  source_size: number;
  captured_at: string;
  kind: BackupKind;
  source: string;
  pinned: boolean;
  retention: 'kept' | 'recent' | 'hourly' | 'daily' | 'monthly';
  /** Id of the device that made it. */
  device: string;
  epoch: number;
}

export type BackupKind = 'auto' | 'manual' | 'final' | 'seed' | 'before_restore' | 'imported';

/** How far the running engine's own backups are. Times are ISO texts, empty when there is none. */
export interface BackupStatus {
  unavailable: boolean;
  backing_up: boolean;
  dirty: boolean;
  /** After a start, until the books have been compared with the last backup. */
  assumed: boolean;
  failures: number;
  last_error: string;
  dirty_since: string;
  next_at: string;
  last_at: string;
}

/** The database's own page size: a backup sends only the pages that the service lacks. */
export const BACKUP_PAGE_BYTES = 4096;
