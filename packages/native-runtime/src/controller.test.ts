/*
 * Runs a Controller against a FakeHost and checks which books a device opens, replaces or hands
 * over, and what it refuses. A scenario is set by overwriting fields of the host: the authority
 * that the service reports, the answers queued for a route, or the authority remembered from
 * earlier. Results are read in two places: the session or error that the controller returns, and
 * host.done, where the host's steps stand in the order they happened. Tests that care only about
 * what follows an opening empty that list in between.
 */
import type { Authority } from '@zarvo/native-contract/authority';
import { RequestFailure } from '@zarvo/service/request-failure';
import { expect, test, vi } from 'vitest';
import { AUTHORITY, BACKUP, FakeHost } from '../testing/fake-host';
import { Controller, type ControllerOptions } from './controller';

const YEAR = { storeId: 'store', ledgerId: 'year' };
const LOCAL = { ...YEAR, mode: 'local' as const };
/**
 * AUTHORITY names this device, "here", as the main device. With another id in its place the same
 * store opens as a copy or through the other device.
 */
const ELSEWHERE = { ...AUTHORITY, primary_device_id: 'elsewhere' };
/**
 * Status 0 counts as a service that is down, as 500 and above do, so the main device may go on
 * without it. A 401 or 403 is an answer and must not lead there.
 */
const UNREACHABLE = new RequestFailure('No service', 0);

/**
 * The changes are assigned over the host's own fields, so a given "answers" replaces the whole
 * object and a given function takes the place of a method. Background tasks are off unless a test
 * turns them on, because beats would add steps to host.done at unpredictable moments.
 */
function controllerOn(changes: Partial<FakeHost>, options: ControllerOptions = {}) {
  const host = Object.assign(new FakeHost(), changes);
  const controller = new Controller(host, { retryDelaysMs: [1, 1], backgroundTasks: false, ...options });
  return { host, controller };
}

// The expected steps are exact, so an additional transfer or a changed order fails too. The main
// device must hold its lease before its engine starts. The last row has no install and no renewal,
// since an offline opening only starts the books that are already here.
test.each<[state: string, changes: Partial<FakeHost>, done: string[]]>([
  [
    'the main device works on its own copy',
    {},
    [
      'install latest (main, epoch 1)',
      'lease/renew',
      'start main',
      'engine authority {"authority":{"epoch":1,"primary_device_id":"here"}}',
    ],
  ],
  [
    'another device gets a copy of the latest backup',
    { authority: ELSEWHERE },
    ['install latest (copy, epoch 1)', 'start copy'],
  ],
  [
    'a copy that stayed on a phone opens without a transfer',
    { authority: ELSEWHERE, installed: { backupId: 'kept', epoch: 1, writable: false } },
    ['install kept (copy, epoch 1)', 'start copy'],
  ],
  [
    'a copy of an earlier epoch gives way',
    { authority: ELSEWHERE, installed: { backupId: 'kept', epoch: 0, writable: false } },
    ['install latest (copy, epoch 1)', 'start copy'],
  ],
  [
    'without the service the main device goes on',
    { answers: { authority: [UNREACHABLE] }, remembered: AUTHORITY },
    ['start main'],
  ],
])('opening: %s', async (_state, changes, done) => {
  const { host, controller } = controllerOn(changes);
  await controller.openLedger(LOCAL);
  // Opening closes whatever is open before it looks at anything else, so "stop" comes first even
  // on a fresh controller.
  expect(host.done).toEqual(['stop', ...done]);
});

test('a tab that shows an older backup gets it on a copy only, never as the books of the main device', async () => {
  const installed = async (changes: Partial<FakeHost>) => {
    // Only the copy ever asks for this backup. On the main device the requested id is dropped
    // before a backup is looked up, which is why the second expectation sees "latest".
    const answers = { 'backups/older': [{ ...BACKUP, id: 'older' }] };
    const { host, controller } = controllerOn({ ...changes, answers });
    await controller.openLedger({ ...LOCAL, backupId: 'older' });
    return host.done.filter(step => step.startsWith('install'));
  };
  expect(await installed({ authority: ELSEWHERE })).toEqual(['install older (copy, epoch 1)']);
  expect(await installed({})).toEqual(['install latest (main, epoch 1)']);
});

