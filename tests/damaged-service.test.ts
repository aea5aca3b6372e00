/*
 * Harms the folder of a control service that runs on the shop's own computer, and checks that the
 * shop goes on working. The first test drives the service and the computer directly: in each round
 * it picks a damage, sells two bills, waits until a backup succeeds and looks for the last bill in
 * the newest backup. The second opens the real window on one disk again and again, with the
 * service's files removed, unreadable or blocked. Random choices come from one seed, which is
 * named when a round fails.
 */
import {
  closeSync,
  openSync,
  readdirSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { openReadOnly, value } from '@zarvo/service/database';
import { expect, onTestFinished, test, vi } from 'vitest';
import { call, fetchBackup } from '../control/testing/client';
import { registerDevice, signUp, temporaryFolder } from '../control/testing/shop';
import { startOwnControlService } from '../desktop/src/own-control-service';
import { type Computer, openComputer } from '../desktop/testing/computer';
import { BUILT } from '../desktop/testing/open-window';
import type { Zarvo } from '../desktop/testing/start-zarvo';
import { Random } from '../engine/src/sample/random';
import { makeSampleBooks, SMALL_YEAR } from '../engine/src/sample/sample-books';
import { BillPage } from '../engine/testing/bill-page';
import { newComputer, openZarvo } from './open-zarvo';
import { signUp as signUpAtWindow } from './sign-up';
import { Typist } from './typing';

/** Each damages the service's folder in another way: `ZARVO_ROUNDS=100`. */
const ROUNDS = Number(process.env.ZARVO_ROUNDS ?? 6);
/**
 * Without a given seed the clock supplies one below a million. Passing the seed of a failure as
 * `ZARVO_SEED` draws the same random numbers again.
 */
const SEED = Number(process.env.ZARVO_SEED ?? Date.now() % 1_000_000);
/**
 * Keeps the small year's other settings but asks for no documents.
 */
const NO_DOCUMENTS = { ...SMALL_YEAR, bills: 0, vouchers: 0, goodsEntries: 0, adjustments: 0 };
const DAY = '2025-09-12';
const SECTOR = 4096;
/** The service may be at work there. */
const WHOLLY = { recursive: true, force: true, maxRetries: 10 };

/** A shop without a server: the service runs on the same computer as its main device. */
async function openShop() {
  const userData = await temporaryFolder();
  const startService = () =>
    startOwnControlService({ resources: BUILT, userData, pageOrigin: 'http://page.localhost' });
  // Both this and `computer` are replaced at a restart. The functions below read the variables
  // when called, so they must not hold on to an old instance.
  let service = await startService();
  const company = await signUp(service.origin);
  const { store: storeId, ledger: ledgerId, storeUrl, owner } = company;
  const office = await registerDevice(company, owner, 'Office');
  const year = { storeId, ledgerId };
  const token = owner.authorization?.replace('Bearer ', '') ?? '';
  const startComputer = () =>
    openComputer({ controlUrl: service.origin, token, userData, checkEveryMs: 500 });
  let computer: Computer = await startComputer();
  // The computer goes first, while its service can still answer it.
  onTestFinished(async () => {
    await computer.sessions.shutdown();
    await service.stop();
  });
  const open = () => computer.sessions.openLedger('tab', { ...year, mode: 'local' });

  const { id } = Object(await computer.call('registerDevice', { storeId, label: 'Counter' }));
  // Activation has to acknowledge the last verified backup of this ledger, so its id is asked of
  // the service first.
  const { last_verified_backup_id } = (await call('GET', `${storeUrl}/authority`, owner)).json;
  const body = { device_id: id, ack_backups: { [ledgerId]: last_verified_backup_id } };
  await computer.call('deviceAction', { storeId, action: 'activate', body });
  await open();
  await computer.sessions.shutdown();
  // Books with parties and items take the place of the empty ones.
  const file = join(computer.host.directory(year), 'data.db');
  // The books were shut down just above, so no engine has the file open while it is replaced.
  await rm(file);
  const { masters, random } = makeSampleBooks(file, NO_DOCUMENTS);
  computer = await startComputer();
  await open();

  // The bill page asks in two forms: '/api/zarvo/items' loses its first five characters and
  // 'items' gains a prefix, and both become 'zarvo/items'.
  const path = (name: string) => (name.startsWith('/') ? name.slice('/api/'.length) : `zarvo/${name}`);
  const page = new BillPage(
    {
      read: name => computer.request('GET', path(name)),
      write: (method, name, body) => computer.request(method, path(name), Object(body)),
    },
    masters,
    random,
  );
  return {
    folder: join(userData, 'control'),
    // Answers what saving the bill gives, which the test later uses as the bill's id in the
    // backup.
    sell: async () => page.save(await page.plainBill('SIN', DAY, 1)),
    backUp: () => computer.call('backup', year),
    /** Whether the service's newest backup opens with this bill in it. */
    async isBackedUp(bill: string): Promise<boolean> {
      // Asked as the office device and not as the computer that made the backup, so the answer
      // shows what the service itself has to give.
      const url = `${office.storeUrl}/backups/latest?ledger_id=${ledgerId}`;
      const { status, json } = await call('GET', url, office.headers);
      // Any status but 200 means no backup, and then nothing is fetched.
      return status === 200 && holds(await fetchBackup(office, json.id), bill);
    },
    /** Both end and start again, as when the computer is switched off and on. */
    async restart(meanwhile: () => void): Promise<void> {
      // The damage happens between the two stops and the two starts, when neither side has the
      // folder in use. The service must be up before the computer, which needs its origin.
      await computer.sessions.shutdown();
      await service.stop();
      meanwhile();
      service = await startService();
      // The service may come back at another origin, so the office's address is built anew. Its
      // headers stay as they were.
      office.storeUrl = `${service.origin}/api/control/stores/${storeId}`;
      computer = await startComputer();
      await open();
    },
  };
}

async function holds(books: Buffer, bill: string): Promise<boolean> {
  // The backup arrives as bytes, and the database can only be opened from a file, so each check
  // writes its own copy.
  const file = join(await temporaryFolder(), 'data.db');
  await writeFile(file, books);
  const database = openReadOnly(file);
  try {
    // A bill that isn't there yields no 1, hence false. Books that can't be opened or queried
    // throw instead.
    return value(database, 'SELECT 1 FROM invoice_master WHERE id = ?', bill) === 1;
  } finally {
    database.close();
  }
}

/**
 * The random source is handed in, so a damage draws from the same seeded sequence as the rounds.
 */
type Damage = (folder: string, random: Random) => string;

/** Answers what it has done, for whoever reads of a failure. */
const DAMAGES: Damage[] = [
  (folder, random) => {
    const file = random.pick(filesIn(folder));
    // An empty file still counts as one sector, so there is a place to write. A file of 10000
    // bytes has three, and the last of them starts at byte 8192.
    const sectors = Math.max(1, Math.ceil(statSync(file).size / SECTOR));
    const at = random.between(0, sectors - 1);
    // Zeros, 0xff bytes or repeated text. A run that starts near the end of the file reaches past
    // it and makes the file longer.
    const bytes = Buffer.alloc(SECTOR * random.between(1, 8), random.pick([0, 0xff, 'unreadable ']));
    // 'r+' writes into the existing file and leaves the rest of it as it was; 'w' would empty it
    // first.
    const descriptor = openSync(file, 'r+');
    writeSync(descriptor, bytes, 0, bytes.length, at * SECTOR);
    closeSync(descriptor);
    return `${bytes.length} bytes at sector ${at} of ${sectors} of ${file}`;
  },
  (folder, random) => {
    const file = random.pick(filesIn(folder));
    // Without a length the file is cut to zero bytes but stays in its place.
    truncateSync(file);
    return `nothing left in ${file}`;
  },
  folder => {
    // The folder itself remains, unlike in the next damage.
    for (const name of readdirSync(folder)) rmSync(join(folder, name), WHOLLY);
    return 'the folder emptied';
  },
  folder => {
    rmSync(folder, WHOLLY);
    return 'the folder taken away';
  },
];

function filesIn(folder: string): string[] {
  // Goes down into subfolders and keeps plain files, as a directory can't be opened for writing. A
  // folder that doesn't exist makes this throw.
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  return entries.filter(entry => entry.isFile()).map(entry => join(entry.parentPath, entry.name));
}

test('whatever becomes of the service’s folder, the shop goes on billing and is backed up again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const shop = await openShop();
  const random = new Random(SEED);
  await shop.backUp();
  for (let round = 0; round < ROUNDS; round += 1) {
    let done = '';
    // Most of the folder is one large file of pages, but any of them can be hit.
    const harm = () => {
      // The first damage stands twice among the five choices, so overwritten sectors come up more
      // often than each other damage.
      done = random.pick([DAMAGES[0], ...DAMAGES] as Damage[])(shop.folder, random);
    };
    // About four rounds in ten do the harm while everything is switched off; the others do it
    // under a running service.
    const isOff = random.chance(0.4);
    if (isOff) await shop.restart(harm);
    else harm();
    // Built after the harm, because `done` is empty until then.
    const where = `seed ${SEED}, round ${round}${isOff ? ', switched off' : ''}: ${done}`;
    // Sold before the wait for a backup, to show that billing doesn't depend on the service having
    // recovered.
    const bills = [await shop.sell(), await shop.sell()];
    // A failed backup becomes its error text instead of a rejection, so the poll tries again and
    // shows the last error if the minute runs out.
    await expect
      .poll(() => shop.backUp().then(() => 'backed up', String), { message: where, timeout: 60_000 })
      .toBe('backed up');
    // The later bill was sold after the damage, so a backup from before it can't pass.
    expect(await shop.isBackedUp(bills[1] ?? ''), where).toBe(true);
  }
});

