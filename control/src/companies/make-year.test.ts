/*
 * Tests how a company gets its next year: by `makeYear` directly, by `YearTurn` looking for
 * companies that are due, in a process apart, and by the command. Most tests start from a shop
 * whose clock stands at the first of April 2027, the day after its books end. They move that
 * shared clock or change rows in the database, then count the ledgers that the service lists.
 * Where the service acts by itself, a day has to be seen first and confirmed by a later one.
 */
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { run, value } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test, vi } from 'vitest';
import { call, sendBackup } from '../../testing/client';
import {
  command,
  install,
  NEW_COMPANY,
  openService,
  openShop,
  registerDevice,
  type Shop,
  type ShopDevice,
  signIn,
  signUp,
  temporaryFolder,
} from '../../testing/shop';
import { openRecords } from '../records/open-records';
import { companiesWithoutYear } from './due-years';
import { makeYear } from './make-year';
import { makeYearApart, YearTurn } from './year-turn';

const DAY_MS = 86_400_000;
/**
 * This is 10:30 in the morning in India.
 */
const NEW_YEARS_DAY = Date.parse('2027-04-01T05:00:00.000Z');

/** A shop on the first of April, its service running, and the command with a connection of its own. */
async function openShopInApril() {
  const opened = await openShop();
  opened.clock.now = NEW_YEARS_DAY;
  // Signs in again after the clock was moved, so that the session begins on the new day.
  const shop = { ...opened, owner: await signIn(opened.origin) };
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const seed = await latest(shop, counter);
  // Makes the counter the main device. Without one, the search for companies that are due would
  // find nothing, as it joins each store with its main device.
  await call('POST', `${shop.storeUrl}/primary/activate`, counter.headers, {
    device_id: counter.id,
    ack_backups: { [shop.ledger]: seed },
  });
  const books = await install(counter, seed);
  // Opens the service's own files a second time, as a command does that runs beside it.
  const folder = dirname(shop.control.database.name);
  const records = openRecords({ folder, busyPatienceMs: 5000 });
  onTestFinished(() => {
    records.pages.close();
    records.database.close();
  });
  // Reads the shop's clock at each call, so a test that moves `shop.clock.now` moves it for the
  // service and for this connection alike.
  const control = { ...records, now: () => shop.clock.now };
  const make = () => makeYear(control, { closingStock: 'inclusive', store: shop.store });
  /** Writes a customer's balance into the old year and backs it up. */
  const owe = async (amount: number) => {
    const file = new Database(books);
    // Takes out an earlier Ravi, so that a second call replaces the balance instead of adding
    // another customer.
    run(file, "DELETE FROM accounts_master WHERE display_name = 'Ravi'");
    run(
      file,
      `INSERT INTO accounts_master (id, display_name, account_type, opening_balance)
       SELECT 'ravi', 'Ravi', id, ? FROM account_types WHERE name = 'Customer'`,
      amount,
    );
    file.close();
    const capturedAt = new Date(shop.clock.now).toISOString();
    expect((await sendBackup(counter, books, { kind: 'auto', epoch: 1, capturedAt })).status).toBe(200);
  };
  return { shop, counter, control, make, owe };
}

async function latest(
  { storeUrl }: Pick<Shop, 'storeUrl'>,
  { ledger, headers }: ShopDevice,
): Promise<string> {
  return (await call('GET', `${storeUrl}/backups/latest?ledger_id=${ledger}`, headers)).json.id;
}

/**
 * Installs the latest backup of the device's ledger and reads Ravi's opening balance from it;
 * which year that is depends on the `ledger` of the device passed in.
 */
async function openedWith(shop: Shop, device: ShopDevice): Promise<unknown> {
  const books = new Database(await install(device, await latest(shop, device)), { readonly: true });
  try {
    return value(books, "SELECT opening_balance FROM accounts_master WHERE display_name = 'Ravi'");
  } finally {
    books.close();
  }
}

test('every device gets the new year', async () => {
  const { shop, counter, make, owe } = await openShopInApril();
  await owe(25_000);
  expect(await make()).toMatchObject({
    company: 'Asha Seeds',
    takenAt: '2027-04-01T05:00:00.000Z',
    year: { start: '2027-04-01', end: '2028-03-31' },
  });
  const { items } = (await call('GET', `${shop.origin}/api/control/stores`, shop.owner)).json;
  const [old, next] = items[0].ledgers;
  expect([old.ledger_id, next.fy_start, next.fy_end]).toEqual([shop.ledger, '2027-04-01', '2028-03-31']);
  // The same device with the new year's ledger, and a folder of its own to keep these books apart
  // from the old ones.
  const inNextYear = { ...counter, ledger: next.ledger_id, folder: await temporaryFolder() };
  expect(await openedWith(shop, inNextYear)).toBe(25_000);
});

