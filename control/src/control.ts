import type { BooksDatabase } from '@zarvo/service/database';
import type { SerialQueue } from '@zarvo/service/serial-queue';
import type { TryLimit } from './accounts/try-limit';
import type { BackupLoad } from './backups/backup-load';
import type { WholeChecks } from './backups/whole-checks';
import type { BillReader } from './bill-reader/bill-reader';
import type { PageFiles } from './records/page-files';
import type { Relay } from './relay/relay';

/** What every call works with. */
export interface Control {
  /** Accounts, companies, devices and the list of backups. */
  database: BooksDatabase;
  /** The pages of which the backups are made. */
  pages: PageFiles;
  /** Milliseconds since 1970. */
  now(): number;
  leaseMs: number;
  /** A folder for files that live as long as one call; emptied at each start. */
  scratch: string;
  /** The file that says how the e-invoice portal is reached; there needn't be one. */
  portalSettings: string;
  passwordTries: { byNetwork: TryLimit; byNetworkAndEmail: TryLimit };
  /** Counts the accounts made from each network, since each keeps its first books for good. */
  newAccounts: TryLimit;
  relay: Relay;
  backupLoad: BackupLoad;
  /** What devices send leaves so much of the disk for sign-ins, leases and new accounts. */
  leftByDevicesBytes: number;
  /** Puts long answers together one after another: each takes as much memory as it is long. */
  longAnswers: SerialQueue;
  wholeChecks: WholeChecks;
  billReader: BillReader;
}

export interface ControlCall extends Control {
  /** Aborted once the caller no longer waits for its answer. */
  hungUp: AbortSignal;
}

/** What keeps accounts and backups, without the service around it. */
export type ControlRecords = Pick<Control, 'database' | 'pages' | 'now'>;

/** The present time as text, or the time so much later. */
export function timeText(control: ControlRecords, laterMs = 0): string {
  return new Date(control.now() + laterMs).toISOString();
}

/** Makes all of a change or nothing of it; nobody else changes anything meanwhile. */
export function inOneStep<Result>(control: ControlRecords, change: () => Result): Result {
  return control.database.transaction(change).immediate();
}
