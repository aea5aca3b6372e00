/*
 * Starts a control service and a computer with open books, then checks when a restore asks for the
 * admin PIN and how a forgotten PIN is taken away. `openCounter` prepares all of it and returns
 * functions that share one `computer` variable. `startAgain` replaces that computer on the same
 * user data, so the functions go on working after a restart. The books must be closed before their
 * file is cut or the PIN is removed, and opened again before the lock is read.
 */
import { spawnSync } from 'node:child_process';
import { truncateSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { expect, onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { call } from '../control/testing/client';
import { signUp, temporaryFolder } from '../control/testing/shop';
import { closeComputer, openComputer } from '../desktop/testing/computer';

/** A main device with its year open, which can be started again, and a backup from before there was a PIN. */
async function openCounter() {
  const service = await startControlService({ dataFolder: await temporaryFolder() });
  onTestFinished(() => service.close());
  const { origin: controlUrl } = service;
  const { store: storeId, ledger: ledgerId, storeUrl, owner } = await signUp(controlUrl);
  const year = { storeId, ledgerId };
  // The computer takes the bare token, without the word that the header has before it.
  const token = owner.authorization?.replace('Bearer ', '') ?? '';
  let computer = await openComputer({ controlUrl, token });
  onTestFinished(() => closeComputer(computer));
  const backups = async (): Promise<BackupRecord[]> =>
    (await call('GET', `${storeUrl}/ledgers/${ledgerId}/backups`, owner)).json.items;
  const open = () => computer.sessions.openLedger('tab', { ...year, mode: 'local' });

  const device = Object(await computer.call('registerDevice', { storeId, label: 'Counter' }));
  // Read before any test sets a PIN, so this backup has none. It is also the one that `restore`
  // takes by default.
  const [seed] = await backups();
  const body = { device_id: device.id, ack_backups: { [ledgerId]: seed?.id } };
  await computer.call('deviceAction', { storeId, action: 'activate', body });
  await open();
  return {
    ...{ storeId, backups, open },
    userData: computer.userData,
    folder: computer.host.directory(year),
    lock: () => computer.request('GET', 'zarvo/admin-lock'),
    setPin: (pin: string) => computer.request('PUT', 'zarvo/admin-lock', { pin, current: '' }),
    restore: (pin?: string, backup = seed) =>
      computer.call('restore', { ...year, backupId: backup?.id, pin }),
    mayRestore: (pin: string) => computer.call('mayRestore', { ...year, pin }),
    close: () => computer.sessions.shutdown(),
    startAgain: async () => {
      // The old user data goes along, so the new computer finds the same books.
      computer = await openComputer({ controlUrl, token, userData: computer.userData });
    },
  };
}

test('a backup from before the PIN comes back by the PIN alone, and the books keep their lock', async () => {
  const counter = await openCounter();
  const { lock, mayRestore, open, restore } = counter;
  expect(await mayRestore('')).toBe(true);
  const { recovery_code } = await counter.setPin('2468');
  // These two wrong tries don't count towards the limit below, where five more still get a plain
  // `false`.
  expect([await mayRestore(''), await mayRestore('1357')]).toEqual([false, false]);
  await expect(restore()).rejects.toThrow('needs their admin PIN');
  // Whoever works in the books goes on.
  expect(await lock()).toMatchObject({ pin_set: true });

  await restore('2468');
  await open();
  expect(await lock()).toMatchObject({ pin_set: true });
  expect(await mayRestore(recovery_code)).toBe(true);
  // Five wrong PINs are answered; the sixth call is refused although its PIN is right.
  for (let tries = 0; tries < 5; tries += 1) expect(await mayRestore('1357')).toBe(false);
  await expect(mayRestore('2468')).rejects.toThrow('Too many wrong PINs');

  // It is the way out of damaged books, also for whoever has forgotten the PIN.
  await counter.close();
  // Cuts the closed database to its first 8192 bytes. The restore without a PIN, which was refused
  // above, must then go through.
  truncateSync(join(counter.folder, 'data.db'), 8192);
  await counter.startAgain();
  await restore();
  await open();
});

test('a PIN that the owner has forgotten is removed for good, wherever his accounts are kept', async () => {
  const { close, folder, lock, open, storeId, ...counter } = await openCounter();
  await counter.setPin('2468');
  // This restore leaves a `before_restore` backup that holds the PIN, which the end of the test
  // needs.
  await counter.restore('2468');
  await open();
  const removePin = (...words: string[]) => {
    // The control address isn't that of this test's service, so the command has to find the store
    // in the user data.
    const environment = { ZARVO_USER_DATA_DIR: counter.userData, ZARVO_CONTROL_URL: 'https://zarvo.example' };
    const { stdout, stderr } = spawnSync(
      process.execPath,
      [resolve('dist/desktop/service-command.js'), 'remove-pin', ...words],
      { encoding: 'utf8', env: { ...process.env, ...environment } },
    );
    // Both outputs are joined, so a check doesn't depend on which one carries the message.
    return stdout + stderr;
  };
  expect(removePin()).toContain(`--store ${storeId}  Asha Seeds, Warangal: 2026-27; has an admin PIN`);
  // With the books still open the command only asks to close Zarvo; the same call works after
  // `close`.
  expect(removePin('--store', storeId)).toContain('Close Zarvo');
  await close();
  expect(removePin('--store', storeId)).toContain('has no admin PIN any more');
  await counter.startAgain();
  await open();
  expect(await lock()).toMatchObject({ pin_set: false });
  // The backup that the restore made has the PIN.
  const replaced = (await counter.backups()).find(({ kind }) => kind === 'before_restore');
  // Even a backup with the PIN in it doesn't bring the lock back.
  await counter.restore('', replaced);
  await open();
  expect(await lock()).toMatchObject({ pin_set: false });
});
