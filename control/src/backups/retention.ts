import type { BackupKind, BackupRecord } from '@zarvo/native-contract/backup-record';
import { indianTime } from '@zarvo/values/indian-time';

// Backups come up to twice a minute. The older they are, the fewer are kept.

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;

const KEPT_KINDS: ReadonlySet<BackupKind> = new Set([
  'seed',
  'final',
  'manual',
  'before_restore',
  'imported',
]);

/** For backups of each age, how much of the time as text, in the shops' zone, one kept backup stands for. */
const STEPS = [
  { retention: 'recent', untilMs: 72 * HOUR_MS, period: 'all' },
  { retention: 'hourly', untilMs: 14 * DAY_MS, period: 'YYYY-MM-DD HH'.length },
  { retention: 'daily', untilMs: 90 * DAY_MS, period: 'YYYY-MM-DD'.length },
  { retention: 'monthly', untilMs: Number.POSITIVE_INFINITY, period: 'YYYY-MM'.length },
] as const;

export interface AgingBackup {
  number: number;
  kind: BackupKind;
  pinned: number;
  captured_at: string;
}

export function retentionOf(backup: AgingBackup, now: number): BackupRecord['retention'] {
  return backup.pinned || KEPT_KINDS.has(backup.kind) ? 'kept' : stepOf(backup, now).retention;
}

/** Finds the backups of one year that have had their time; of each hour, day or month the newest one stays. */
export function outlived<Backup extends AgingBackup>(backups: Backup[], now: number): Backup[] {
  const covered = new Set<string>();
  const newestFirst = backups.toSorted((a, b) => b.number - a.number);
  return newestFirst.filter(backup => {
    if (retentionOf(backup, now) === 'kept') return false;
    const { period } = stepOf(backup, now);
    if (period === 'all') return false;
    const local = indianTime(backup.captured_at).slice(0, period);
    if (covered.has(local)) return true;
    covered.add(local);
    return false;
  });
}

function stepOf(backup: AgingBackup, now: number) {
  const age = now - Date.parse(backup.captured_at);
  return STEPS.find(step => age < step.untilMs) ?? STEPS[3];
}
