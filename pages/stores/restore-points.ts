import type { BackupKind, BackupRecord } from '@zarvo/native-contract/backup-record';
import type { ControlLedger } from '@zarvo/native-contract/control/stores';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { ActiveSession } from '~/runtime/session/active-session';
import { megabytes } from './operation-text';

export interface RestorePointRow {
  id: string;
  /** When the backup was taken, as DD-MM-YYYY HH:MM. */
  taken: string;
  capturedAt: string;
  kind: string;
  kept: string;
  size: string;
  pinned: boolean;
}

const KIND_LABELS: Record<BackupKind, string> = {
  auto: 'Automatic',
  manual: 'Back up now',
  final: 'Before transfer',
  seed: 'First backup',
  before_restore: 'Before restore',
  imported: 'Imported',
};

const RETENTION_LABELS: Record<BackupRecord['retention'], string> = {
  kept: 'Always',
  recent: '72 hours',
  hourly: 'Hourly',
  daily: 'Daily',
  monthly: 'Monthly',
};

export function backupKindLabel(kind: string, source: string): string {
  if (kind === 'seed' && source === 'migrator') return 'Converted books';
  // A newer service may send a kind that isn't known here.
  return KIND_LABELS[kind as BackupKind] ?? kind;
}

export function restorePointRow(backup: BackupRecord): RestorePointRow {
  const { id, captured_at, kind, source, pinned, retention, source_size } = backup;
  return {
    id,
    taken: formatIstDateTime(captured_at),
    capturedAt: captured_at,
    kind: backupKindLabel(kind, source),
    kept: pinned ? 'Pinned' : (RETENTION_LABELS[retention] ?? RETENTION_LABELS.recent),
    size: `${megabytes(source_size)} MB`,
    pinned,
  };
}

/** The backups that a year can be restored to, the newest first. */
export function restorePoints(backups: readonly BackupRecord[]): RestorePointRow[] {
  return backups
    .filter(backup => backup.verification_status === 'verified')
    .sort((a, b) => compareCodeOrder(b.captured_at, a.captured_at))
    .map(restorePointRow);
}

/** How the backup that a read-only copy shows stands to the latest one of its year. */
export function backupInfo(
  session: Pick<ActiveSession, 'backupId' | 'backupCapturedAt'>,
  ledger: ControlLedger | null,
): { id: string; at: string; latestAt: string; older: boolean } {
  const id = session.backupId ?? '';
  const latestAt = ledger?.latest_backup?.captured_at ?? '';
  const latestId = ledger?.latest_verified_backup_id ?? '';
  const older = id !== '' && latestId !== '' && id !== latestId;
  return { id, latestAt, older, at: session.backupCapturedAt || (id && !older ? latestAt : '') };
}

const LITTLE_BEHIND_MS = 60 * 60_000;

/**
 * Whether a copy is only a little behind the latest backup. A shop at work backs up every few minutes, so whoever reads
 * a copy always is: nothing that he has to be warned of.
 */
export function isLittleBehind(takenAt: string, latestAt: string): boolean {
  return Date.parse(latestAt) - Date.parse(takenAt) < LITTLE_BEHIND_MS;
}

export function isFinalBackupVerified(
  backups: readonly BackupRecord[],
  device: string,
  epoch: number,
): boolean {
  const made = backups.find(backup => backup.device === device && backup.epoch === epoch);
  return made?.kind === 'final' && made.verification_status === 'verified';
}
