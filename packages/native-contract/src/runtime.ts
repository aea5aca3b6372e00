import * as z from 'zod/mini';
import type { HeardAuthority } from './authority';
import type { BackupRecord, BackupStatus } from './backup-record';
import type { NativeBuild } from './build-record';
import type { DatedTables } from './dated-tables';
import { endpoint } from './endpoint';

// How the desktop process steers the engine of an open year. None of these calls waits for the books, but for the
// backup that one of them asks for.

export interface RuntimeStatus {
  ready: boolean;
  store_id: string;
  device_id: string;
  epoch: number;
  /** "secondary" for a read-only copy. */
  role: 'primary' | 'secondary';
  write_allowed: boolean;
  /** Another device keeps the books now. */
  replaced: boolean;
  /** The control service hasn't been heard for a while. */
  offline: boolean;
  /** Another year of the company, which has to be open for a while: it lacks what was entered late before it. */
  needed_year?: string;
}

export const readRuntimeStatus = endpoint('GET', '/api/zarvo/runtime/status').answers<RuntimeStatus>();

const heardAuthority: z.ZodMiniType<HeardAuthority> = z.union([
  z.object({
    authority: z.object({
      epoch: z.int().check(z.gte(0)),
      primary_device_id: z.string(),
      without_backup: z.optional(z.array(z.string())),
    }),
  }),
  z.object({ refused: z.enum(['removed', 'refused']) }),
]);

export const tellAuthority = endpoint('POST', '/api/zarvo/runtime/authority', {
  body: heardAuthority,
}).answers();

/** What has changed since that change; answers once there is something, and 204 when nothing came for a while. */
export const awaitChanges = endpoint('GET', '/api/zarvo/runtime/changes', {
  query: z.object({ since: z.coerce.number() }),
}).answers<DatedTables | null>();

/** Answers once the saves under way have ended; none follow. */
export const freezeBooks = endpoint('POST', '/api/zarvo/runtime/freeze').answers();

export const shutDownEngine = endpoint('POST', '/api/zarvo/runtime/shutdown').answers();

export const backUpBooks = endpoint('POST', '/api/zarvo/runtime/backup', {
  body: z.object({ kind: z.enum(['manual', 'final', 'auto']) }),
}).answers<BackupRecord>();

export const readBackupStatus = endpoint('GET', '/api/zarvo/runtime/backup').answers<BackupStatus>();

/** Costs nothing, so that it also serves to measure how quickly the main device answers. */
export const readBuild = endpoint('GET', '/api/zarvo/version').answers<NativeBuild>();
