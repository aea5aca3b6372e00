/*
 * Backups are made, sent to a control service and installed again here, with the real engine and
 * installer running as processes of their own. The setup gives a shop with a counter that has the
 * first backup installed and is the active device; tests then change the town in the books, so
 * that the town tells which version a folder holds. Installs are also tried with wrong settings,
 * on damaged, empty or lost files, and with the installer killed midway. An engine is stopped or
 * killed before the books in its folder are replaced, and whether it was stopped or killed decides
 * what may still be in SQLite's journal.
 */
import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { cp, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { openReadOnly, openWritable, value, values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { call, sendBackup } from '../control/testing/client';
import {
  openService,
  openShop,
  registerDevice,
  type ShopDevice,
  temporaryFolder,
} from '../control/testing/shop';
import { exitOf, type RunningEngine, runExecutable } from '../engine/testing/launch-engine';
import { startEngine } from '../engine/testing/test-engine';

/**
 * More rounds can be asked for through the environment. A value that is no number becomes NaN, and
 * then the loop over the rounds doesn't run at all.
 */
const ROUNDS = Number(process.env.ZARVO_ROUNDS ?? 8);

/** A shop whose counter is the main device and has the books installed. */
async function openCounter() {
  const shop = await openShop();
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const latest = () => readLatest(counter);
  // This is the shop's first backup, with the town Warangal. It is installed before the device is
  // activated, and activating names it as the backup the device has.
  const seed = await latest();
  await install(counter, shop.origin, seed);
  const ack_backups = { [shop.ledger]: seed.id };
  await call('POST', `${shop.storeUrl}/primary/activate`, counter.headers, {
    device_id: counter.id,
    ack_backups,
  });
  // Each call starts an engine on the same folder as the same device, so it goes on with the books
  // that the last one left. Another address can be given to connect it to a different service.
  const open = (controlUrl = shop.origin) =>
    startEngine({
      folder: counter.folder,
      controlUrl,
      device: deviceValues(counter, shop.store),
    });
  return { shop, counter, latest, seed, open };
}

async function readLatest({ storeUrl, ledger, headers }: ShopDevice): Promise<BackupRecord> {
  return (await call('GET', `${storeUrl}/backups/latest?ledger_id=${ledger}`, headers)).json;
}

function deviceValues(device: ShopDevice, store: string) {
  return {
    store_id: store,
    ledger_id: device.ledger,
    device_id: device.id,
    device_secret: device.headers['x-zarvo-device-secret'] ?? '',
  };
}

/** Starts the installer as the desktop process does. */
function startInstaller(device: ShopDevice, origin: string, backup: BackupRecord, changes: object = {}) {
  const config = join(device.folder, 'install.json');
  // The store's id is the last part of its address.
  const store = device.storeUrl.split('/').at(-1) ?? '';
  // The changes are spread last and win over the values above them; a test that gives `{ preserve:
  // true }` or a wrong `root` changes just that.
  writeFileSync(
    config,
    JSON.stringify({
      ...deviceValues(device, store),
      control_url: origin,
      data_dir: device.folder,
      backup_id: backup.id,
      root: backup.root,
      installation: { backupId: backup.id, epoch: 1, writable: true },
      preserve: false,
      restored_from: false,
      epoch: 1,
      ...changes,
    }),
  );
  const child = runExecutable(`--install-config=${config}`);
  // The two texts grow while the installer runs, and callers hold the same object, so they see
  // what has come by the time they look.
  const output = { out: '', error: '' };
  child.stdout?.on('data', data => {
    output.out += data;
  });
  child.stderr?.on('data', data => {
    output.error += data;
  });
  return { child, output };
}

async function install(device: ShopDevice, origin: string, backup: BackupRecord, changes: object = {}) {
  const { child, output } = startInstaller(device, origin, backup, changes);
  // The output is spread only after the exit has been awaited. The other way round, it would be
  // copied while still empty.
  return { code: await exitOf(child), ...output };
}

const rename = (engine: RunningEngine, place: string) =>
  engine.call('PUT', '/api/zarvo/company-particulars', { place });

/**
 * Every look at the town also checks the file, so a test that asks for it proves at the same time
 * that SQLite finds the database whole. This also lays open any install that left half a file.
 */
function placeIn({ folder }: { folder: string }): unknown {
  const database = openReadOnly(join(folder, 'data.db'));
  const place = value(database, "SELECT value FROM company_info WHERE key = 'place'");
  expect(database.pragma('quick_check', { simple: true })).toBe('ok');
  database.close();
  return place;
}

const digest = (file: string) => createHash('sha256').update(readFileSync(file)).digest('hex');

test('what one device backs up, another has byte for byte', async () => {
  const { shop, open, latest } = await openCounter();
  const engine = await open();
  await rename(engine, 'Tenali');
  // A made-up copy of the kind that stays beside the books after an update. A backup that was
  // verified must clear it away.
  const older = join(engine.folder, 'data.db.schema-1');
  writeFileSync(older, 'the books before an update');
  const { body: backup } = await engine.call('POST', '/api/zarvo/runtime/backup', { kind: 'manual' });
  expect(existsSync(older)).toBe(false);
  expect(backup).toMatchObject({ kind: 'manual', verification_status: 'verified' });
  expect(await latest()).toEqual(backup);
  // Lists of companies call one that has moved by its new town.
  const { items } = (await call('GET', `${shop.origin}/api/control/stores`, shop.owner)).json;
  expect(items).toMatchObject([{ place: 'Tenali' }]);
  expect((await engine.call('GET', '/api/zarvo/runtime/backup')).body).toMatchObject({
    dirty: false,
    failures: 0,
  });

  const office = await registerDevice(shop, shop.owner, 'Office');
  const { code, out } = await install(office, shop.origin, backup);
  expect(code).toBe(0);
  const progress = out
    .trim()
    .split('\n')
    .map(line => JSON.parse(line));
  // A set keeps the order in which its values first came, so repeated progress lines fold into one
  // and the phases are still checked in turn.
  expect([...new Set(progress.map(({ phase }) => phase))]).toEqual(['checking', 'downloading', 'verifying']);
  // The hash is taken of the file as it lies on the other device's disk, so even a change that
  // leaves all the data alike would show.
  expect(digest(join(office.folder, 'data.db'))).toBe(backup.sha256);
  expect(placeIn(office)).toBe('Tenali');
  expect(JSON.parse(readFileSync(join(office.folder, 'installation.json'), 'utf8')).backupId).toBe(backup.id);
});

test('books that were only opened and closed are still the same backup', async () => {
  const { open } = await openCounter();
  const engine = await open();
  await rename(engine, 'Tenali');
  const backUp = async (engine: RunningEngine) =>
    (await engine.call('POST', '/api/zarvo/runtime/backup', { kind: 'auto' })).body;
  const first = await backUp(engine);
  await engine.stop();
  const again = await open();
  // Stopping and starting must not count as a change: the second engine gives back the very same
  // record. Only the new town brings a new id.
  expect(await backUp(again)).toEqual(first);
  await rename(again, 'Guntur');
  expect((await backUp(again)).id).not.toBe(first.id);
});

test('a service with an older copy of its data gets the backups again that it lacks', async () => {
  const { shop, counter, open, latest } = await openCounter();
  const dataFolder = await temporaryFolder();
  // The copy is taken before the new town is backed up, so the second service knows only the first
  // backup.
  await cp(dirname(shop.control.database.name), dataFolder, { recursive: true });
  const engine = await open();
  await rename(engine, 'Tenali');
  await engine.call('POST', '/api/zarvo/runtime/backup', { kind: 'auto' });
  await engine.stop();

  const { origin } = await openService({ dataFolder });
  // The device's folder says that its last state is backed up, which is true for the first service
  // only. Nothing in the books has changed, and still the backup has to reach the second.
  const again = await open(origin);
  await again.call('POST', '/api/zarvo/runtime/backup', { kind: 'auto' });
  // The same store and device, asked for at the second service; only the start of the address
  // differs.
  const storeUrl = counter.storeUrl.replace(shop.origin, origin);
  expect((await readLatest({ ...counter, storeUrl })).root).toBe((await latest()).root);
});

test('books of an old copy of the disk don’t become the latest backup by themselves', async () => {
  const { shop, counter, open, latest } = await openCounter();
  const backUp = (engine: RunningEngine, kind = 'auto') =>
    engine.call('POST', '/api/zarvo/runtime/backup', { kind });
  const work = async (place: string) => {
    // Moves the shop's clock on by a minute, so that the backups of different rounds have
    // different times.
    shop.clock.now += 60_000;
    const engine = await open();
    await rename(engine, place);
    expect((await backUp(engine)).status).toBe(200);
    await engine.stop();
  };
  await work('Tenali');
  // The folder as it was in Tenali, taken while no engine runs. It serves twice below: first for
  // its `backup.json` alone, then for everything.
  const copy = await temporaryFolder();
  await cp(counter.folder, copy, { recursive: true });
  await work('Guntur');

  // The service has taken in a backup whose answer didn't come.
  await cp(join(copy, 'backup.json'), join(counter.folder, 'backup.json'));
  // The device's own note is one backup behind here, but the books themselves go on from Guntur,
  // so an automatic backup must be accepted.
  await work('Ongole');
  const newest = await latest();

  await rm(counter.folder, { recursive: true });
  await cp(copy, counter.folder, { recursive: true });
  const engine = await open();
  // Now the books themselves are from before Guntur and Ongole. An automatic backup of them is
  // refused with 409 and leaves the latest one in place.
  const refused = await backUp(engine);
  expect([refused.status, refused.body.message]).toEqual([409, expect.stringContaining('are older than')]);
  expect(await latest()).toEqual(newest);
  // A backup that somebody asks for by hand goes through, and after it the automatic ones are
  // accepted again.
  expect((await backUp(engine, 'manual')).status).toBe(200);
  await rename(engine, 'Bapatla');
  expect((await backUp(engine)).status).toBe(200);
});

test('a restore keeps what it replaces, also what was still in the journal', async () => {
  const { shop, counter, seed, open, latest } = await openCounter();
  const engine = await open();
  await rename(engine, 'Tenali');
  // A kill gives the engine no chance to fold its journal into the main file, so the new town may
  // stand in `data.db-wal` alone.
  await engine.kill();
  expect(existsSync(join(counter.folder, 'data.db-wal'))).toBe(true);

  expect((await install(counter, shop.origin, seed, { preserve: true })).code).toBe(0);
  expect(placeIn(counter)).toBe('Warangal');
  // The old journal has to go with the old books, since SQLite would take a file of that name as
  // belonging to the new ones.
  expect(readdirSync(counter.folder).filter(name => name.startsWith('data.db'))).toEqual(['data.db']);
  const listed = await call('GET', `${shop.storeUrl}/ledgers/${shop.ledger}/backups`, shop.owner);
  // With `preserve`, the installer has sent the replaced books to the service as a backup of their
  // own kind. Installing it brings Tenali back, so the journal was included.
  const [kept] = listed.json.items.filter(({ kind }: BackupRecord) => kind === 'before_restore');
  expect((await install(counter, shop.origin, kept)).code).toBe(0);
  expect(placeIn(counter)).toBe('Tenali');
  // The latest is still the first backup: what is kept before a restore doesn't count as the state
  // of the books.
  expect((await latest()).id).toBe(seed.id);
});

test('what is being typed outlives a restore, and what was saved comes back as no draft', async () => {
  const { shop, counter, seed, open } = await openCounter();
  const draft = {
    ...{ family: 'bill', kind: 'SIN', document_id: '', number: '', party: 'Ravi', lines: 1, amount: 100 },
    ...{
      opener: { path: '/transactions/invoice-outward/new', search: {} },
      value: {},
      source: null,
      revision: 0,
    },
  };
  const backUp = async (engine: RunningEngine) =>
    (await engine.call('POST', '/api/zarvo/runtime/backup', { kind: 'manual' })).body;
  const restore = async (backup: BackupRecord) => {
    expect((await install(counter, shop.origin, backup, { preserve: true })).code).toBe(0);
    const database = openReadOnly(join(counter.folder, 'data.db'));
    const parties = values(database, 'SELECT party FROM entry_drafts');
    database.close();
    return parties;
  };
  const first = await open();
  await first.call('PUT', '/api/zarvo/entry-drafts/draft0000000001', draft);
  const typing = await backUp(first);
  await first.stop();
  // The first backup knows of no draft, so this one was carried over from the books that were
  // replaced.
  expect(await restore(seed)).toEqual(['Ravi']);

  const second = await open();
  const label = { kind: 'narration', label: 'by cash' };
  // The saved label names the draft it came from, and the draft ends with it.
  const finish = '/api/zarvo/reference-options?finishes_draft=draft0000000001.1';
  expect((await second.call('POST', finish, label)).status).toBe(200);
  const saved = await backUp(second);
  await second.stop();
  expect(await restore(typing)).toEqual(['Ravi']);
  // The books being replaced hold the draft again, from the restore just before, yet it isn't
  // carried over: in this backup it was already finished.
  expect(await restore(saved)).toEqual([]);
});

test('an install that fails leaves the books as they were and ends with a sentence', async () => {
  const { shop, counter, seed, open } = await openCounter();
  const engine = await open();
  await rename(engine, 'Tenali');
  await engine.stop();
  // A root that doesn't fit the backup, an address where nothing listens, and a wrong secret. For
  // the last, any sentence will do that starts with a capital and ends with a full stop.
  const cases: [changes: object, sentence: RegExp][] = [
    [{ root: '0'.repeat(64) }, /not the one asked for/],
    [{ control_url: 'http://127.0.0.1:9' }, /doesn't answer/],
    [{ device_secret: 'wrong' }, /^[A-Z].*\.$/],
  ];
  for (const [changes, sentence] of cases) {
    const { code, error } = await install(counter, shop.origin, seed, changes);
    expect(code).toBe(1);
    // Only the last line has to be the sentence; other output may stand before it.
    expect(error.trim().split('\n').at(-1)).toMatch(sentence);
    expect(placeIn(counter)).toBe('Tenali');
  }
});

test('damaged books can be replaced, and are kept aside; so can lost ones', async () => {
  const { shop, counter, seed } = await openCounter();
  const file = join(counter.folder, 'data.db');
  const restore = () => install(counter, shop.origin, seed, { preserve: true, needs_pin: true });
  // First the file is cut off after 8192 bytes, then emptied. The size of the file kept aside
  // shows that it is the damaged one of this round, which has taken the place of the one before.
  for (const size of [8192, 0]) {
    truncateSync(file, size);
    expect(await restore()).toMatchObject({ code: 0 });
    expect(placeIn(counter)).toBe('Warangal');
    expect(statSync(`${file}.damaged`).size).toBe(size);
  }
  rmSync(file);
  expect((await restore()).code).toBe(0);
  expect(placeIn(counter)).toBe('Warangal');
  // Another device has taken this one's place meanwhile.
  truncateSync(file);
  expect(await install(counter, shop.origin, seed)).toMatchObject({ code: 0 });
  expect(placeIn(counter)).toBe('Warangal');
});

test('damaged books are no backup, and are kept aside with what was saved last', async () => {
  const { shop, counter, seed, open, latest } = await openCounter();
  const file = join(counter.folder, 'data.db');
  const books = openReadOnly(file);
  const page = Number(value(books, "SELECT rootpage FROM sqlite_schema WHERE name = 'packings'"));
  books.close();
  const bytes = readFileSync(file);
  // SQLite counts pages from 1, so page 5 of 4096 bytes would lie from 16384 up to 20480. `fill`
  // changes the buffer in place and returns all of it, so the file keeps its length and only this
  // table's first page is ruined.
  writeFileSync(file, bytes.fill(0xa5, (page - 1) * 4096, page * 4096));

  const engine = await open();
  // The engine can still open and change such books, as long as nothing reads the ruined page. The
  // backup does find the damage, and the service keeps its old one.
  await rename(engine, 'Tenali');
  const refused = await engine.call('POST', '/api/zarvo/runtime/backup', { kind: 'manual' });
  expect(refused.body.message).toContain('These books are damaged');
  expect((await latest()).id).toBe(seed.id);
  await engine.kill();
  expect((await install(counter, shop.origin, seed, { preserve: true })).code).toBe(0);
  expect(placeIn(counter)).toBe('Warangal');
  const kept = openReadOnly(`${file}.damaged`);
  // The new town was saved just before the kill, so finding it here shows that the journal was
  // kept together with the damaged file.
  expect(value(kept, "SELECT value FROM company_info WHERE key = 'place'")).toBe('Tenali');
  kept.close();
});

test('books that this Zarvo is too old for take the place of none', async () => {
  const { shop, counter, latest } = await openCounter();
  const newer = join(await temporaryFolder(), 'data.db');
  copyFileSync(join(counter.folder, 'data.db'), newer);
  const books = openWritable(newer);
  books.pragma('user_version = 99');
  // Leaving WAL mode brings everything into the one file, which is all that is sent. The version
  // set before it is higher than this program knows.
  books.pragma('journal_mode = DELETE');
  books.close();
  await sendBackup(counter, newer, { kind: 'manual', epoch: 1, capturedAt: new Date().toISOString() });
  const { code, error } = await install(counter, shop.origin, await latest());
  expect([code, error]).toEqual([1, expect.stringContaining('Update Zarvo to open them.')]);
  // The refusal comes before anything is replaced, so the old books are still in place.
  expect(placeIn(counter)).toBe('Warangal');
});

test('killed in the middle of an install, the year has the old books or the new ones', async () => {
  const { shop, counter, seed, open } = await openCounter();
  const engine = await open();
  await rename(engine, 'Tenali');
  const { body: backup } = await engine.call('POST', '/api/zarvo/runtime/backup', { kind: 'manual' });
  await engine.kill();
  const begun = performance.now();
  await install(counter, shop.origin, seed);
  // The time of one whole install is measured, so the kills can be aimed at its second half. That
  // run also leaves the first backup in place for the loop to start from.
  const wholeMs = performance.now() - begun;

  for (let round = 0; round < ROUNDS; round += 1) {
    const before = placeIn(counter);
    // Always the one of the two that isn't there now, so that an install that gets through changes
    // the town.
    const wanted = before === 'Tenali' ? seed : backup;
    const { child } = startInstaller(counter, shop.origin, wanted);
    // Waits between half and all of the measured time: for 400 ms, somewhere from 200 to 400.
    await pause(wholeMs * (0.5 + Math.random() / 2));
    child.kill('SIGKILL');
    await exitOf(child);
    // Either town will do, but the check inside `placeIn` must also find the file whole.
    expect(['Tenali', 'Warangal']).toContain(placeIn(counter));
  }
  // Whatever the killed installers left behind, a further install must still succeed and give the
  // exact bytes of the backup.
  expect((await install(counter, shop.origin, backup)).code).toBe(0);
  expect(digest(join(counter.folder, 'data.db'))).toBe(backup.sha256);
}, 600_000);
