/*
 * Runs a shop against a real data folder, harms or swaps its files, and checks over HTTP what
 * still answers. `openWorkingShop` brings a shop to one active main device, a backup it has sent,
 * and a copy of the records. Tests on files at rest close the service first, change the files, and
 * restart on the same folder, which gives a new origin to ask at. The test on files in use leaves
 * the service running and polls until it has reopened them by itself. `makeOldRecords` goes the
 * other way from `takeOverPages`: it gathers the companies' pages files into one records file.
 */
import { closeSync, openSync, writeSync } from 'node:fs';
import { cp, readFile, rm, stat, truncate, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { run } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { call, fetchBackup, sendBackup } from '../../testing/client';
import {
  install,
  openService,
  openShop,
  registerDevice,
  sell,
  signUp,
  temporaryFolder,
} from '../../testing/shop';
import { columnsOf, STEPS } from '../schema';
import { pagesFile, recordsFile } from './file-place';
import { takeOverPages } from './take-over';

// The service says on its console what has happened to its files.
beforeEach(() => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // Vitest runs a function returned from `beforeEach` after the test, so the console is whole
  // again before the next one.
  return () => log.mockRestore();
});

/** A shop that works, with a copy of the service's records. */
async function openWorkingShop() {
  const recordsCopy = join(await temporaryFolder(), 'accounts.db');
  // A failed opening is tried again after 20 ms, then 40, 80 and so on, which lets the polls below
  // see a recovery quickly.
  const shop = await openShop({ recordsCopy, retryMs: 20 });
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const seed = (await call('GET', `${shop.storeUrl}/authority`, shop.owner)).json.last_verified_backup_id;
  await call('POST', `${shop.storeUrl}/primary/activate`, counter.headers, {
    device_id: counter.id,
    ack_backups: { [shop.ledger]: seed },
  });
  const books = await install(counter, seed);
  // A restarted service answers at another origin, so callers pass it and only that part of the
  // store's address is exchanged.
  const backUp = (origin = shop.origin) =>
    sendBackup({ ...counter, storeUrl: counter.storeUrl.replace(shop.origin, origin) }, books, {
      kind: 'auto',
      epoch: 1,
      capturedAt: new Date(shop.clock.now).toISOString(),
    });
  sell(books, 'urea');
  await backUp();
  // The database's name is its path, so its directory is the data folder in which the tests do
  // their damage.
  const folder = dirname(shop.control.database.name);
  const authority = async (origin = shop.origin) =>
    call('GET', `${counter.storeUrl.replace(shop.origin, origin)}/authority`, counter.headers);
  const restart = () => openService({ dataFolder: folder, recordsCopy, retryMs: 20 });
  return { ...shop, recordsCopy, counter, books, folder, backUp, authority, restart };
}

/**
 * Opens with 'r+', which changes bytes in place and keeps the rest; 'w' would empty the file
 * first.
 */
function overwrite(file: string, at: number, bytes: Buffer): void {
  const descriptor = openSync(file, 'r+');
  writeSync(descriptor, bytes, 0, bytes.length, at);
  closeSync(descriptor);
}

/**
 * Offsets into the files are counted in this: `4 * PAGE` is byte 16384, where the fifth block
 * begins.
 */
const PAGE = 4096;
const IS_WINDOWS = process.platform === 'win32';

