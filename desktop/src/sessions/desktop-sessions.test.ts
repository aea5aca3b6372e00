/*
 * Runs the sessions of a desktop computer against a control service opened for the test and an
 * engine that is a small script, and checks which mode a year opens in, when its engine ends and
 * which device stays the main one. A shared helper builds the company, the computer and its
 * registration, and files beside the engine change how it behaves while it runs. Time on the
 * service is moved by hand through the shop's clock, while the regular checks run in real time, so
 * what comes from them is polled for.
 */
import { ChildProcess } from 'node:child_process';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { run, value, values } from '@zarvo/service/database';
import { hashPassword } from '@zarvo/service/passwords';
import { expect, onTestFinished, test, vi } from 'vitest';
import { putEverybodyOut } from '../../../control/src/accounts/put-out';
import { makeYear } from '../../../control/src/companies/make-year';
import { call } from '../../../control/testing/client';
import {
  APRIL,
  openShop,
  PASSWORD,
  registerDevice,
  signIn,
  temporaryFolder,
} from '../../../control/testing/shop';
import { type ComputerOptions, openComputer } from '../../testing/computer';
import { makeEngine } from '../../testing/fake-engine';

/**
 * Installs any books at once. A file "ill" beside it keeps it from being ready, "stubborn" from ending when asked, and
 * "needed" has the year that it needs.
 */
const ENGINE = `
const { existsSync, mkdirSync, writeFileSync } = require('node:fs');
if (command === 'install-config') {
  mkdirSync(config.data_dir, { recursive: true });
  writeFileSync(config.data_dir + '/data.db', '');
  writeFileSync(config.data_dir + '/installation.json', JSON.stringify(config.installation));
} else {
  serve({
    status: () => ({
      ...status,
      ready: !existsSync(__dirname + '/ill'),
      needed_year: existsSync(__dirname + '/needed') ? readFileSync(__dirname + '/needed', 'utf8') : '',
    }),
    shutdown: () => existsSync(__dirname + '/stubborn') || setImmediate(() => process.exit()),
    backup: { dirty: true },
  });
}`;

/** Opens a signed-in computer of a new company, registered and, if wanted, its main device. */
async function openCounter({
  isMain = true,
  ...options
}: Partial<ComputerOptions> & { isMain?: boolean } = {}) {
  const shop = await openShop({ relayWaits: { deliveryMs: 500 } });
  const userData = await temporaryFolder();
  // The engine is made in the folder that the tests know as the computer's user data, since its
  // script looks for 'ill', 'stubborn' and 'needed' beside itself.
  const environment = { PATH: process.env.PATH, ZARVO_BACKEND_BIN: await makeEngine(userData, ENGINE) };
  // The host's options are merged after the rest: a test that sets only waits keeps the
  // environment that leads to the fake engine.
  const computer = await openComputer({
    userData,
    controlUrl: shop.origin,
    token: shop.owner.authorization?.replace('Bearer ', '') ?? '',
    ...options,
    host: { environment, ...options.host },
  });
  onTestFinished(() => computer.sessions.shutdown());
  const year = { storeId: shop.store, ledgerId: shop.ledger };
  await computer.call('registerDevice', { ...year, label: 'Counter' });
  if (isMain) {
    // Becoming the main device takes the id of the ledger's last verified backup, so the authority
    // is read first and its answer is acknowledged in the call that follows.
    const { json } = await call('GET', `${shop.storeUrl}/authority`, shop.owner);
    const device = await computer.host.getDevice(shop.store);
    const ack_backups = { [shop.ledger]: json.last_verified_backup_id };
    const body = { device_id: device?.id, ack_backups };
    await computer.call('deviceAction', { ...year, action: 'activate', body });
  }
  const open = (tab: string, mode: 'local' | 'connected' = 'local') =>
    computer.sessions.openLedger(tab, { ...year, mode });
  return { shop, computer, sessions: computer.sessions, year, open, environment };
}

