import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { row, run, value } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test, vi } from 'vitest';
import { call, sendBackup } from '../../testing/client';
import {
  install,
  NEW_COMPANY,
  openShop,
  PASSWORD,
  registerDevice,
  signUp,
  temporaryFolder,
} from '../../testing/shop';
import type { Control } from '../control';

const ORIGIN = 'http://books.example';
const PAGE = '<!doctype html><head><script>start()</script></head><body></body>';

/** A shop whose first backup, that of its sign-up, can be read in any browser. */
async function openOnline(mostOpen = 4) {
  const resources = await temporaryFolder();
  await mkdir(join(resources, 'ui'));
  await writeFile(join(resources, 'ui', 'index.html'), PAGE);
  const engine = process.platform === 'win32' ? 'engine/main.js' : 'backend/zarvo-backend';
  vi.stubEnv('ZARVO_BACKEND_BIN', resolve('dist', engine));
  onTestFinished(() => void vi.unstubAllEnvs());
  const shop = await openShop({ resources, online: { port: 0, origin: ORIGIN, mostOpen } });
  const online = `http://127.0.0.1:${shop.onlinePort}`;
  const signIn = async (email = NEW_COMPANY.email, password = PASSWORD) => {
    const answer = await call('POST', `${online}/api/session`, { origin: ORIGIN }, { email, password });
    const cookie = answer.headers.get('set-cookie') ?? '';
    return { answer, cookie, headers: { origin: ORIGIN, cookie: cookie.replace(/;.*/, '') } };
  };
  const { headers } = await signIn();
  const [year] = (await call('GET', `${online}/api/ledgers`, headers)).json.items;
  const backup = String(year.latest_backup_id);
  const ready = () =>
    expect
      .poll(async () => (await call('GET', `${online}/api/snapshots/${backup}`, headers)).json)
      .toMatchObject({ state: 'ready', error: '' });
  return { ...shop, online, signIn, headers, year, backup, ready };
}

test('a reader signs in, opens a backup and reads it; nothing that he sends changes anything', async () => {
  const { online, signIn, headers, backup, ready, year } = await openOnline();
  expect((await signIn()).cookie).toMatch(/; HttpOnly; SameSite=Lax$/);
  expect(year).toMatchObject({ store_name: 'Asha Seeds', fy_start: '2026-04-01' });
  const opening = await call('POST', `${online}/api/snapshots/${backup}`, headers);
  expect(opening.json).toMatchObject({ state: 'downloading', store_name: 'Asha Seeds', kind: 'seed' });
  await ready();

  const books = `${online}/app/${backup}`;
  const types = await call('GET', `${books}/api/zarvo/account-types`, headers);
  expect(types.status).toBe(200);
  expect((await call('GET', `${books}/api/zarvo/version`, headers)).json.product).toBe('online');
  for (const [method, path, status] of [
    ['POST', '/api/zarvo/places', 405],
    ['DELETE', '/api/zarvo/places/1', 405],
    ['GET', '/api/zarvo/runtime/status', 404],
    ['GET', '/api/zarvo/x/%2e%2e/runtime/status', 404],
    ['GET', '/api/zarvo/%72untime/status', 404],
    ['GET', '/apis/other', 404],
  ] as const) {
    expect((await call(method, books + path, headers)).status, `${method} ${path}`).toBe(status);
  }
});

test('a backup that can’t be opened says so, and opens once it is asked for again', async () => {
  const { online, control, headers, backup, ready } = await openOnline();
  const snapshot = `${online}/api/snapshots/${backup}`;
  // The folder becomes unusable, as on a disk that takes nothing more.
  await rm(control.scratch, { recursive: true });
  await writeFile(control.scratch, '');
  await expect
    .poll(async () => (await call('GET', snapshot, headers)).json)
    .toMatchObject({ state: 'failed', error: 'The backup could not be opened.' });
  await rm(control.scratch);
  await call('POST', snapshot, headers);
  await ready();
});

test('books of a newer version than the service say who has to update it', async () => {
  const { online, headers, backup, owner, ...shop } = await openOnline();
  const device = await registerDevice(shop, owner, 'Counter');
  const body = { device_id: device.id, ack_backups: { [shop.ledger]: backup } };
  await call('POST', `${shop.storeUrl}/primary/activate`, device.headers, body);
  const file = await install(device, backup);
  const books = new Database(file);
  books.pragma('user_version = 9999');
  books.close();
  const capturedAt = new Date(shop.clock.now).toISOString();
  const { json: newer } = await sendBackup(device, file, { kind: 'manual', epoch: 1, capturedAt });
  await expect
    .poll(async () => (await call('GET', `${online}/api/snapshots/${newer.id}`, headers)).json)
    .toMatchObject({
      state: 'failed',
      error: 'These books are of a newer version: whoever runs the service has to update it.',
    });
});