test('a year is made once, at the end of the one before, and not while the main device moves', async () => {
  const { shop, counter, make } = await openShopInApril();
  // Four months before the books end it is too early for the next year.
  shop.clock.now = Date.parse('2026-12-01T05:00:00.000Z');
  await expect(make()).rejects.toThrow('has its books up to 31-03-2027 already');
  shop.clock.now = NEW_YEARS_DAY;
  // Writes the state of a move straight into the row, which spares the test a second device.
  run(
    shop.control.database,
    "UPDATE stores SET status = 'pending', handoff = 'move' WHERE id = ?",
    shop.store,
  );
  await expect(make()).rejects.toThrow('The main device is being moved');
  run(shop.control.database, "UPDATE stores SET status = 'active', handoff = '' WHERE id = ?", shop.store);
  await make();
  // The clock still stands at the first of April 2027, and the books now reach to the end of March
  // 2028.
  await expect(make()).rejects.toThrow('has its books up to 31-03-2028 already');
  expect(await latest(shop, counter)).not.toBe('');
});

test('a year ahead waits until the one before it is in use, or a day: the command may be given twice by mistake', async () => {
  const { shop, make } = await openShopInApril();
  // The year from April 2027 is overdue by now, and the one from April 2028 is near enough to be
  // made ahead. A second call would therefore make it, were the first year's books not brand new.
  shop.clock.now = Date.parse('2028-01-10T05:00:00.000Z');
  await make();
  await expect(make()).rejects.toThrow('The books from 01-04-2027 have only just been made');
  shop.clock.now += DAY_MS;
  expect(await make()).toMatchObject({ year: { start: '2028-04-01' } });
});

test('run twice at once, the command makes one year', async () => {
  const { make } = await openShopInApril();
  const runs = await Promise.allSettled([make(), make()]);
  // Exactly one of the two may be refused, and for the reason that the other has made the year.
  const refusals = runs.flatMap(run => (run.status === 'rejected' ? [run.reason] : []));
  expect(refusals).toEqual([
    expect.objectContaining({ message: expect.stringContaining('has its books up to 31-03-2028 already') }),
  ]);
});

/**
 * Reads the time as UTC, whatever the zone of the computer that runs the test.
 */
const at = (time: string) => Date.parse(`${time}.000Z`);

// India is five and a half hours ahead, so its first of April begins at 18:30 UTC on 31 March:
// 18:31 is in the new year and 18:29 is not. In the last case almost 41 days lie between the two
// times, more than the 31 that the clock may go unseen.
test.each([
  // The year begins in India while it is still March in UTC.
  { turn: 'on its first day', seen: '2027-03-30T10:00:00', now: '2027-03-31T18:31:00', isMade: true },
  { turn: 'not before', seen: '2027-03-30T10:00:00', now: '2027-03-31T18:29:00', isMade: false },
  {
    turn: 'not by a clock that leapt',
    seen: '2027-02-20T10:00:00',
    now: '2027-04-02T05:00:00',
    isMade: false,
  },
])('the service makes the next year by itself $turn', async ({ seen, now, isMade }) => {
  const { shop, counter, control } = await openShopInApril();
  // Marks the devices as seen at the same moment, so that the company always counts as in use and
  // the clock alone decides.
  const see = async (time: number) => {
    shop.clock.now = time;
    run(shop.control.database, 'UPDATE devices SET last_seen_at = ?', new Date(time).toISOString());
    return companiesWithoutYear(control);
  };
  // Forgets the times noted while the shop was set up in April; otherwise the earlier day in
  // `seen` would not be the first one known.
  run(shop.control.database, 'DELETE FROM seen_time');
  await see(at(seen));
  expect(await see(at(now))).toEqual(isMade ? [shop.store] : []);
  // A later day confirms the date, whatever the clock did before.
  expect(await see(at('2027-04-03T05:00:00'))).toEqual([shop.store]);
  const turn = new YearTurn({
    control: shop.control,
    make: async store => (await makeYear(control, { store })).company,
  });
  // Two looks at once and another afterwards must still leave the company with two ledgers, the
  // old year and one new.
  await Promise.all([turn.look(), turn.look()]);
  await turn.look();
  const { items } = (await call('GET', `${shop.origin}/api/control/stores`, counter.headers)).json;
  expect(items[0].ledgers).toHaveLength(2);
});

test('a year is made in a process of its own, which ends alone where the books are too much for it', async () => {
  // The year is made in another process, which can't share a clock that the test moves, so the
  // service runs by the real one.
  const service = await openService({ now: Date.now });
  // A year that is over on whatever day this test runs.
  const year = new Date().getFullYear() - 2;
  // In 2026, for example, this is April 2024 to March 2025, and the next year begins in April
  // 2025.
  const financial_year = { start: `${year}-04-01`, end: `${year + 1}-03-31` };
  const company = await signUp(service.origin, { financial_year });
  const { database } = service.control;
  // This is the built script, so the build has to run before this test.
  const script = fileURLToPath(new URL('../../../dist/control/next-year.js', import.meta.url));
  const make = (longestMs?: number) =>
    makeYearApart(script, {
      dataFolder: dirname(database.name),
      store: company.store,
      ...(longestMs && { longestMs }),
    });
  // One millisecond is too short for the work. The next call makes the year all the same, so the
  // attempt that was cut off has left nothing in its way.
  await expect(make(1)).rejects.toThrow('it took longer than');
  expect(await make()).toBe(`Asha Seeds: books made for 01-04-${year + 1} to 31-03-${year + 2}`);
  expect(value(database, 'SELECT count(*) FROM ledgers')).toBe(2);
});