test('tabs share a year, and a copy ends with its last tab', async () => {
  const { sessions, open } = await openCounter({ isMain: false });
  const first = await open('first');
  expect(first.mode).toBe('managed_readonly');
  expect(await open('second')).toEqual(first);
  expect(await sessions.attachSession('third', 'first')).toEqual(first);
  await sessions.closeLedger('first');
  await sessions.closeLedger('second');
  // fetch rejects only where it gets no answer, so an error status still counts as running.
  const isRunning = () =>
    fetch(first.apiBaseUrl).then(
      () => true,
      () => false,
    );
  expect(await isRunning()).toBe(true);
  await sessions.closeLedger('third');
  expect(await isRunning()).toBe(false);
  await expect(sessions.attachSession('first', 'third')).rejects.toThrow(
    'The source tab has no available ledger',
  );
});

test('the tabs of an engine that has crashed hear of it at once, and their year opens again', async () => {
  const { open, computer, sessions } = await openCounter();
  const { apiBaseUrl, headers } = await open('tab');
  // The engine is told to end directly, past the sessions, which therefore see a process that has
  // gone without their asking.
  await fetch(`${apiBaseUrl}/api/zarvo/runtime/shutdown`, { method: 'POST', headers });
  await expect.poll(() => sessions.getSession('tab'), { timeout: 4000 }).toBeNull();
  expect((await open('tab')).apiBaseUrl).not.toBe(apiBaseUrl);
  expect(await computer.request('GET', 'zarvo/runtime/status')).toMatchObject({ ready: true });
});

test('a main device’s year outlives its tabs until the account changes', async () => {
  const { sessions, open, year, shop } = await openCounter();
  const session = await open('tab');
  await sessions.closeLedger('tab');
  // The tab is closed, yet the year is still listed with what the script reports, so its engine is
  // still running.
  expect(await sessions.backups()).toEqual([{ ...year, status: { dirty: true } }]);
  expect(await sessions.backUp([year, { storeId: 'other', ledgerId: 'other' }])).toEqual([]);
  expect(await open('tab')).toEqual(session);

  // A sign-in with the same token leaves the books open, while another token closes the tab and
  // the year under it, so that the list of backups is empty.
  await sessions.setSession({ token: shop.owner.authorization?.replace('Bearer ', '') ?? '' });
  expect(sessions.getSession('tab')).toEqual(session);
  await sessions.setSession({ token: 'another account' });
  expect(sessions.getSession('tab')).toBeNull();
  expect(await sessions.backups()).toEqual([]);
});

test('a year that has yet to follow the one before it is opened for a later one', async () => {
  const { sessions, open, computer, shop, year } = await openCounter({ checkEveryMs: 20 });
  // The next year is made with the service's clock at the end of March 2027, and the clock is then
  // set to APRIL before the tab opens.
  shop.clock.now = Date.parse('2027-03-31T10:00:00Z');
  await makeYear(shop.control, { store: shop.store });
  shop.clock.now = APRIL;
  const [needed = ''] = values<string>(
    shop.control.database,
    'SELECT id FROM ledgers WHERE id <> ?',
    year.ledgerId,
  );
  await open('tab');
  // The file is written only after the year has opened, so the need shows up in a later status of
  // an engine already at work, and the watch has to open the other year without a tab.
  await writeFile(join(computer.userData, 'needed'), needed);
  const opened = async () => (await sessions.backups()).map(({ ledgerId }) => ledgerId);
  await expect.poll(opened, { timeout: 20_000 }).toEqual([year.ledgerId, needed]);
});

test('a service that cannot be reached stops nothing', async () => {
  const { sessions, open, computer, shop } = await openCounter({ checkEveryMs: 20 });
  const session = await open('tab');
  const asked = vi.spyOn(computer.host, 'control');
  await shop.close();
  // The session would also be there if no check had run, so some calls have to come before it is
  // compared.
  await expect.poll(() => asked.mock.calls.length).toBeGreaterThan(2);
  expect(sessions.getSession('tab')).toEqual(session);
});

test('an engine that is not ready any more loses its tabs', async () => {
  const { sessions, open, computer } = await openCounter({ checkEveryMs: 20 });
  await open('tab');
  // The process goes on answering and only reports that it isn't ready, which differs from a
  // crash. The file has to go before the tab opens again, or the new engine would report the same.
  const ill = join(computer.userData, 'ill');
  await writeFile(ill, '');
  await expect.poll(() => sessions.getSession('tab')).toBeNull();
  await rm(ill);
  expect(await open('tab')).toMatchObject({ mode: 'managed_primary' });
});

