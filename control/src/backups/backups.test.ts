import { randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { type BooksDatabase, run, value, values } from '@zarvo/service/database';
import { hasRoom } from '@zarvo/service/disk-room';
import { expect, onTestFinished, test, vi } from 'vitest';
import { call, fetchBackup, registerBackup, sendBackup, sendPages } from '../../testing/client';
import {
  APRIL,
  install,
  openShop,
  registerDevice,
  type ShopDevice,
  sell,
  signIn,
  signUp,
} from '../../testing/shop';
import { deleteOutdated } from '../upkeep';
import { listBackups } from './backups';

vi.mock('@zarvo/service/disk-room', async original => {
  const actual = await original<typeof import('@zarvo/service/disk-room')>();
  return { ...actual, hasRoom: vi.fn(actual.hasRoom) };
});

const PAGE_BYTES = 4096;

async function openMainDevice(options?: Parameters<typeof openShop>[0]) {
  const shop = await openShop(options);
  const device = await registerDevice(shop, shop.owner, 'Counter');
  const authority = (await call('GET', `${shop.storeUrl}/authority`, shop.owner)).json;
  const seed = authority.last_verified_backup_id;
  await call('POST', `${shop.storeUrl}/primary/activate`, device.headers, {
    device_id: device.id,
    ack_backups: { [shop.ledger]: seed },
  });
  const books = await install(device, seed);
  const newBackup = (kind = 'auto') => ({
    kind,
    epoch: 1,
    capturedAt: new Date(shop.clock.now).toISOString(),
  });
  return { ...shop, device, books, seed, newBackup };
}

test('only a whole database that is what it says it is counts as a backup', async () => {
  const { device, books, newBackup, storeUrl, ledger, owner } = await openMainDevice();
  sell(books, 'urea');
  const file = await readFile(books);

  // A page changed on its way: it is kept under its own hash, and the one that the list names is missing.
  const damaged = Buffer.from(file);
  damaged.write('damaged', file.length - PAGE_BYTES);
  const { list: damagedList } = await sendPages(device, damaged);
  const { list } = await sendPages({ ...device, headers: {} }, file);
  expect(await registerBackup(device, file, list, newBackup())).toMatchObject({
    status: 409,
    json: { code: 'PAGES_MISSING' },
  });
  // All pages are there, but together they aren't the file.
  expect((await registerBackup(device, file, damagedList, newBackup())).json.message).toContain('damaged');
  expect((await registerBackup(device, file.subarray(PAGE_BYTES), list, newBackup())).status).toBe(400);
  // A file that is no database.
  const letters = Buffer.alloc(3 * PAGE_BYTES, 'letters');
  const { list: lettersList } = await sendPages(device, letters);
  expect((await registerBackup(device, letters, lettersList, newBackup())).json.message).toContain(
    'backup is damaged',
  );
  expect(
    (await call('PUT', `${storeUrl}/ledgers/${ledger}/pages`, device.headers, file.subarray(1))).status,
  ).toBe(400);

  const backups = await call('GET', `${storeUrl}/ledgers/${ledger}/backups`, owner);
  expect(backups.json.items).toHaveLength(1);
});

test.each([
  [512, {}],
  [50, { endsWithParent: true }],
])('devices leave %i MB of the disk for sign-ins, leases and new accounts: %o', async (left, options) => {
  const { device, books, newBackup, storeUrl, origin } = await openMainDevice(options);
  const said = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const has = (megabytes: number) =>
    vi.mocked(hasRoom).mockImplementation((_folder, bytes = 0) => bytes <= megabytes * 1024 * 1024);
  onTestFinished(() => {
    said.mockRestore();
    vi.mocked(hasRoom).mockReset();
  });
  sell(books, 'urea');
  const backUp = async () => (await sendBackup(device, books, newBackup())).json;
  has(left - 1);
  expect(await backUp()).toMatchObject({ code: 'PAGES_MISSING' });
  has(left);
  const file = readFileSync(books);
  const { list } = await sendPages(device, file);
  has(left - 1);
  expect((await registerBackup(device, file, list, newBackup())).status).toBe(507);
  expect((await call('POST', `${storeUrl}/lease/renew`, device.headers, { epoch: 1 })).status).toBe(200);
  const newcomer = await signUp(origin, { email: 'ravi@other.example' });
  expect(newcomer.answer.status).toBe(200);
  has(left);
  expect(await backUp()).toMatchObject({ verification_status: 'verified' });
});

test('what the disk of the service has changed is sent again, and the older backups have it back', async () => {
  const { device, books, newBackup, control, store, clock } = await openMainDevice();
  sell(books, 'urea');
  const { json: older } = await sendBackup(device, books, newBackup());
  const before = await readFile(books);
  const damage = () =>
    control.pages.use(store, pages =>
      run(pages, "UPDATE pages SET bytes = zeroblob(4096) WHERE instr(bytes, 'Warangal')"),
    );
  damage();
  const url = `${device.storeUrl}/backups/${older.id}/pages`;
  const list = (await call('GET', url, device.headers)).bytes;
  const read = await call(
    'POST',
    `${device.storeUrl}/ledgers/${device.ledger}/pages/read`,
    device.headers,
    list,
  );
  expect(read.json.message).toBe('This backup is damaged. Open another one.');
  sell(books, 'potash');
  expect((await sendBackup(device, books, newBackup())).status).toBe(200);
  expect((await fetchBackup(device, older.id)).equals(before)).toBe(true);

  // Nobody reads the damaged page: an hour later the service finds out by itself.
  const damageUnseen = () => {
    control.pages.use(store, pages => {
      values(pages, 'SELECT bytes FROM pages');
      for (const file of [pages.name, `${pages.name}-wal`]) {
        const bytes = readFileSync(file, 'latin1').replaceAll('Warangal', 'damaged!');
        writeFileSync(file, bytes, { encoding: 'latin1', flag: 'r+' });
      }
    });
  };
  for (const harm of [damage, damageUnseen]) {
    harm();
    sell(books, 'zinc');
    expect((await sendBackup(device, books, newBackup())).status).toBe(200);
    clock.now += 3_600_000;
    sell(books, 'iron');
    expect((await sendBackup(device, books, newBackup())).json.code).toBe('PAGES_MISSING');
    expect((await sendBackup(device, books, newBackup())).status).toBe(200);
    expect((await fetchBackup(device, older.id)).equals(before)).toBe(true);
  }
});

test('a page opens only in the store that sent it', async () => {
  const shop = await openMainDevice();
  sell(shop.books, 'our secret');
  const file = await readFile(shop.books);
  const { list } = await sendPages(shop.device, file);
  const other = await signUp(shop.origin, { email: 'ravi@other.example' });
  const stranger = await registerDevice(other, other.owner, 'Other counter');
  const url = `${other.storeUrl}/ledgers/${other.ledger}/pages`;
  expect((await call('POST', `${url}/missing`, stranger.headers, list)).bytes.length).toBeGreaterThan(0);
  expect((await call('POST', `${url}/read`, stranger.headers, list)).status).toBe(409);
});

test('the engine needs no account, and a clock that runs wrong hides no backup', async () => {
  const shop = await openMainDevice();
  const times = ['2031-01-01T00:00:00Z', '2019-01-01T00:00:00Z'];
  const backups = [];
  for (const capturedAt of times) {
    sell(shop.books, capturedAt);
    backups.push(
      (await sendBackup(engineOf(shop.device), shop.books, { ...shop.newBackup(), capturedAt })).json,
    );
  }
  expect(backups.map(({ captured_at }) => Date.parse(captured_at))).toEqual([APRIL, APRIL]);
  const [store] = (await call('GET', `${shop.origin}/api/control/stores`, shop.owner)).json.items;
  expect(store.ledgers[0].latest_verified_backup_id).toBe(backups[1].id);
});

test('backups are listed newest first, page by page', async () => {
  const shop = await openMainDevice();
  const made = [shop.seed];
  for (const kind of ['manual', 'auto', 'auto']) {
    made.unshift((await sendBackup(shop.device, shop.books, shop.newBackup(kind))).json.id);
  }
  const url = `${shop.storeUrl}/ledgers/${shop.ledger}/backups?limit=3`;
  const first = (await call('GET', url, shop.owner)).json;
  const second = (await call('GET', `${url}&before=${first.next_cursor}`, shop.owner)).json;
  expect([...first.items, ...second.items].map(({ id }) => id)).toEqual(made);
  expect([first.items.length, second.next_cursor]).toEqual([3, '']);
});

test('old backups are thinned out, and those that stay can still be read', async () => {
  const shop = await openMainDevice();
  const kept = new Map<string, Buffer>();
  const ids: string[] = [];
  const backUpAfter = async (minutes: number) => {
    shop.clock.now = APRIL + minutes * 60_000;
    sell(shop.books, `bill after ${minutes} min`);
    const { id } = (await sendBackup(engineOf(shop.device), shop.books, shop.newBackup())).json;
    ids.push(id);
    kept.set(id, await readFile(shop.books));
  };
  for (const minutes of [0, 10, 20, 70]) await backUpAfter(minutes);
  const left = async () => {
    await deleteOutdated(shop.control);
    // What a day makes old goes once the next one has come.
    shop.clock.now += 24 * 3_600_000;
    await deleteOutdated(shop.control);
    const { items } = listBackups(shop.control, shop.store, shop.ledger, { limit: 200 });
    for (const { id } of items) {
      const file = kept.get(id);
      if (file) expect((await fetchBackup(engineOf(shop.device), id)).equals(file)).toBe(true);
    }
    return items.map(({ id, retention }) => [ids.indexOf(id), retention]);
  };
  const day = 24 * 60;
  const seed = [-1, 'kept'];
  expect(await left()).toEqual([[3, 'recent'], [2, 'recent'], [1, 'recent'], [0, 'recent'], seed]);
  // The shops' hours count: 10:00 to 10:20 are 15:30 to 15:50 in India, 11:10 is 16:40.
  await backUpAfter(4 * day);
  expect(await left()).toEqual([[4, 'recent'], [3, 'hourly'], [2, 'hourly'], seed]);
  await backUpAfter(20 * day);
  expect(await left()).toEqual([[5, 'recent'], [4, 'daily'], [3, 'daily'], seed]);
  await backUpAfter(120 * day);
  const pagesBefore = countPages(shop);
  expect(await left()).toEqual([[6, 'recent'], [5, 'monthly'], seed]);
  shop.clock.now += 2 * day * 60_000;
  await left();
  expect(countPages(shop)).toBeLessThan(pagesBefore);
});

test.each(['this', 'an earlier'])(
  'files of %s version give the room of dropped pages back',
  async version => {
    const { control, device, seed, store, clock } = await openMainDevice();
    const inPages = <Result>(work: (pages: BooksDatabase) => Result) => control.pages.use(store, work);
    const sizeOf = (what: string) => inPages(pages => Number(pages.pragma(what, { simple: true })));
    if (version === 'an earlier') inPages(pages => pages.exec('PRAGMA auto_vacuum = NONE; VACUUM'));
    const kept = await fetchBackup(device, seed);
    const before = sizeOf('page_count');
    await sendPages(device, randomBytes(2000 * PAGE_BYTES));
    expect(sizeOf('page_count')).toBeGreaterThan(before + 2000);
    for (const _day of [1, 2, 3]) {
      clock.now += 24 * 3_600_000;
      await deleteOutdated(control);
    }
    expect(sizeOf('page_count')).toBeLessThan(before + 100);
    expect((await fetchBackup(device, seed)).equals(kept)).toBe(true);
  },
);

test('a clock that runs ahead for a while, also from the start on, costs no restore point and no sign-in', async () => {
  const shop = await openMainDevice();
  for (const what of ['urea', 'potash', 'zinc']) {
    sell(shop.books, what);
    await sendBackup(shop.device, shop.books, shop.newBackup());
    shop.clock.now += 60_000;
  }
  const url = `${shop.storeUrl}/ledgers/${shop.ledger}/backups`;
  const before = (await call('GET', url, shop.owner)).json;
  const day = 24 * 3_600_000;
  for (const ahead of [90 * day, 30 * day]) {
    shop.clock.now += ahead;
    await signIn(shop.origin);
    await sendBackup(engineOf(shop.device), shop.books, shop.newBackup());
    await deleteOutdated(shop.control);
    shop.clock.now += 600_000 - ahead;
    await deleteOutdated(shop.control);
    shop.clock.now += day;
    await deleteOutdated(shop.control);
  }
  expect((await call('GET', url, shop.owner)).json.items.slice(2)).toEqual(before.items);
});

/** An engine's calls carry the device's credential, and no account. */
function engineOf(device: ShopDevice): ShopDevice {
  const { authorization: _, ...headers } = device.headers;
  return { ...device, headers };
}

function countPages({ control, store }: Awaited<ReturnType<typeof openMainDevice>>): number {
  return Number(control.pages.use(store, pages => value(pages, 'SELECT count(*) FROM pages')));
}