// The tab asks for "connected", but the authority names this device, so that mode is passed over.
// In the second row the service is down, and the remembered authority alone leads to the offline
// opening.
test.each<[state: string, changes: Partial<FakeHost>]>([
  ['as the service says', {}],
  ['as it was heard last', { answers: { authority: [UNREACHABLE] }, remembered: AUTHORITY }],
])(
  'a tab that was connected to another main device opens the books of the one that is here, %s',
  async (_state, changes) => {
    const { controller } = controllerOn(changes);
    expect(await controller.openLedger({ ...YEAR, mode: 'connected' })).toMatchObject({
      mode: 'managed_primary',
    });
  },
);

const OFFLINE = { answers: { authority: [UNREACHABLE] } };

// Each sentence is matched as a part of the error's message. Offline rows differ in what this
// device remembers: only an active authority that names it lets the opening go further, otherwise
// the service's own error comes back.
test.each<[reason: string, changes: Partial<FakeHost>, mode: 'local' | 'connected', sentence: string]>([
  ['not registered', { isRegistered: false }, 'local', 'Register this device before opening a local ledger'],
  ['moving', { authority: { ...AUTHORITY, status: 'frozen' } }, 'local', 'Finish preparing the transfer'],
  [
    'main device to be recovered',
    { authority: { ...AUTHORITY, status: 'recovery_required' } },
    'local',
    'Your primary data has been retained',
  ],
  [
    'lease over',
    { authority: ELSEWHERE },
    'connected',
    'The primary device is not available. Open a read-only copy instead.',
  ],
  ['offline, connected', { ...OFFLINE, remembered: ELSEWHERE }, 'connected', 'No service'],
  [
    'offline, nobody signed in',
    { ...OFFLINE, remembered: AUTHORITY, hasAccount: false },
    'local',
    'Sign in to open these books.',
  ],
  [
    'offline, a year that was never opened here',
    {
      ...{ ...OFFLINE, remembered: AUTHORITY, keepsBooks: async () => false },
      // The start has to fail before keepsBooks is asked. Its false then turns "No books" into the
      // sentence that tells the user to come back when the service can be reached.
      start: () => Promise.reject(new Error('No books')),
    },
    'local',
    'open them again once it can be reached',
  ],
  ['offline, another main device', { ...OFFLINE, remembered: ELSEWHERE }, 'local', 'No service'],
  ['offline, moving', { ...OFFLINE, remembered: { ...AUTHORITY, status: 'pending' } }, 'local', 'No service'],
  [
    'refused, although it was the main device',
    { answers: { authority: [new RequestFailure('Signed out', 401)] }, remembered: AUTHORITY },
    'local',
    'Signed out',
  ],
  [
    'backup not verified',
    { answers: { 'backups/latest': [{ ...BACKUP, verification_status: 'new' }] } },
    'local',
    'A verified backup for this financial year is required',
  ],
])('opening is refused: %s', async (_reason, changes, mode, sentence) => {
  const { host, controller } = controllerOn(changes);
  await expect(controller.openLedger({ ...YEAR, mode })).rejects.toThrow(sentence);
  // A "stop" is allowed here, because the open year is closed before most of these checks. Nothing
  // may have been installed or started.
  expect(host.done.filter(step => /install|start/.test(step))).toEqual([]);
});

test('the main device opens its books soon where the service neither answers nor refuses', async () => {
  const { host, controller } = controllerOn({ remembered: AUTHORITY }, { silentServiceMs: 5 });
  // This call settles only when its signal aborts. The remembered authority makes the controller
  // set a limit of 5 ms, the abort then looks like an unreachable service, and the books open
  // offline. Without a signal passed down, the opening would hang.
  host.control = (_route, { signal } = {}) =>
    new Promise((_, reject) => signal?.addEventListener('abort', () => reject(UNREACHABLE)));
  expect(await controller.openLedger(LOCAL)).toMatchObject({ mode: 'managed_primary' });
});