test('other devices are answered from the first tab on until the year closes', async () => {
  const { sessions, open, shop, year } = await openCounter();
  const ask = () => call('GET', `${shop.storeUrl}/live/${year.ledgerId}/api/zarvo/places`, shop.owner);
  await open('first');
  await expect.poll(async () => (await ask()).status).toBe(200);
  await sessions.closeLedger('first');
  await expect.poll(async () => (await ask()).status).toBe(200);
  await sessions.shutdown();
  // Asked once and not polled: when the shutdown has resolved, the service must already know that
  // nobody answers here.
  expect((await ask()).json).toMatchObject({ code: 'PRIMARY_OFFLINE' });
});

test('a company that has other devices is served again after an engine without tabs has died', async () => {
  const { sessions, open, shop, year, computer } = await openCounter({ checkEveryMs: 20 });
  // The watch opens a year without a tab only where a device other than the main one is registered
  // and not revoked.
  await registerDevice(shop, shop.owner, 'Godown');
  const { apiBaseUrl, headers } = await open('tab');
  await sessions.closeLedger('tab');
  const starts = () => readFile(join(computer.userData, 'starts'), 'utf8');
  const before = await starts();
  await fetch(`${apiBaseUrl}/api/zarvo/runtime/shutdown`, { method: 'POST', headers });
  await expect.poll(starts).not.toBe(before);
  await expect.poll(() => sessions.backups()).toMatchObject([{ ...year, status: {} }]);
});

test.each([
  ['it has another device', true],
  ['it has none', false],
])(
  'whether the company of a tab that nobody has looked at opens after the start: %s',
  async (_, hasOther) => {
    const { shop, year, sessions, open, computer, environment } = await openCounter();
    await open('tab');
    await sessions.shutdown();
    if (hasOther) await registerDevice(shop, shop.owner, 'Godown');
    const yearsOfTabs = vi.fn(() => [year]);
    const again = await openComputer({
      userData: computer.userData,
      controlUrl: shop.origin,
      token: shop.owner.authorization?.replace('Bearer ', '') ?? '',
      host: { environment },
      checkEveryMs: 20,
      yearsOfTabs,
    });
    onTestFinished(() => again.sessions.shutdown());
    const asked = vi.spyOn(again.host, 'control');
    await expect.poll(() => asked.mock.calls.some(([path]) => path === '/api/control/stores')).toBe(true);
    if (hasOther) await expect.poll(() => again.sessions.backups()).toMatchObject([year]);
    const calls = yearsOfTabs.mock.calls.length;
    // A list of length 0 proves something only after further checks. They are counted by this
    // function and not by the list of stores, which the watch doesn't ask for again within a
    // minute for the same company.
    await expect.poll(() => yearsOfTabs.mock.calls.length).toBeGreaterThan(calls + 3);
    expect(await again.sessions.backups()).toHaveLength(hasOther ? 1 : 0);
  },
);

test('tabs that remember another main device share the books that are edited here', async () => {
  const { open, sessions } = await openCounter();
  const session = await open('first', 'connected');
  expect(session.mode).toBe('managed_primary');
  expect([await open('second'), await open('third', 'connected')]).toEqual([session, session]);
  expect(await sessions.backups()).toHaveLength(1);
});

test('an engine that does not stop holds up the end, and the books stay open', async () => {
  const { sessions, open, computer } = await openCounter({ host: { waits: { stopMs: 0, killMs: 0 } } });
  await writeFile(join(computer.userData, 'stubborn'), '');
  await open('tab');
  // No signal ends this engine, as where a process still waits for its disk.
  const kill = vi.spyOn(ChildProcess.prototype, 'kill').mockReturnValue(true);
  await expect(sessions.shutdown()).rejects.toThrow('The previous accounting process has not stopped.');
  // The real kill must be back before the next try, as the 'stubborn' engine doesn't end when
  // merely asked. With waits of 0 one try may still come too early for the process to have gone,
  // hence the repeated ones.
  kill.mockRestore();
  expect(sessions.getSession('tab')).not.toBeNull();
  await vi.waitFor(() => sessions.shutdown(), 10_000);
  await expect(open('tab')).rejects.toThrow('The application is closing');
});

