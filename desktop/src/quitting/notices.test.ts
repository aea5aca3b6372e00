/*
 * Checks the sentences that the user reads about backups and about saves from other devices, and
 * which years count as needing a backup before the end. Each status starts from one in which
 * nothing is wrong, so a case names only what differs. Names are read from a stored workspace.
 */
import type { BackupStatus } from '@zarvo/native-contract/backup-record';
import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import { expect, test } from 'vitest';
import { Workspace } from '../window/workspace';
import { backupWarning, needsBackup, yearNames } from './backup-warning';
import { forwardedSaveNotice } from './forwarded-save';

const SAFE: BackupStatus = {
  unavailable: false,
  backing_up: false,
  dirty: false,
  assumed: false,
  failures: 0,
  last_error: '',
  dirty_since: '',
  next_at: '',
  last_at: '',
};
const year = (ledgerId: string, status: Partial<BackupStatus> = {}) => ({
  storeId: 's',
  ledgerId,
  status: { ...SAFE, ...status },
});
/**
 * Both tabs below show this ledger, but only the closed one has a company, so 'Asha Seeds 26-27'
 * can come from nowhere else.
 */
const ledger = { storeId: 's', ledgerId: 'named', mode: 'local' };
const NAMES = yearNames(
  Workspace.read({
    version: 1,
    ownerId: '',
    tabs: [{ id: 'a', url: '/', ledger }],
    closed: [{ id: 'b', url: '/', company: 'Asha Seeds', year: '26-27', ledger }],
  }),
);

// The last text is undefined because no warning comes back as null, whose text then reads as
// undefined: changes that wait for a backup and a silent year are no reason to warn.
test.each([
  [
    [year('named', { failures: 2, last_error: 'No space.' }), year('other', { failures: 1 })],
    'Backup failed for Asha Seeds 26-27, s other: No space. Trying again.',
  ],
  [
    [year('named', { failures: 2 }), year('other', { unavailable: true })],
    'Backups are not running for s other: unknown error. Restart Zarvo.',
  ],
  [[year('named', { dirty: true }), { storeId: 's', ledgerId: 'silent', error: 'No answer' }], undefined],
])('the strip warns of backups that need somebody: %#', (years, text) => {
  expect(backupWarning(years, NAMES)?.text).toBe(text);
});

test('before the end, whatever may have changed is backed up', () => {
  const years = [year('safe'), year('dirty', { dirty: true }), year('running', { backing_up: true })];
  const silent = { storeId: 's', ledgerId: 'silent', error: 'No answer' };
  expect([...years, silent].filter(needsBackup).map(({ ledgerId }) => ledgerId)).toEqual([
    'dirty',
    'running',
    'silent',
  ]);
});

const actor = { name: ' Ravi ', email: 'ravi@shop.example', device: 'Counter 2' };
/**
 * The device is a single blank, so the label has to trim before it looks for something to show,
 * and ends at 'Someone'.
 */
const NOBODY = { name: '', email: '', device: ' ' };

test.each<[Partial<ForwardedSave>, string]>([
  [{ actor, kind: 'invoice', ids: ['a'] }, 'Ravi on Counter 2 saved a bill'],
  [
    { actor: { ...actor, name: '' }, kind: 'note', ids: ['a', 'b'] },
    'ravi@shop.example on Counter 2 saved 2 notes',
  ],
  [{ actor: NOBODY, kind: 'voucher', ids: ['a'] }, 'Someone saved a voucher'],
])('another device’s save is told in one sentence: %#', (save, body) => {
  const whole = { storeId: 's', ledgerId: 'y', actor, kind: 'invoice' as const, ids: [], ...save };
  expect(forwardedSaveNotice(whole)).toEqual({ title: 'Zarvo', body });
});
