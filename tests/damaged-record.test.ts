/*
 * Harms the local books of one year in three ways, by an emptied installation record, a damaged
 * database and a removed folder, and brings them back each time by `restore`. The company's place
 * tells which books are open: 'Warangal' stands in the seed backup, 'Tenali' is written
 * afterwards. The books are closed before each harm and opened again after each restore.
 */
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { expect, onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { call } from '../control/testing/client';
import { signUp, temporaryFolder } from '../control/testing/shop';
import { closeComputer, openComputer } from '../desktop/testing/computer';

test('books that are damaged or gone, or whose record is, come back by restores alone, with what no backup had', async () => {
  const service = await startControlService({ dataFolder: await temporaryFolder() });
  onTestFinished(() => service.close());
  const { store: storeId, ledger: ledgerId, storeUrl, owner } = await signUp(service.origin);
  const year = { storeId, ledgerId };
  const token = owner.authorization?.replace('Bearer ', '') ?? '';
  // Replaced later by a second computer. The helpers below and the clean-up read this variable
  // when they run, so they reach whichever computer is current.
  let computer = await openComputer({ controlUrl: service.origin, token });
  onTestFinished(() => closeComputer(computer));
  const backups = async (): Promise<BackupRecord[]> =>
    (await call('GET', `${storeUrl}/ledgers/${ledgerId}/backups`, owner)).json.items;
  const open = () => computer.sessions.openLedger('tab', { ...year, mode: 'local' });
  const place = async () => {
    const { items } = await computer.request('GET', 'zarvo/company-info');
    return items.find(({ key }: { key: string }) => key === 'place').value;
  };
  const closeBooks = async () => {
    await computer.sessions.closeLedger('tab');
    await computer.sessions.setSession({ token: '' });
    await computer.sessions.setSession({ token });
  };

  const device = Object(await computer.call('registerDevice', { storeId, label: 'Counter' }));
  // Taken before anything is changed, so this backup still has the first place in it. Its id also
  // goes into the activation as the acknowledged backup.
  const [seed] = await backups();
  const body = { device_id: device.id, ack_backups: { [ledgerId]: seed?.id } };
  await computer.call('deviceAction', { storeId, action: 'activate', body });
  await open();
  await computer.request('PUT', 'zarvo/company-particulars', { place: 'Tenali' });
  // The first computer has to end before its record is emptied. The next one starts on the same
  // `userData` and so finds the books as they were left.
  await computer.sessions.shutdown();
  await writeFile(join(computer.host.directory(year), 'installation.json'), '');
  computer = await openComputer({ controlUrl: service.origin, token, userData: computer.userData });

  await expect(open()).rejects.toThrow('Restore the latest backup');
  const restoreSeed = () => computer.call('restore', { ...year, backupId: seed?.id });
  // Only the record was harmed, so the books with 'Tenali' could still be kept as a backup before
  // the seed took their place.
  expect(await restoreSeed()).toEqual({ isReplacedKept: true });
  await open();
  expect(await place()).toBe('Warangal');
  // Restoring what was kept brings 'Tenali' back, which proves that the first restore lost
  // nothing.
  const replaced = (await backups()).find(({ kind }) => kind === 'before_restore');
  await computer.call('restore', { ...year, backupId: replaced?.id });
  await open();
  expect(await place()).toBe('Tenali');

  // Damaged books can't become a backup, and the user is told so.
  await closeBooks();
  await writeFile(join(computer.host.directory(year), 'data.db'), 'damaged');
  expect(await restoreSeed()).toEqual({ isReplacedKept: false });
  await open();
  await computer.call('backup', year);
  await closeBooks();

  // They may have held more than that backup.
  await rm(computer.host.directory(year), { recursive: true });
  await expect(open()).rejects.toThrow('Restore a verified backup');
  // With the folder gone there was nothing to keep, so the answer is the same as for damaged
  // books.
  expect(await restoreSeed()).toEqual({ isReplacedKept: false });
  await open();
});