/** Makes another computer the main device. */
async function keepBooksElsewhere(shop: Awaited<ReturnType<typeof openShop>>) {
  const main = await registerDevice(shop, shop.owner, 'Main');
  const { json } = await call('GET', `${shop.storeUrl}/authority`, shop.owner);
  const ack_backups = { [shop.ledger]: json.last_verified_backup_id };
  await call('POST', `${shop.storeUrl}/primary/activate`, main.headers, { device_id: main.id, ack_backups });
  return main;
}

test('a renewed token reaches connected years without closing them', async () => {
  const { sessions, open, shop, computer } = await openCounter({ isMain: false });
  await keepBooksElsewhere(shop);
  // Without fake timers this changes only what Date says, here to the service's time; timeouts and
  // polling go on as usual.
  vi.setSystemTime(shop.clock.now);
  onTestFinished(() => void vi.useRealTimers());
  await open('tab', 'connected');
  await sessions.renewSession({ token: 'newer' });
  expect(sessions.getSession('tab')?.headers).toEqual({ Authorization: 'Bearer newer' });
  expect(computer.told.at(-1)?.[1]?.headers).toEqual({ Authorization: 'Bearer newer' });
});

test('a device that is removed stays out, also after its sign-in was renewed over open books', async () => {
  const { sessions, open, shop, computer, year } = await openCounter({ isMain: false });
  vi.setSystemTime(shop.clock.now);
  onTestFinished(() => void vi.useRealTimers());
  const main = await keepBooksElsewhere(shop);
  await open('tab', 'connected');
  const device = await computer.host.getDevice(year.storeId);

  // The company's pages can't prove any more which device they are on, but the question for changes does.
  const { database } = shop.control;
  // With these rows gone, the one counted below can only come from what the device has asked since
  // then.
  run(database, 'DELETE FROM device_sign_ins');
  const news = { at: Date.now(), tables: [] };
  await call('POST', `${shop.storeUrl}/changes/${shop.ledger}?epoch=1`, main.headers, news);
  const signIns = 'SELECT count(*) FROM device_sign_ins WHERE device = ?';
  await expect.poll(() => value(database, signIns, device?.id)).toBe(1);

  const renewed = await signIn(shop.origin);
  await sessions.renewSession({ token: renewed.authorization?.replace('Bearer ', '') ?? '' });
  await call('POST', `${shop.storeUrl}/devices/${device?.id}/remove`, shop.owner, {});
  // Asked with the renewed sign-in and without naming a device: an empty list shows that the
  // removal has reached that sign-in too.
  expect((await call('GET', `${shop.origin}/api/control/stores`, renewed)).json.items).toEqual([]);
});

// 'toString' is a name that plain objects inherit, so looking a method up by name alone would find
// it. '../x' would lead out of a folder if it became part of a path.
test.each([
  ['sing', {}, 'Unsupported native method'],
  ['toString', {}, 'Unsupported native method'],
  ['getDevice', { storeId: '../x' }, 'Invalid business or ledger identifier'],
  ['backup', { storeId: 'store' }, 'Invalid business or ledger identifier'],
  ['deviceAction', { storeId: 'store', action: 'dance' }, 'Unsupported device action'],
])('a page’s call that makes no sense is refused: %s %o', async (method, input, sentence) => {
  const { computer } = await openCounter({ isMain: false });
  await expect(computer.call(method, input)).rejects.toThrow(sentence);
});