test('whoever is not signed in, or not a member, sees nothing and learns nothing', async () => {
  const { online, origin, control, signIn, headers, backup, year } = await openOnline();
  await signUp(
    origin,
    { email: 'ravi@other.example', store: { ...NEW_COMPANY.store, trade_name: 'Other' } },
    'another-sign-up',
  );
  const stranger = (await signIn('ravi@other.example')).headers;
  for (const [path, status] of [
    [`/app/${backup}/api/zarvo/places`, 410],
    [`/api/snapshots/${backup}`, 404],
    [`/api/ledgers/${year.ledger_id}/backups`, 404],
  ] as const) {
    expect((await call('GET', online + path)).status, path).toBe(401);
    const unknown = path.replace(backup, 'unknown').replace(year.ledger_id, 'unknown');
    const [his, none] = await Promise.all([path, unknown].map(each => call('GET', online + each, stranger)));
    expect([his?.status, his?.json], path).toEqual([status, none?.json]);
  }

  const foreignPage = { ...headers, origin: 'https://evil.example' };
  expect((await call('DELETE', `${online}/api/session`, foreignPage)).status).toBe(403);
  run(control.database, 'DELETE FROM members WHERE store = ?', year.store_id);
  expect((await call('GET', `${online}/api/snapshots/${backup}`, headers)).status).toBe(404);
});

test('signing out ends the session for every copy of its cookie', async () => {
  const { online, headers } = await openOnline();
  const session = () => call('GET', `${online}/api/session`, headers);
  expect((await session()).json).toEqual({ email: 'asha@shop.example' });
  expect((await call('DELETE', `${online}/api/session`, headers)).status).toBe(204);
  expect((await session()).status).toBe(401);
});

test('wrong passwords count together with those of the control service', async () => {
  const { origin, signIn } = await openOnline();
  const wrong = { identity: NEW_COMPANY.email, password: 'wrong' };
  for (let tries = 0; tries < 10; tries++) {
    await call('POST', `${origin}/api/collections/users/auth-with-password`, {}, wrong);
  }
  const { answer } = await signIn();
  expect(answer.status).toBe(429);
});

test('the page says which books it shows, whatever their company is called', async () => {
  const { online, control, headers, backup, year } = await openOnline();
  run(control.database, 'UPDATE stores SET trade_name = ?', '</script><script>steal()</script>');
  const page = await call('GET', `${online}/app/${backup}/reports`, headers);
  const html = page.bytes.toString();
  expect(html.match(/<script/g)).toHaveLength(2);
  const descriptor = /id="zarvo-runtime">(.*?)<\/script>/.exec(html)?.[1] ?? '';
  expect(JSON.parse(descriptor)).toMatchObject({
    mode: 'snapshot_readonly',
    ledgerId: year.ledger_id,
    businessName: '</script><script>steal()</script>',
  });
  expect(page.headers.get('content-security-policy')).toMatch(/script-src 'self' 'sha256-[^']+';/);
  const signedOut = await fetch(`${online}/app/${backup}/reports?a=1&b=2`, { redirect: 'manual' });
  const location = new URL(signedOut.headers.get('location') ?? '', online);
  expect([signedOut.status, location.pathname]).toEqual([303, '/']);
  expect(location.searchParams.get('page')).toBe(`/app/${backup}/reports?a=1&b=2`);
  expect((await call('GET', `${online}/app/unknown/`, headers)).status).toBe(404);
});

/** Makes another backup of the same books. */
function addBackup(control: Control, id: string): void {
  const first = row<Record<string, string | number>>(control.database, 'SELECT * FROM backups');
  const number = Number(value(control.database, 'SELECT max(number) FROM backups')) + 1;
  const names = Object.keys(first ?? {});
  const places = names.map(name => `@${name}`);
  run(control.database, `INSERT INTO backups (${names}) VALUES (${places})`, { ...first, id, number });
}

test('who reads several backups gives way to who reads none, however often he asks', async () => {
  const { online, origin, control, signIn, headers, backup, ready } = await openOnline(2);
  addBackup(control, 'second');
  await ready();
  const state = async (id: string, reader = headers) =>
    (await call('GET', `${online}/api/snapshots/${id}`, reader)).json.state;
  await expect.poll(() => state('second')).toBe('ready');
  await signUp(origin, { email: 'ravi@other.example' }, 'another-sign-up');
  const ravi = (await signIn('ravi@other.example')).headers;
  const [{ latest_backup_id: own }] = (await call('GET', `${online}/api/ledgers`, ravi)).json.items;
  expect(await state(own, ravi)).toBe('downloading');
  // Each has one place now, and takes none of the other's.
  expect(await state('second')).toBe('ready');
  expect(await state(backup)).toBe('downloading');
  await expect.poll(() => state(own, ravi)).toBe('ready');
});

test('where there is room for one, a reader gives up what he read before, and others wait until he is still', async () => {
  const { online, control, clock, signIn, headers, backup, ready } = await openOnline(1);
  const ledgers = `${online}/api/ledgers`;
  await ready();
  addBackup(control, 'second');
  expect((await call('GET', ledgers, headers)).json.items[0].latest_backup_id).toBe('second');

  const next = () => call('GET', `${online}/api/snapshots/second`, headers);
  expect((await next()).json).toMatchObject({ state: 'downloading', error: '' });
  await expect.poll(async () => (await next()).json.state).toBe('ready');

  const other = (await signIn()).headers;
  const read = () => call('GET', `${online}/app/${backup}/api/zarvo/places`, other);
  expect(await read()).toMatchObject({
    status: 503,
    json: { message: expect.stringContaining('places are taken') },
  });
  clock.now += 3 * 60_000;
  expect((await read()).status).toBe(200);
});
