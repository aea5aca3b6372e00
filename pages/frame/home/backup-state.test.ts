/*
 * Checks the wording and timing of the backup status against a fixed clock. Each row changes a few
 * fields of a quiet base status, which then passes through backupState, backupSentence and
 * backupFacts as it does in the band. Separate tests cover the choice between two backup times and
 * the wait before the next question.
 */
import type { BackupStatus } from '@zarvo/native-contract/backup-record';
import { expect, test } from 'vitest';
import { askAgainAfterMs, backupFacts, backupSentence, backupState } from './backup-state';

/**
 * This is 15:30 in Indian time, which the expected texts use.
 */
const NOW = new Date('2026-06-15T10:00:00Z');
const at = (seconds: number) => new Date(NOW.getTime() + seconds * 1000).toISOString();
const status = (fields: Partial<BackupStatus>): BackupStatus => ({
  unavailable: false,
  backing_up: false,
  dirty: false,
  assumed: false,
  failures: 0,
  last_error: '',
  dirty_since: '',
  next_at: '',
  last_at: '',
  ...fields,
});

// The first rows also fix the precedence: unavailable wins over a running backup, and that over
// failures. In the third, 90 seconds ahead is 15:31:30, shown as 15:31, and 1.5 minutes round up
// to 2.
test.each<[Partial<BackupStatus>, string, string[], isServiceHere?: boolean]>([
  [
    { unavailable: true, backing_up: true, last_error: 'disk full' },
    'Backups are not running: disk full. Restart Zarvo.',
    [],
  ],
  [{ backing_up: true, failures: 2 }, 'Backing up now…', []],
  [{ failures: 1, dirty: true, next_at: at(90) }, 'Backup failed', ['Trying again about 15:31 (in 2 min)']],
  [
    { dirty: true, next_at: at(30) },
    'Not backed up: changes since just now',
    ['Next automatic backup about 15:30 (in under a minute)'],
  ],
  [
    { dirty: true, dirty_since: at(-86_400), next_at: at(-5) },
    'Not backed up: changes since 14-06-2026 15:30',
    ['Next automatic backup about 15:29 (due now)'],
  ],
  [{ dirty: true, assumed: true }, 'Checking for changes since the last backup', []],
  [
    { last_at: at(-60) },
    'All backed up',
    ['Next automatic backup 30 seconds after the next change', 'Last backup 15:29'],
  ],
  [{}, 'Backed up on this computer only', ['Next automatic backup 30 seconds after the next change'], true],
  [{ dirty: true }, 'Not backed up: changes since just now', [], true],
])('%o reads "%s"', (fields, sentence, facts, isServiceHere = false) => {
  const answer = status(fields);
  const state = backupState(answer, false, isServiceHere);
  expect(backupSentence(state, answer, NOW)).toBe(sentence);
  expect(backupFacts(state, answer, '', NOW).map(fact => fact.join(' '))).toEqual(facts);
});

// The status says 15:20 and the directory 15:29, so "Last backup" takes 15:29 too.
test('the later of both backups counts as the last', () => {
  const facts = backupFacts('checking', status({ last_at: at(-600) }), at(-60), NOW);
  expect(facts).toEqual([
    ['Last backup', '15:29'],
    ['Verified copy', '15:29'],
  ]);
});

// An overdue backup gives a negative distance and so counts as near, while one 240 seconds off is
// beyond the 30-second limit.
test.each<[Partial<BackupStatus>, number]>([
  [{ backing_up: true }, 5_000],
  [{ dirty: true, next_at: at(20) }, 5_000],
  [{ dirty: true, next_at: at(-5) }, 5_000],
  [{ failures: 3, dirty: true, next_at: at(240) }, 30_000],
  [{ last_at: at(-60) }, 30_000],
])('with %o the next question comes after %d ms', (fields, ms) => {
  expect(askAgainAfterMs(status(fields), NOW)).toBe(ms);
});
