import * as z from 'zod/mini';
import type { BackupRecord } from '../backup-record';
import type { NativeBuild } from '../build-record';
import { endpoint, STRANGERS_BYTES } from '../endpoint';

// What the pages of the online edition ask of the server that they come from, by its session cookie.

export interface OnlineSession {
  email: string;
}

export const readOnlineSession = endpoint('GET', '/api/session').answers<OnlineSession>();

export const signInOnline = endpoint('POST', '/api/session', {
  maxBodyBytes: STRANGERS_BYTES,
  body: z.object({
    email: z.string().check(z.trim(), z.maxLength(254)),
    password: z.string().check(z.maxLength(256)),
  }),
}).answers<OnlineSession>();

export const signOutOnline = endpoint('DELETE', '/api/session').answers();

export const readOnlineVersion = endpoint('GET', '/api/version').answers<NativeBuild>();

/** One financial year that the signed-in user may read. */
export interface OnlineLedger {
  ledger_id: string;
  store_id: string;
  store_name: string;
  gstin: string;
  fy_start: string;
  fy_end: string;
  /** Empty, like its time, for a year without a verified backup. */
  latest_backup_id: string;
  latest_captured_at: string;
}

export const listOnlineLedgers = endpoint('GET', '/api/ledgers').answers<{ items: OnlineLedger[] }>();

export interface OnlineBackupPage {
  items: BackupRecord[];
  /** Empty on the last page. */
  next_cursor: string;
}

export const listOnlineBackups = endpoint('GET', '/api/ledgers/:ledger/backups', {
  query: z.object({ before: z.optional(z.coerce.number().check(z.int(), z.gte(0))) }),
}).answers<OnlineBackupPage>();

/** How far a backup is on its way to being read. */
export interface SnapshotState {
  state: 'downloading' | 'starting' | 'ready' | 'failed';
  /** Bytes. */
  done: number;
  total: number;
  error: string;
  ledger_id: string;
  store_name: string;
  gstin: string;
  fy_start: string;
  fy_end: string;
  captured_at: string;
  kind: string;
  source: string;
}

/** Opens a backup; one that failed to open is tried again. */
export const openSnapshot = endpoint('POST', '/api/snapshots/:backup').answers<SnapshotState>();

export const readSnapshot = endpoint('GET', '/api/snapshots/:backup').answers<SnapshotState>();