test('whether the main device is there says the service, whatever this computer’s clock makes of it', async () => {
  const open = (lease: Pick<Authority, 'lease_valid' | 'lease_expires_at'>) =>
    controllerOn({ authority: { ...ELSEWHERE, ...lease } }).controller.openLedger({
      ...YEAR,
      mode: 'connected',
    });
  // Both dates lie so far from today that comparing them with a local clock would give the
  // opposite answer in each case. Only lease_valid may decide.
  const [past, future] = ['2020-01-01T00:00:00.000Z', '2999-01-01T00:00:00.000Z'] as const;
  expect(await open({ lease_valid: true, lease_expires_at: past })).toMatchObject({
    mode: 'connected_primary',
  });
  await expect(open({ lease_valid: false, lease_expires_at: future })).rejects.toThrow('not available');
});

test('a take-over needs no clock: the old lease is over once the service says so', async () => {
  // FROZEN and ACK are declared further down. That works because this callback runs after the
  // whole module has loaded.
  const authority = { ...FROZEN, lease_expires_at: '2999-01-01T00:00:00.000Z' };
  const { host, controller } = controllerOn({ authority });
  await controller.deviceAction({ storeId: 'store', action: 'handoff-ack', body: ACK });
  expect(host.done.at(-1)).toBe('handoff/ack');
});

test('a lost answer of an activation is found again, not asked for twice', async () => {
  const authority = { ...AUTHORITY, epoch: 0, primary_device_id: '', status: 'unassigned' as const };
  const { host, controller } = controllerOn({ authority });
  host.answers['primary/activate'] = [new RequestFailure('Busy', 503)];
  // The first answer serves the checks, the second is read after the 503. It names this device at
  // epoch 1, above the earlier 0, so the activation counts as done and "primary/activate" appears
  // once.
  host.answers.authority = [authority, AUTHORITY];
  const request = { storeId: 'store', action: 'activate', body: { ack_backups: { year: 'seed' } } };
  expect(await controller.deviceAction(request)).toEqual(AUTHORITY);
  expect(host.done).toEqual(['stop', 'install seed (copy, epoch 0, replacing)', 'primary/activate']);
});

test.each(['ack_backup_id', 'backup_id'])('a backup named by "%s" goes into its own year', async name => {
  const authority = { ...AUTHORITY, epoch: 0, primary_device_id: '', status: 'unassigned' as const };
  const { host, controller } = controllerOn({ authority });
  // The spy still calls the real method, so the host goes on answering and recording while the
  // request body can be inspected.
  const control = vi.spyOn(host, 'control');
  await controller.deviceAction({ storeId: 'store', action: 'activate', body: { [name]: 'seed' } });
  expect(host.done).toEqual(['stop', 'install seed (copy, epoch 0, replacing)', 'primary/activate']);
  expect(control.mock.lastCall?.[1]).toMatchObject({
    body: { [name]: 'seed', ack_backups: { year: 'seed' } },
  });
});

/**
 * Has to stand above the next table, which reads it while the module loads. The ids match ACK and
 * this device, so each row can break a single condition.
 */
const FROZEN = {
  ...ELSEWHERE,
  status: 'frozen' as const,
  handoff_id: 'move',
  target_device_id: 'here',
};
const WAIT = 'Wait for the previous editing access to expire before changing primary';
const ACK = { handoff_id: 'move', ack_backups: { year: 'backup' } };

