/** What an opened year hands to its pages. */
export interface LedgerSession {
  apiBaseUrl: string;
  headers: Record<string, string>;
  mode: LedgerMode;
  storeId: string;
  ledgerId: string;
  /** Absent for a main device that was opened without the control service. */
  leaseExpiresAt?: string;
  /** The backup that a read-only copy shows, and when it was taken. */
  backupId?: string;
  backupCapturedAt?: string;
  /** This device's own books of the year, kept when those of another main device took their place. */
  replacedBooks?: string;
  /** Only ever false: the year was frozen after it had been opened. */
  writeAllowed?: false;
}

export type LedgerMode = 'managed_primary' | 'managed_readonly' | 'connected_primary';

export type OperationPhase =
  | 'connecting'
  | 'finding'
  | 'checking'
  | 'downloading'
  | 'uploading'
  | 'verifying'
  | 'lifting'
  | 'starting'
  | 'closing';

export interface OperationProgress {
  storeId: string;
  ledgerId: string;
  phase: OperationPhase;
  receivedBytes?: number;
  totalBytes?: number;
}