test('books that never end keep the new year from nobody else', async () => {
  const { shop, counter, control } = await openShopInApril();
  // Companies that are due are taken in the order of their names. Abacus comes before Asha Seeds,
  // so the books that never end are tried first and could hold up the others.
  const endless = await signUp(
    shop.origin,
    { store: { ...NEW_COMPANY.store, trade_name: 'Abacus' } },
    'second-sign-up',
  );
  const endlessCounter = await registerDevice(endless, endless.owner, 'Counter');
  const seed = await latest(endless, endlessCounter);
  const body = { device_id: endlessCounter.id, ack_backups: { [endless.ledger]: seed } };
  await call('POST', `${endless.storeUrl}/primary/activate`, endlessCounter.headers, body);
  const books = await install(endlessCounter, seed);
  const file = new Database(books);
  // The view counts upwards without end, so a query that has to read all of its rows never
  // finishes.
  file.exec(`ALTER TABLE accounts_master RENAME TO hidden;
    CREATE VIEW accounts_master AS WITH RECURSIVE n (x) AS (SELECT 1 UNION ALL SELECT x + 1 FROM n)
      SELECT hidden.* FROM hidden, n`);
  file.close();
  const capturedAt = new Date(shop.clock.now).toISOString();
  const backup = { kind: 'auto', epoch: 1, capturedAt };
  expect((await sendBackup(endlessCounter, books, backup)).status).toBe(200);

  // Only notes this day; the result doesn't matter. The next day then confirms the date, without
  // which no company would be due.
  companiesWithoutYear(control);
  shop.clock.now += DAY_MS;
  const script = fileURLToPath(new URL('../../../dist/control/next-year.js', import.meta.url));
  const tried: string[] = [];
  const turn = new YearTurn({
    control,
    make: (store, ended) => {
      tried.push(store);
      return makeYearApart(script, {
        dataFolder: dirname(control.database.name),
        store,
        ended,
        ...(store === endless.store && { longestMs: 3_000 }),
      });
    },
  });
  // The failure of the endless books is told on the console; this keeps it out of the test's
  // output.
  const told = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  onTestFinished(() => told.mockRestore());
  await turn.look();
  expect(tried).toEqual([endless.store, shop.store]);
  const { items } = (await call('GET', `${shop.origin}/api/control/stores`, counter.headers)).json;
  // Asha Seeds has its second year, and Abacus still has only the first.
  expect(items.map(({ ledgers }: { ledgers: unknown[] }) => ledgers.length)).toEqual([2, 1]);

  // Books that took too long are tried again a day later.
  shop.clock.now += DAY_MS - 1;
  // One millisecond short of a day, nothing is tried again.
  await turn.look();
  expect(tried).toHaveLength(2);
  shop.clock.now += 1;
  // Not awaited on purpose: `close` is called while this look is pending, and both have to settle.
  const closing = turn.look();
  await turn.close();
  await closing;
  expect(tried).toHaveLength(3);
});

test('a company that nobody has used for months, or that moves, gets no year by itself', async () => {
  const { shop, control } = await openShopInApril();
  const due = () => companiesWithoutYear(control).length;
  // The first look only notes the day, as a later one must confirm it.
  due();
  shop.clock.now += DAY_MS;
  expect(due()).toBe(1);
  run(shop.control.database, "UPDATE stores SET status = 'pending', handoff = 'move'");
  expect(due()).toBe(0);
  run(shop.control.database, "UPDATE stores SET status = 'active', handoff = ''");
  // On 2 April this was 72 days ago, beyond the 61 within which a company counts as in use.
  run(shop.control.database, "UPDATE devices SET last_seen_at = '2027-01-20T05:00:00.000Z'");
  expect(due()).toBe(0);
});

test('without a company, the command lists them all', async () => {
  const { shop } = await openShopInApril();
  const nextYear = (...words: string[]) => command(shop, ['next-year', ...words]);
  expect(nextYear().stdout).toContain(
    `--store ${shop.store}  Asha Seeds, Warangal: 2026-04-01 to 2027-03-31`,
  );
  expect(nextYear('--store', 'elsewhere')).toMatchObject({
    status: 1,
    stderr: 'There is no company with this id.\n',
  });
  expect(nextYear('--store', shop.store, '--closing-stock', 'much').stderr).toContain('an amount such as');
});