test('a main device whose identity is lost is the main device again, and a copy of its disk is not', async () => {
  const { shop, computer, sessions, year, open } = await openCounter();
  await open('tab');
  const before = await computer.host.getDevice(shop.store);
  await sessions.shutdown();
  const { userData } = computer;
  /** Starts the computer again, with a sign-in of the owner. */
  const registerAgain = async ({ authorization = '' }: Record<string, string>) => {
    // An unreadable vault stands for the lost identity. It is broken again in each round, so no
    // round goes on with the device of the one before.
    await writeFile(join(userData, 'managed', 'devices.vault'), 'broken');
    const again = await openComputer({
      userData,
      controlUrl: shop.origin,
      token: authorization.replace('Bearer ', ''),
      leasePausesMs: [1],
    });
    await again.call('registerDevice', { ...year, label: 'Counter' });
    const device = await again.host.getDevice(shop.store);
    const isKnown = await call('GET', `${shop.storeUrl}/authority`, { authorization });
    // Holds in every round, also where this computer gets a different device: the main device and
    // the epoch stay as they were.
    expect(isKnown.json).toMatchObject({ epoch: 1, primary_device_id: before?.id });
    return device?.id;
  };
  expect(await registerAgain(shop.owner)).toBe(before?.id);

  // Whoever has signed in anew may sit at another computer, while this one works.
  const newcomer = await signIn(shop.origin);
  expect(await registerAgain(newcomer)).not.toBe(before?.id);
  // Just over a minute passes on the service's clock without a word from the main device; the same
  // newcomer then gets it.
  shop.clock.now += 60_001;
  expect(await registerAgain(newcomer)).toBe(before?.id);

  const books = join(computer.host.directory(year), 'backup.json');
  // An id that isn't that of the last backup makes this disk an older copy, and the sign-in that
  // has just succeeded no longer gets the device back.
  await writeFile(books, JSON.stringify({ id: 'an older one' }));
  expect(await registerAgain(newcomer)).not.toBe(before?.id);
});

test.each(['has saved something', 'has yet to save something'])(
  'a computer that was replaced by a copy of its disk becomes a second one, where that %s',
  async saved => {
    const { shop, computer, sessions, year, open, environment } = await openCounter();
    await open('tab');
    const before = await computer.host.getDevice(shop.store);
    await sessions.shutdown();
    shop.clock.now += 60_001;
    const newcomer = await signIn(shop.origin);
    // Renewing gives the device a new secret, so the one on this disk is out of date, and the
    // lease renewed with the new secret shows the service a main device at work elsewhere.
    const { json: renewed } = await call('POST', `${shop.storeUrl}/devices/${before?.id}/renew`, newcomer);
    const asMain = { 'x-zarvo-device-id': renewed.device_id, 'x-zarvo-device-secret': renewed.device_secret };
    const renewLease = () => call('POST', `${shop.storeUrl}/lease/renew`, asMain, { epoch: 1 });
    await renewLease();
    const hasSaved = saved === 'has saved something';
    const lastBackup = join(computer.host.directory(year), 'backup.json');
    // Only where the other one has saved is the backup noted on this disk an older one; otherwise
    // both disks look alike.
    if (hasSaved) await writeFile(lastBackup, JSON.stringify({ id: 'an older one' }));

    const again = await openComputer({
      userData: computer.userData,
      controlUrl: shop.origin,
      token: shop.owner.authorization?.replace('Bearer ', '') ?? '',
      host: { environment },
    });
    onTestFinished(() => again.sessions.shutdown());
    const reopen = (mode: 'local' | 'connected') => again.sessions.openLedger('tab', { ...year, mode });
    if (!hasSaved) {
      // With disks that look alike the computer can't yet tell whether it was replaced. The other
      // one renews its lease 8 seconds later, and after that the next try opens a copy for
      // reading.
      await expect(reopen('local')).rejects.toThrow('Try again in a minute');
      shop.clock.now += 8000;
      await renewLease();
    }
    expect((await reopen('local')).mode).toBe('managed_readonly');
    expect((await reopen('connected')).mode).toBe('connected_primary');
    const device = await again.host.getDevice(shop.store);
    expect(device?.label).toBe('Counter');
    expect(device?.id).not.toBe(before?.id);
  },
);