// Each kind of damage has to end alike: epoch and main device come back from the copy, but the
// ledger counts as without a backup until the device has sent its next one.
test.each<[string, (folder: string) => Promise<unknown>]>([
  ['whose first page is damaged', async folder => overwrite(recordsFile(folder), 0, Buffer.alloc(PAGE, 7))],
  ['damaged in the middle', async folder => overwrite(recordsFile(folder), 4 * PAGE, Buffer.alloc(PAGE))],
  ['cut short', folder => truncate(recordsFile(folder), 5 * PAGE)],
  ['emptied', folder => truncate(recordsFile(folder), 0)],
  ['deleted', folder => rm(recordsFile(folder))],
  ['gone with the whole folder', folder => rm(folder, { recursive: true })],
])('records %s come back from their copy, and the shop goes on', async (_, damage) => {
  const shop = await openWorkingShop();
  // The copy is its owner's alone, since it has what opens the accounts. Windows has other means than a file's mode.
  if (!IS_WINDOWS) expect((await stat(shop.recordsCopy)).mode & 0o077).toBe(0);
  // Closing first means that the damage meets files at rest, so it is the restart that has to
  // notice it.
  await shop.close();
  await damage(shop.folder);
  const later = await shop.restart();
  expect(await shop.authority(later.origin)).toMatchObject({
    status: 200,
    json: {
      epoch: 1,
      primary_device_id: shop.counter.id,
      status: 'active',
      // Nobody else may take over from a main device that has had nobody to tell that it is there.
      lease_valid: true,
      last_verified_backup_id: '',
      without_backup: [shop.ledger],
    },
  });
  expect((await shop.backUp(later.origin)).status).toBe(200);
  expect((await shop.authority(later.origin)).json.without_backup).toEqual([]);
});

/**
 * The first two take away what is open, which the service notices by comparing the file's place
 * before it admits a call. The third leaves the file where it is, so only an error while reading
 * gives it away.
 */
const DAMAGE_IN_USE: [string, (folder: string) => Promise<unknown>][] = [
  ['taken away', folder => rm(folder, { recursive: true })],
  ['emptied', folder => rm(recordsFile(folder))],
  [
    'damaged',
    async folder => {
      // Spares the first 4096 bytes and keeps the length: of a file of 81920 bytes, the last 77824
      // are overwritten.
      const size = (await stat(recordsFile(folder))).size;
      overwrite(recordsFile(folder), PAGE, Buffer.alloc(size - PAGE, 7));
    },
  ],
];

// Windows lets nobody take away what is open.
test.each(DAMAGE_IN_USE.filter(([kind]) => !IS_WINDOWS || kind === 'damaged'))(
  'a folder %s under the running service costs no change that was answered',
  async (_, damage) => {
    const shop = await openWorkingShop();
    shop.control.database.pragma('wal_checkpoint(TRUNCATE)');
    const office = await registerDevice(shop, shop.owner, 'Office');
    // Folds the registration of "Office" into the main file and cuts the journal to nothing. The
    // damage then takes the registration with it, and only the copy can give it back.
    shop.control.database.pragma('wal_checkpoint(TRUNCATE)');
    // With pages left in its cache, the connection could go on answering from memory and never
    // read the damaged file.
    shop.control.database.pragma('cache_size = 0');
    await damage(shop.folder);
    // The first call that meets the damage is refused and starts the reopening; later ones get 503
    // until that has succeeded.
    await expect.poll(async () => (await shop.authority()).status).toBe(200);
    expect((await shop.backUp()).status).toBe(200);
    // "Office" was told of its registration only once the copy had it, so its headers must still
    // be good.
    const known = await call('GET', `${shop.storeUrl}/authority`, office.headers);
    expect(known).toMatchObject({ status: 200, json: { epoch: 1, without_backup: [] } });
    // What was written after the damage is there for the next start, too.
    await shop.close();
    const later = await shop.restart();
    expect((await shop.authority(later.origin)).json.without_backup).toEqual([]);
  },
);

test('records that cannot be read, nor their copy, refuse nobody for good', async () => {
  const shop = await openWorkingShop();
  await shop.close();
  // A sound copy is laid aside before both files are damaged, to be put back later as the only way
  // to recover.
  const aside = join(await temporaryFolder(), 'accounts.db');
  await cp(shop.recordsCopy, aside);
  overwrite(recordsFile(shop.folder), 0, Buffer.alloc(PAGE, 7));
  // The damage lies deep in the copy: by its first page alone it would be taken for whole.
  overwrite(shop.recordsCopy, 9 * PAGE, Buffer.alloc(PAGE, 7));
  // The restart succeeds although nothing can be read: opening settles after its first try, and
  // the failure is told to each caller as a 503.
  const later = await shop.restart();
  const refused = { status: 503, json: { message: expect.stringContaining('cannot be read') } };
  expect(await shop.authority(later.origin)).toMatchObject(refused);
  const newcomer = { 'idempotency-key': 'some-long-key' };
  // Signing up is refused as well; otherwise new accounts would begin in empty records while the
  // old ones may still come back.
  expect(await call('POST', `${later.origin}/api/control/signup`, newcomer, {})).toMatchObject(refused);
  await cp(aside, shop.recordsCopy);
  // Nobody tells the service that the copy is sound again. Its own timer has to find out.
  await expect.poll(async () => (await shop.authority(later.origin)).status).toBe(200);
});