test('books on this computer open whatever has become of the service beside them', async () => {
  const disk = await newComputer();
  const data = join(disk, 'data');
  const first = await openZarvo(disk);
  await signUpAtWindow(await Typist.at(first));
  // This link stands for opened books: the wait fails if the window stops at an error or a
  // sign-in.
  const hasOpened = (zarvo: Zarvo) => zarvo.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();
  await hasOpened(first);
  const switchOff = async (zarvo: Zarvo) => {
    zarvo.process.kill('SIGTERM');
    // The next window uses the same disk, so the old process must have ended first.
    await zarvo.ended;
  };
  await switchOff(first);

  // First case: the service's folder is gone, while the rest of the data stays.
  rmSync(join(data, 'control'), { recursive: true });
  const withCopy = await openZarvo(disk);
  await hasOpened(withCopy);
  await switchOff(withCopy);

  // Second case: both databases exist but hold plain text, so neither can be read as a database.
  for (const file of ['control/control.db', 'managed/accounts.db'])
    writeFileSync(join(data, file), 'unreadable');
  const offline = await openZarvo(disk);
  await hasOpened(offline);
  await switchOff(offline);

  // Third case: a file takes the folder's name, so the folder can't simply be created again.
  rmSync(join(data, 'control'), { recursive: true });
  writeFileSync(join(data, 'control'), 'no folder');
  const without = await openZarvo(disk);
  await hasOpened(without);
});
