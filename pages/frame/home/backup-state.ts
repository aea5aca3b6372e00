import type { BackupStatus } from '@zarvo/native-contract/backup-record';
import { formatIstDateTime } from '@zarvo/values/indian-time';

type BackupState = 'stopped' | 'backing-up' | 'failed' | 'changes' | 'checking' | 'backed-up' | 'only-here';

/** `isServiceHere`: the control service, and with it each backup, is on this very computer. */
export function backupState(status: BackupStatus, running: boolean, isServiceHere: boolean): BackupState {
  if (status.unavailable) return 'stopped';
  if (running || status.backing_up) return 'backing-up';
  if (status.failures > 0) return 'failed';
  if (status.dirty) return status.assumed ? 'checking' : 'changes';
  return isServiceHere ? 'only-here' : 'backed-up';
}

const ASK_EVERY_MS = 5_000;
const REST_MS = 30_000;

/**
 * How long the status may be left alone. By itself it changes only while a backup runs or is about to begin, and each
 * request wakes the computer a hundred times.
 */
export function askAgainAfterMs(status: BackupStatus | undefined, now: Date): number {
  if (!status || status.backing_up) return ASK_EVERY_MS;
  const isNextNear = status.next_at !== '' && Date.parse(status.next_at) - now.getTime() <= REST_MS;
  return isNextNear ? ASK_EVERY_MS : REST_MS;
}

export function backupSentence(state: BackupState, status: BackupStatus, now: Date): string {
  const reason = status.last_error && `: ${status.last_error}`;
  switch (state) {
    case 'stopped':
      return `Backups are not running${reason}. Restart Zarvo.`;
    case 'backing-up':
      return 'Backing up now…';
    case 'failed':
      return `Backup failed${reason}`;
    case 'changes':
      return `Not backed up: changes since ${status.dirty_since ? recentTime(status.dirty_since, now) : 'just now'}`;
    case 'checking':
      return 'Checking for changes since the last backup';
    case 'backed-up':
      return 'All backed up';
    case 'only-here':
      return 'Backed up on this computer only';
  }
}

/** The further particulars, each with its label. `latestAt` is the latest backup that the control service keeps. */
export function backupFacts(
  state: BackupState,
  status: BackupStatus,
  latestAt: string,
  now: Date,
): [label: string, value: string][] {
  const next = status.next_at && `about ${recentTime(status.next_at, now)} (${dueText(status.next_at, now)})`;
  const last = latestTime(status.last_at, latestAt);
  const isBackedUp = state === 'backed-up' || state === 'only-here';
  const facts: [string, string][] = [
    ['Trying again', state === 'failed' ? next : ''],
    ['Next automatic backup', state === 'changes' || state === 'checking' ? next : ''],
    ['Next automatic backup', isBackedUp ? '30 seconds after the next change' : ''],
    ['Last backup', last && recentTime(last, now)],
    ['Verified copy', latestAt && recentTime(latestAt, now)],
  ];
  return facts.filter(([, value]) => value !== '');
}

function dueText(time: string, now: Date): string {
  const minutes = Math.ceil((Date.parse(time) - now.getTime()) / 60_000);
  if (minutes <= 0) return 'due now';
  return minutes === 1 ? 'in under a minute' : `in ${minutes} min`;
}

function latestTime(a: string, b: string): string {
  if (!a || !b) return a || b;
  return Date.parse(a) >= Date.parse(b) ? a : b;
}

/** HH:MM for a time of today, else with its date. */
function recentTime(time: string, now: Date): string {
  const text = formatIstDateTime(time);
  const [date, clock = ''] = text.split(' ');
  return date === formatIstDateTime(now.getTime()).split(' ')[0] ? clock : text;
}