// Rows fail at successive checks: unknown action, already the main device, the action's own rule,
// and last the missing backups. In the recovery row the string "true" is no acknowledgement; it
// takes the boolean.
test.each<[action: string, authority: Partial<FakeHost>, body: Record<string, unknown>, sentence: string]>([
  ['dance', {}, {}, 'Unsupported device action'],
  ['recovery-activate', {}, ACK, 'The current primary data cannot be replaced by an activation request'],
  ['activate', { authority: ELSEWHERE }, ACK, 'A primary device is already assigned.'],
  [
    'handoff-ack',
    { authority: FROZEN },
    { ...ACK, handoff_id: 'other' },
    'This transfer is no longer assigned to this device',
  ],
  ['handoff-ack', { authority: { ...FROZEN, lease_valid: true } }, ACK, WAIT],
  [
    'recovery-activate',
    { authority: ELSEWHERE },
    { ...ACK, acknowledge_data_loss: 'true' },
    'Acknowledge the possible loss of changes before recovery',
  ],
  [
    'handoff-ack',
    { authority: FROZEN },
    { handoff_id: 'move' },
    'Restore the verified backup before making this device primary',
  ],
])('taking over is refused before anything has changed: %s', async (action, changes, body, sentence) => {
  // This hook runs just before the open year is stopped. If neither it nor any step has happened,
  // the refusal left the user's books open and untouched.
  const beforeReplacing = vi.fn();
  const { host, controller } = controllerOn(changes, { beforeReplacing });
  await expect(controller.deviceAction({ storeId: 'store', action, body })).rejects.toThrow(sentence);
  expect(host.done).toEqual([]);
  expect(beforeReplacing).not.toHaveBeenCalled();
});

test('a backup of another year ends a take-over before the service is asked', async () => {
  const { host, controller } = controllerOn({ authority: FROZEN });
  // Years are installed in the order of their entries. "year" passes and is installed, then
  // "other" names a backup that belongs to "year" and ends the action, so "handoff/ack" is never
  // sent.
  const body = { ...ACK, ack_backups: { year: 'backup', other: 'backup' } };
  await expect(controller.deviceAction({ storeId: 'store', action: 'handoff-ack', body })).rejects.toThrow(
    'Backup acknowledgement does not match this financial year',
  );
  expect(host.done).toEqual(['stop', 'install backup (copy, epoch 1, replacing)']);
});

test('a main device that is asked to move freezes, hands every year over and closes', async () => {
  const pending = { ...AUTHORITY, status: 'pending' as const, handoff_id: 'move', final_backups: {} };
  const { host, controller } = controllerOn({});
  await controller.openLedger(LOCAL);
  host.done.length = 0;
  // The year is still open, so nothing is installed or started again. Taking the backup finds the
  // authority frozen, which makes it the final one and freezes the engine once more before the
  // upload; hence the step appears twice.
  host.answers.authority = [pending, { ...pending, status: 'frozen' }];
  await controller.resumeTransfer({ storeId: 'store' });
  expect(host.done).toEqual(['engine freeze', 'handoff/freeze', 'engine freeze', 'final backup', 'stop']);
});

test.each<[heard: string, changes: Partial<FakeHost>, does: string, not: string]>([
  ['all is well', {}, 'lease/renew', 'engine freeze'],
  ['the engine is not ready', { engine: { ready: false, epoch: 1 } }, 'engine authority', 'lease/renew'],
  ['a higher epoch', { authority: { ...AUTHORITY, epoch: 2 } }, 'engine freeze', 'lease/renew'],
  [
    'removed',
    { answers: { authority: [new RequestFailure('Removed', 403, 'DEVICE_REMOVED')] } },
    'engine authority {"refused":"removed"}',
    'lease/renew',
  ],
])('a beat of the main device: %s', async (_heard, changes, does, not) => {
  const { host, controller } = controllerOn({}, { backgroundTasks: true, beatEveryMs: 5 });
  await controller.openLedger(LOCAL);
  host.done.length = 0;
  // Applied only after a normal opening, so that the change is first noticed by a beat and not by
  // the opening itself.
  Object.assign(host, changes);
  // Beats run on their own timer, so the step is polled for. It is compared by its beginning, the
  // unwanted step below by its full text.
  await expect.poll(() => host.done.some(step => step.startsWith(does))).toBe(true);
  expect(host.done).not.toContain(not);
  // Closing aborts the background tasks, which would otherwise go on beating after the test.
  await controller.closeLedger();
});