test('a computer that was replaced stays a second one in a company of two years, also after everybody was put out', async () => {
  const { shop, computer, sessions, year, open, environment } = await openCounter();
  shop.clock.now = Date.parse('2027-03-31T10:00:00Z');
  await makeYear(shop.control, { store: shop.store });
  shop.clock.now = APRIL;
  const nextYear = value<string>(
    shop.control.database,
    'SELECT id FROM ledgers WHERE id <> ?',
    year.ledgerId,
  );
  await open('tab');
  await sessions.openLedger('other tab', { ...year, ledgerId: nextYear ?? '', mode: 'local' });
  const before = await computer.host.getDevice(shop.store);
  await sessions.shutdown();
  const start = async ({ authorization = '' }: Record<string, string>) => {
    const again = await openComputer({
      userData: computer.userData,
      controlUrl: shop.origin,
      token: authorization.replace('Bearer ', ''),
      leasePausesMs: [1],
      host: { environment },
    });
    onTestFinished(() => again.sessions.shutdown());
    return again;
  };

  // A new computer works with a copy of its folder.
  shop.clock.now += 60_001;
  const newcomer = await signIn(shop.origin);
  const { json: renewed } = await call('POST', `${shop.storeUrl}/devices/${before?.id}/renew`, newcomer);
  const asMain = { 'x-zarvo-device-id': renewed.device_id, 'x-zarvo-device-secret': renewed.device_secret };
  await call('POST', `${shop.storeUrl}/lease/renew`, asMain, { epoch: 1 });
  await writeFile(join(computer.host.directory(year), 'backup.json'), JSON.stringify({ id: 'an older one' }));
  const replaced = await start(shop.owner);
  const copy = { ...year, mode: 'local' } as const;
  expect((await replaced.sessions.openLedger('tab', copy)).mode).toBe('managed_readonly');
  const second = await replaced.host.getDevice(shop.store);
  expect(second?.id).not.toBe(before?.id);
  await replaced.sessions.shutdown();

  // The main device is off for a minute, and whoever has copied the folder of the old one couldn't copy its key.
  shop.clock.now += 60_001;
  // The key is lost as well, so the fresh sign-in has to register; even after the minute of
  // silence it doesn't become the main device with these books.
  await writeFile(join(computer.userData, 'managed', 'devices.vault'), 'broken');
  const copied = await start(await signIn(shop.origin));
  await copied.call('registerDevice', { ...year, label: 'Copy' });
  expect((await copied.host.getDevice(shop.store))?.id).not.toBe(before?.id);
  await copied.sessions.shutdown();

  // The new hash is made from the same password, so signing in below goes on working after the
  // earlier sign-ins have ended.
  putEverybodyOut(shop.control, 'asha@shop.example', await hashPassword(PASSWORD));
  const backAgain = await start(await signIn(shop.origin));
  expect((await backAgain.sessions.openLedger('tab', copy)).mode).toBe('managed_readonly');
});

test('a main device whose secret somebody else has renewed gets a new one by itself', async () => {
  const { shop, computer, open } = await openCounter({ checkEveryMs: 20 });
  const { apiBaseUrl } = await open('tab');
  const device = await computer.host.getDevice(shop.store);
  const renew = (headers: Record<string, string>) =>
    call('POST', `${shop.storeUrl}/devices/${device?.id}/renew`, headers);
  // Asks as the device itself, so it succeeds only where the service accepts the secret that this
  // computer holds or has just renewed.
  const isKnown = () =>
    computer.host.control(`/api/control/stores/${shop.store}/authority`, { deviceStore: shop.store }).then(
      () => true,
      () => false,
    );

  expect((await renew(shop.owner)).status).toBe(200);
  // The renewal above has replaced this computer's secret at the service. No step of the test
  // hands it the new one, so it has to get one by itself.
  await expect.poll(isKnown).toBe(true);
  // The books open again with an engine that has the new secret.
  await vi.waitFor(async () => expect((await open('tab')).apiBaseUrl).not.toBe(apiBaseUrl), 10_000);

  // Another computer becomes the main device only once nothing has been heard of this one; then this one waits for it.
  await computer.sessions.shutdown();
  const elsewhere = await signIn(shop.origin);
  const named = { ...elsewhere, 'x-zarvo-device-id': device?.id ?? '' };
  // A request that only names the device already counts as hearing of it, so the renewal right
  // after is refused.
  await call('GET', `${shop.storeUrl}/live/${shop.ledger}/api/zarvo/places`, named);
  expect((await renew(elsewhere)).json).toMatchObject({ code: 'MAIN_DEVICE_AT_WORK' });
  shop.clock.now += 60_001;
  const taken = (await renew(elsewhere)).json;
  const asMain = { 'x-zarvo-device-id': taken.device_id, 'x-zarvo-device-secret': taken.device_secret };
  // Once the other computer has renewed the lease, it is the one at work: this one is refused
  // until another 60,001 ms have passed without a renewal, and the last question then succeeds
  // again.
  await call('POST', `${shop.storeUrl}/lease/renew`, asMain, { epoch: 1 });
  expect(await isKnown()).toBe(false);
  shop.clock.now += 60_001;
  expect(await isKnown()).toBe(true);
});