test('records older than their copy get what they lack, and keep their restore points', async () => {
  const shop = await openWorkingShop();
  const older = join(await temporaryFolder(), 'control.db');
  // `VACUUM INTO` writes a consistent snapshot while the database is in use. It knows the shop,
  // but not "Office", which registers afterwards.
  run(shop.control.database, 'VACUUM INTO ?', older);
  const office = await registerDevice(shop, shop.owner, 'Office');
  await shop.close();
  // Copied only after closing, so that no journal of the newer records is still being written
  // beside the older file.
  await cp(older, recordsFile(shop.folder));
  const later = await shop.restart();
  const url = `${shop.storeUrl.replace(shop.origin, later.origin)}/ledgers/${shop.ledger}/backups`;
  const { status, json } = await call('GET', url, office.headers);
  // "Office" being let in shows that the copy filled the gap. The two items show that the pages
  // files, which nobody touched, still belong to the records.
  expect([status, json.items.length]).toEqual([200, 2]);
  const device = { ...shop.counter, storeUrl: shop.storeUrl.replace(shop.origin, later.origin) };
  expect((await fetchBackup(device, json.items[0].id)).equals(await readFile(shop.books))).toBe(true);
});

// The first page stays as it was, so the file still begins like a database and the damage shows
// further in.
test.each<[string, (file: string) => Promise<unknown>]>([
  ['damaged', async file => overwrite(file, PAGE, Buffer.alloc(40 * PAGE, 7))],
  ['deleted', file => rm(file)],
])('a company whose file of pages is %s loses its restore points, and nobody else any', async (_, damage) => {
  const shop = await openWorkingShop();
  const other = await signUp(shop.origin, { email: 'ravi@other.example' });
  await shop.close();
  await damage(pagesFile(shop.folder, shop.store));
  const later = await shop.restart();
  // The device sends again what the service lacks, in one go with the backup that found it out.
  const sent = [await shop.backUp(later.origin), await shop.backUp(later.origin)];
  // One of the two has to succeed; the first may be spent on finding out the damage.
  expect(sent.map(({ status }) => status)).toContain(200);
  const list = (store: string, ledger: string, owner: typeof shop.owner) =>
    call('GET', `${later.origin}/api/control/stores/${store}/ledgers/${ledger}/backups`, owner);
  const { items } = (await list(shop.store, shop.ledger, shop.owner)).json;
  // `backUp` sends only the kind 'auto', so no restore point of another kind may be left from
  // before the damage.
  expect(items.every(({ kind }: { kind: string }) => kind === 'auto')).toBe(true);
  expect((await list(other.store, other.ledger, other.owner)).json.items).toHaveLength(1);
});

