/*
 * Follows one ledger through its life on two computers, without a window: activation, reading
 * along, an orderly handover, a takeover after a loss, restoring backups, and a restart without
 * the service. Each stage writes a different place name through `move` and reads it with
 * `placeOn`, so the name tells which state of the books a computer has. The stages depend on each
 * other, as the epoch, the backups and the role of each computer carry over from one to the next.
 */
import type { Authority } from '@zarvo/native-contract/authority';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { openReadOnly, value } from '@zarvo/service/database';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type ControlService, startControlService } from '../control/src/service';
import { call } from '../control/testing/client';
import { ownPort } from '../control/testing/own-port';
import { signUp, temporaryFolder } from '../control/testing/shop';
import { closeComputer, openComputer } from '../desktop/testing/computer';

const LEASE_MS = 1000;
/**
 * Ten checks fit into one lease, so a computer can notice a change before its lease ends.
 */
const CHECK_EVERY_MS = 100;
const PATIENCE = { timeout: 30_000, interval: 20 };

test('a shop moves its books from one computer to another and back, and loses nothing', async () => {
  const dataFolder = await temporaryFolder();
  const port = await ownPort();
  // The same folder and port let a later run continue with the same data at the same address.
  const startService = () => startControlService({ dataFolder, port, leaseMs: LEASE_MS });
  let service: ControlService = await startService();
  onTestFinished(() => service.close());
  const { origin } = service;
  const { store: storeId, ledger: ledgerId, storeUrl, owner } = await signUp(origin);
  const token = owner.authorization?.replace('Bearer ', '') ?? '';
  const year = { storeId, ledgerId };

  // Without `userData` this is a new computer; with it, a new start of one that was there before.
  const start = async (userData?: string) => {
    const computer = await openComputer({
      controlUrl: origin,
      token,
      checkEveryMs: CHECK_EVERY_MS,
      ...(userData && { userData }),
    });
    onTestFinished(() => closeComputer(computer));
    return computer;
  };
  const readAuthority = async (): Promise<Authority> =>
    (await call('GET', `${storeUrl}/authority`, owner)).json;
  const backups = async (): Promise<BackupRecord[]> =>
    (await call('GET', `${storeUrl}/ledgers/${ledgerId}/backups`, owner)).json.items;
  // The service must count the old main device's lease as over before another computer takes the
  // role.
  const leaseIsOver = () =>
    vi.waitFor(async () => expect((await readAuthority()).lease_valid).toBe(false), PATIENCE);

  const counter = await start();
  const office = await start();
  // `more` is spread last, so it can replace the mode or add a backup.
  const open = (computer: typeof counter, more: { mode?: 'local' | 'connected'; backupId?: string } = {}) =>
    computer.sessions.openLedger('tab', { ...year, mode: 'local', ...more });
  const move = (computer: typeof counter, place: string) =>
    computer.request('PUT', 'zarvo/company-particulars', { place });
  const placeOn = async (computer: typeof counter) => {
    const { items } = await computer.request('GET', 'collections/company_info/records?perPage=200');
    return items.find(({ key }: { key: string }) => key === 'place').value;
  };

  // The counter becomes the main device, with the empty books that signing up has made.
  await expect(open(counter)).rejects.toThrow('Register this device before opening a local ledger');
  const counterDevice = { id: '' };
  // The label is sent with spaces around it and comes back trimmed.
  Object.assign(counterDevice, await counter.call('registerDevice', { storeId, label: ' Counter ' }));
  expect(counterDevice).toMatchObject({ label: 'Counter' });
  // The list has the newest backup first; here it holds the one made at sign-up, which activation
  // has to acknowledge.
  const [seed] = await backups();
  const seedBackup = { [ledgerId]: seed?.id };
  await counter.call('deviceAction', {
    storeId,
    action: 'activate',
    body: { device_id: counterDevice.id, ack_backups: seedBackup },
  });
  expect(await open(counter)).toMatchObject({ mode: 'managed_primary', leaseExpiresAt: expect.any(String) });
  await move(counter, 'Tenali');
  const first = await counter.call('backup', year);
  expect(first).toMatchObject({ kind: 'manual', verification_status: 'verified' });

  // The office reads along.
  const officeDevice = { id: '' };
  Object.assign(officeDevice, await office.call('registerDevice', { storeId, label: 'Office' }));
  // Asking for `local` doesn't decide the role: a device that isn't the main one gets the books
  // read-only.
  expect(await open(office)).toMatchObject({ mode: 'managed_readonly' });
  expect(await placeOn(office)).toBe('Tenali');
  await expect(move(office, 'Nellore')).rejects.toThrow('read-only');
  await expect(office.call('backup', year)).rejects.toThrow('Only the primary device can create backups');

  // Asked for the newer backup, the office shows it in all tabs; without the service it keeps what it has.
  await office.sessions.openLedger('other tab', { ...year, mode: 'local' });
  await move(counter, 'Nandyal');
  await counter.call('backup', year);
  const backupId = (await backups())[0]?.id ?? '';
  // A backup that can't be found leaves the open books as they were.
  await expect(open(office, { backupId: 'unknown' })).rejects.toThrow('There is no such backup');
  expect(await placeOn(office)).toBe('Tenali');
  expect(await open(office, { backupId })).toMatchObject({ backupId });
  expect(await placeOn(office)).toBe('Nandyal');
  // Only one tab asked for the newer backup, yet both have the same session afterwards.
  expect(office.sessions.getSession('other tab')).toEqual(office.sessions.getSession('tab'));
  await office.sessions.closeLedger('other tab');

  // The office asks for the books; the counter notices by itself and hands over its very last save.
  await move(counter, 'Guntur');
  // Marks where the handover begins in the list of what the counter's tabs were told.
  const counterTold = counter.told.length;
  const asked = await call('POST', `${storeUrl}/handoff/start`, owner, {
    target_device_id: officeDevice.id,
    epoch: 1,
  });
  expect(asked.status).toBe(200);
  await vi.waitFor(() => expect(counter.sessions.getSession('tab')).toBeNull(), PATIENCE);
  // First comes a session that may no longer write, then none at all, which `?.` turns into
  // `undefined`.
  const told = counter.told.slice(counterTold).map(([, session]) => session?.writeAllowed);
  expect(told).toEqual([false, undefined]);
  await expect(open(counter)).rejects.toThrow('Finish preparing the transfer');
  const frozen = await readAuthority();
  // The office has to name this very handoff and the final backups the counter made for it.
  const accept = {
    storeId,
    action: 'handoff-ack',
    body: { handoff_id: frozen.handoff_id, ack_backups: frozen.final_backups },
  };
  await leaseIsOver();
  expect(await office.call('deviceAction', accept)).toMatchObject({
    epoch: 2,
    primary_device_id: officeDevice.id,
  });
  expect(await open(office)).toMatchObject({ mode: 'managed_primary' });
  expect(await placeOn(office)).toBe('Guntur');
  // All that it had saved has moved along, so nothing of it is kept.
  const handedOver = await open(counter);
  expect(handedOver).toMatchObject({ mode: 'managed_readonly' });
  expect(handedOver).not.toHaveProperty('replacedBooks');
  // Ongole gets into a backup and Kurnool doesn't. The takeover therefore brings back Ongole, and
  // Kurnool is found only in the books replaced on the office's disk.
  await move(office, 'Ongole');
  await office.call('backup', year);
  await move(office, 'Kurnool');

  // The office is gone without a word, and the counter takes over with the last backup.
  await office.sessions.shutdown();
  await leaseIsOver();
  const [latest] = await backups();
  const recovery = { device_id: counterDevice.id, ack_backups: { [ledgerId]: latest?.id } };
  // Typed `unknown` so that the text `'true'` can be sent too: only the boolean counts as consent.
  const recover = (acknowledge_data_loss: unknown) =>
    counter.call('deviceAction', {
      storeId,
      action: 'recovery-activate',
      body: { ...recovery, acknowledge_data_loss },
    });
  await expect(recover('true')).rejects.toThrow('Acknowledge the possible loss of changes before recovery');
  // The refused takeover hasn't closed the books that were open.
  expect(counter.sessions.getSession('tab')).not.toBeNull();
  expect(await recover(true)).toMatchObject({ epoch: 3, primary_device_id: counterDevice.id });
  expect(await open(counter)).toMatchObject({ mode: 'managed_primary' });
  expect(await placeOn(counter)).toBe('Ongole');

  // Back again, the office learns that the books have moved on. What it had saved last is kept beside them.
  const officeAgain = await start(office.userData);
  const reopened = await open(officeAgain);
  expect(reopened).toMatchObject({ mode: 'managed_readonly', replacedBooks: expect.any(String) });
  expect(await placeOn(officeAgain)).toBe('Ongole');
  // Opens the kept database directly, as the engine now shows the newer books.
  const replacedBooks = openReadOnly(reopened.replacedBooks ?? '');
  expect(value(replacedBooks, "SELECT value FROM company_info WHERE key = 'place'")).toBe('Kurnool');
  replacedBooks.close();

  // An older backup comes back, and then what it had replaced.
  await move(counter, 'Nellore');
  // Nellore is in no backup that the test has made. Restoring keeps it in one of the kind
  // `before_restore`, which is how it can return below.
  await counter.call('restore', { ...year, backupId: seed?.id });
  await open(counter);
  // Warangal is the place in the books from sign-up.
  expect(await placeOn(counter)).toBe('Warangal');
  const replaced = (await backups()).find(({ kind }) => kind === 'before_restore');
  await counter.call('restore', { ...year, backupId: replaced?.id });
  await open(counter);
  expect(await placeOn(counter)).toBe('Nellore');

  // Without the service the main device goes on after a restart, even while the engine of its last run is still
  // ending; the other one says why it can't.
  await service.close();
  const restarted = await start(counter.userData);
  // Both run at once on the same folder, so opening has to cope with an engine that hasn't ended
  // yet.
  const [session] = await Promise.all([open(restarted), counter.sessions.shutdown()]);
  expect(session).toMatchObject({ mode: 'managed_primary' });
  // With the service closed there is no lease whose end could be told.
  expect(session).not.toHaveProperty('leaseExpiresAt');
  await move(restarted, 'Bapatla');
  await officeAgain.sessions.closeLedger('tab');
  await expect(open(officeAgain)).rejects.toThrow('Unable to reach the Zarvo account service.');

  service = await startService();
  // Nothing is asked of the restarted computer here; it has to renew its lease by itself, and
  // Bapatla, saved while offline, must still be there.
  await vi.waitFor(async () => expect((await readAuthority()).lease_valid).toBe(true), PATIENCE);
  expect(await placeOn(restarted)).toBe('Bapatla');
  expect(await restarted.call('backup', year)).toMatchObject({ verification_status: 'verified' });
});