test('backups of an older version get files of their own, also in a second try', async () => {
  const shop = await openWorkingShop();
  const other = await signUp(shop.origin, { email: 'ravi@other.example' });
  // A change to the books makes the newest backup differ from the one before, so that fetching the
  // wrong one would show.
  sell(shop.books, 'potash');
  const newest = (await shop.backUp()).json.id;
  await shop.close();
  const dataFolder = await temporaryFolder();
  makeOldRecords(shop.folder, recordsFile(dataFolder), [shop.store, other.store]);
  // The new folder has what a process that was killed has left, and then a try that is ended at once.
  await cp(shop.books, `${pagesFile(dataFolder, shop.store)}.new`);
  // The signal is aborted before the start, so the take-over ends at its first pause between two
  // steps. The old records aren't replaced until all companies are done, which leaves the next
  // start everything it needs.
  const ended = AbortSignal.abort();
  await expect(takeOverPages({ folder: dataFolder, busyPatienceMs: 0, signal: ended })).rejects.toThrow(
    'abort',
  );
  const later = await openService({ dataFolder });
  const device = { ...shop.counter, storeUrl: shop.storeUrl.replace(shop.origin, later.origin) };
  expect((await fetchBackup(device, newest)).equals(await readFile(shop.books))).toBe(true);
  sell(shop.books, 'zinc');
  expect((await shop.backUp(later.origin)).status).toBe(200);
  const { json } = await call('GET', `${device.storeUrl}/ledgers/${shop.ledger}/backups`, shop.owner);
  // The one from before activation, then those after 'urea', 'potash' and 'zinc'. Fetching each
  // proves that its pages are found in the new file.
  expect(json.items).toHaveLength(4);
  for (const { id } of json.items) expect((await fetchBackup(device, id)).length).toBeGreaterThan(0);
});

test('a copy that cannot be reached keeps nobody from sound records', async () => {
  // A regular file stands where a folder would have to be, so nothing can be created below it,
  // whatever rights the process has.
  const file = join(await temporaryFolder(), 'a file, and no folder');
  await writeFile(file, '');
  const shop = await openShop({ recordsCopy: join(file, 'accounts.db') });
  expect((await call('GET', `${shop.storeUrl}/authority`, shop.owner)).status).toBe(200);
});

/** The same records as the version before this one kept them. */
function makeOldRecords(folder: string, file: string, stores: string[]): void {
  const old = new Database(file);
  // Closes the file also where a statement below throws; after the regular close at the end, this
  // does nothing.
  onTestFinished(() => void old.close());
  // The first two steps make the old tables, and `user_version` has to say 2 to match them.
  // Foreign keys are off, so the order in which tables are filled doesn't matter.
  for (const step of STEPS.slice(0, 2)) old.exec(step);
  old.pragma('foreign_keys = OFF');
  old.pragma('user_version = 2');
  run(old, 'ATTACH ? AS now', recordsFile(folder));
  const tables = ['accounts', 'sign_ins', 'tokens', 'stores', 'members', 'ledgers', 'sign_ups', 'devices'];
  for (const table of tables) {
    // Names the columns that the old table has, so that columns added since are left out.
    old.exec(`INSERT INTO main.${table} SELECT ${columnsOf(old, table)} FROM now.${table}`);
  }
  for (const store of stores) {
    run(old, 'ATTACH ? AS apart', pagesFile(folder, store));
    // Pages get new numbers here: each company's file counts for itself, and two of them may both
    // have a page 1.
    run(old, 'INSERT INTO main.pages (store, digest, bytes) SELECT ?, digest, bytes FROM apart.pages', store);
    // Lists become backups again: `first` and `next` are translated from list numbers to backup
    // numbers, and pages are found by digest and store, since their numbers have changed. The LEFT
    // JOIN keeps places that have no `next`.
    old.exec(`
      INSERT INTO main.backups SELECT number, id, ledger, root, sha256, source_size, captured_at, kind, source, pinned,
        device, epoch, handoff FROM now.backups WHERE ledger IN (SELECT ledger FROM apart.page_lists);
      INSERT INTO main.page_places
        SELECT p.ledger, p.place, f.number, n.number, (SELECT number FROM main.pages WHERE digest = p.digest AND store = l.store)
        FROM apart.page_places p JOIN main.ledgers l ON l.id = p.ledger
        JOIN main.backups f ON f.number = (SELECT number FROM now.backups WHERE ledger = p.ledger AND page_list = p.first)
        LEFT JOIN main.backups n ON n.number = (SELECT number FROM now.backups WHERE ledger = p.ledger AND page_list = p.next)`);
    old.exec('DETACH apart');
  }
  old.close();
}
