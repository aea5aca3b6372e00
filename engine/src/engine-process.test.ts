/*
 * Runs the engine as a process of its own and tests it from outside, by HTTP requests, signals and
 * the files in its folder. `newYear` prepares a folder with books, and `startEngine` starts an
 * engine on it, or on books of its own making when no folder is given. Starting a second engine on
 * the first one's folder shows what has outlasted a stop or a crash. Several tests use a small
 * save to `PLACE` to see whether the books can be written.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { readdirSync, readFileSync, truncateSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, resolve } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { ENGINE_WAITS, EngineProcess } from '@zarvo/native-runtime/engine-process';
import { EngineProgram } from '@zarvo/native-runtime/engine-program';
import { value } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { describe, expect, onTestFinished, test } from 'vitest';
import { newYear, startEngine } from '../testing/test-engine';
import { SCHEMA_VERSION } from './schema/steps';

const PLACE = '/api/zarvo/company-particulars';
const STATUS = '/api/zarvo/runtime/status';
/**
 * Lists the settings as pairs of key and value, among them the place that a `PUT` to `PLACE`
 * saves.
 */
const LISTS = '/api/collections/company_info/records?perPage=200';

test('answers nobody without the secret, and pages of the application across origins', async () => {
  const engine = await startEngine();
  const stranger = await engine.call('GET', STATUS, undefined, { 'x-zarvo-runtime-secret': 'x'.repeat(43) });
  expect([stranger.status, typeof stranger.body.message]).toEqual([401, 'string']);

  // A browser sends this question before the real request and can't add the secret to it, so it
  // has to be answered without one.
  const asked = await fetch(engine.origin + PLACE, {
    method: 'OPTIONS',
    headers: {
      origin: 'http://app.localhost',
      'access-control-request-method': 'PUT',
      'access-control-request-headers': 'content-type,x-zarvo-request-id',
    },
  });
  expect([asked.status, asked.headers.get('access-control-allow-origin')]).toEqual([
    204,
    'http://app.localhost',
  ]);
  expect(asked.headers.get('access-control-allow-headers')).toContain('x-zarvo-request-id');
  // Errors need the header as well: without it the browser would keep the 404 from the page, which
  // would see just a failed request.
  const refused = await engine.call('GET', '/api/zarvo/nothing', undefined, {
    origin: 'http://app.localhost',
  });
  expect([refused.status, refused.headers.get('access-control-allow-origin')]).toEqual([
    404,
    'http://app.localhost',
  ]);
  const foreign = await engine.call('GET', STATUS, undefined, { origin: 'https://elsewhere.example' });
  expect(foreign.headers.get('access-control-allow-origin')).toBeNull();
});

test('an address may name every account of a large shop', async () => {
  const engine = await startEngine();
  // The names have 15 characters, and the text below joins them with commas: 10,000 × 15 + 9,999
  // makes 159,999 characters. Node's HTTP server takes 16 KiB of address and headers unless told
  // otherwise.
  const accounts = Array.from({ length: 10_000 }, (_, place) => `account${String(place).padStart(8, '0')}`);
  const query = `accounts=${accounts}&start_date=2026-04-01&end_date=2027-03-31`;
  const { status, body } = await engine.call('GET', `/api/zarvo/financial-reports/multi-ledger?${query}`);
  expect([status, body]).toEqual([200, { data: { accounts: [], entries: [] } }]);
});

test('a freeze ends all changes, and what was saved is there after a stop', async () => {
  const engine = await startEngine();
  await engine.call('PUT', PLACE, { place: 'Tenali' });
  // Read before the freeze, to be compared with what the second engine finds.
  const kept = await engine.call('GET', LISTS);
  expect(kept.body.items).toContainEqual({ key: 'place', value: 'Tenali' });
  await engine.call('POST', '/api/zarvo/runtime/freeze');
  const late = await engine.call('PUT', PLACE, { place: 'Guntur' });
  expect([late.status, late.body.code]).toEqual([403, 'EDITING_PAUSED']);
  expect((await engine.call('GET', STATUS)).body).toMatchObject({ ready: true, write_allowed: false });

  expect(await engine.stop()).toBe(0);
  // SQLite keeps its -wal and -shm files beside the database while it is open. After an orderly
  // end all is in the one file, which can then be copied alone.
  expect(readdirSync(engine.folder).filter(name => name.startsWith('data.db'))).toEqual(['data.db']);
  const again = await startEngine({ folder: engine.folder });
  // Equality shows two things: the first save has lasted, and the one refused during the freeze
  // has left nothing.
  expect((await again.call('GET', LISTS)).body).toEqual(kept.body);
  // The freeze belongs to the process and not to the books, so a new start may write again.
  expect((await again.call('PUT', PLACE, { place: 'Guntur' })).status).toBe(204);
});

test('a read-only copy stays the same byte for byte', async () => {
  const folder = newYear();
  // Reads the file anew at each call, so that the two digests tell of the file before and after.
  const digest = () =>
    createHash('sha256')
      .update(readFileSync(join(folder, 'data.db')))
      .digest('hex');
  const before = digest();
  const engine = await startEngine({ folder, role: 'secondary' });
  expect((await engine.call('GET', LISTS)).status).toBe(200);
  expect((await engine.call('GET', '/api/zarvo/admin-lock')).body.pin_set).toBe(false);
  const refused = await engine.call('PUT', PLACE, { place: 'Tenali' });
  expect([refused.status, refused.body.message]).toEqual([
    405,
    'This action is unavailable in a read-only snapshot',
  ]);
  expect(await engine.stop()).toBe(0);
  expect(digest()).toBe(before);
  // The digest covers data.db alone; this shows that reading has left no other database file
  // beside it either.
  expect(readdirSync(folder).filter(name => name.startsWith('data.db'))).toEqual(['data.db']);
});

test('another device gets long answers compressed and steers nothing here', async () => {
  const engine = await startEngine();
  const relay = { 'x-zarvo-relay-job': 'job', 'x-zarvo-relay-accept': 'gzip' };
  const answer = await fetch(engine.origin + LISTS, {
    headers: { 'x-zarvo-runtime-secret': engine.secret, ...relay },
  });
  // The compression is told under the relay's own header. With `content-encoding`, `fetch` would
  // unpack the answer by itself, and the `gunzipSync` below would fail.
  expect(answer.headers.get('x-zarvo-relay-encoding')).toBe('gzip');
  expect(answer.headers.get('content-encoding')).toBeNull();
  const { items } = JSON.parse(gunzipSync(Buffer.from(await answer.arrayBuffer())).toString());
  expect(items).toContainEqual({ key: 'place', value: 'Guntur' });
  // %72 is the letter r, so both paths name the same address. A check of the path as it was sent
  // would let the second one through.
  for (const path of ['/api/zarvo/runtime/shutdown', '/api/zarvo/%72untime/shutdown']) {
    expect((await engine.call('POST', path, undefined, relay)).status).toBe(403);
  }
  expect((await engine.call('GET', '/api/zarvo/version', undefined, relay)).status).toBe(200);
});

test('what is typed stands at once in every other window, and is there after a crash', async () => {
  const engine = await startEngine();
  const drafts = '/api/zarvo/entry-drafts';
  const draft = { family: 'bill', kind: 'SIN', document_id: '', number: '', party: '', lines: 0, amount: 0 };
  const opener = { path: '/transactions/invoice-outward/new', search: {} };
  // A save names the revision it builds on and raises it by one: 0 gives 1, 1 gives 2, and 2 gives
  // 3. The list has to show one draft throughout, as the id stays the same.
  for (const revision of [0, 1, 2]) {
    const body = { ...draft, opener, value: { typed: revision }, source: null, revision };
    expect((await engine.call('PUT', `${drafts}/draft0000000001`, body)).status).toBe(200);
    expect((await engine.call('GET', drafts)).body.data).toMatchObject([{ revision: revision + 1 }]);
  }
  // The engine gets no chance to finish anything, so the draft found afterwards must have been on
  // disk when its save was answered.
  await engine.kill();
  const again = await startEngine({ folder: engine.folder });
  const { body } = await again.call('GET', `${drafts}/draft0000000001`);
  expect(body.data).toMatchObject({ value: { typed: 2 }, revision: 3 });
});

test('a program that was quicker to take its port keeps nobody from the books', async () => {
  // Port 0 lets the system choose a free one, which the settings below then name for the engine
  // although it is taken. This server answers `{}` to whatever it is asked.
  const other = createServer((_, response) => response.end('{}')).listen(0, '127.0.0.1');
  onTestFinished(() => void other.close());
  await once(other, 'listening');
  const { port } = other.address() as AddressInfo;
  const folder = newYear();
  const configFile = join(folder, 'runtime.json');
  const secret = 's'.repeat(43);
  const device = { store_id: 'store', device_id: 'device', epoch: 1 };
  const more = { ledger_id: 'year', device_secret: 'secret', control_url: 'http://127.0.0.1:9' };
  const start = { host: '127.0.0.1', port: String(port), runtime_secret: secret, role: 'primary' };
  writeFileSync(configFile, JSON.stringify({ ...device, ...more, ...start, data_dir: folder }));
  const engine = new EngineProcess({
    program: new EngineProgram(resolve('dist'), process.env),
    engine: { baseUrl: `http://127.0.0.1:${port}`, secret },
    ...{ configFile, folder, secrets: [], waits: ENGINE_WAITS },
  });
  await engine.untilReady(device);
  // Null tells that the engine has answered, since the other program would have sent `{}`.
  expect(await engine.request(PLACE, { method: 'PUT', body: { place: 'Tenali' } })).toBeNull();
  await engine.stop();
});

test('books that it cannot open end it with a sentence', async () => {
  const folder = newYear();
  const database = new Database(join(folder, 'data.db'));
  // Stands for a schema later than the engine knows, which must keep it from touching the books.
  database.pragma('user_version = 99');
  database.close();
  // The pattern ends with a full stop and the line's end, so nothing, such as a stack trace, may
  // follow the sentence.
  await expect(startEngine({ folder })).rejects.toThrow(/made by a newer version.*\.\n$/);
});

// The cases go from coarse to fine: no SQLite file, a file of no length, a database with schema
// version 0, and one that claims the current version but lacks the settings. The last shows that
// the version number alone isn't believed.
test.each<[string, (file: string) => void]>([
  ['other contents', file => writeFileSync(file, 'no database')],
  ['nothing in it', file => truncateSync(file)],
  ['an empty database', file => emptyDatabase(file, 0)],
  ['no table of settings', file => emptyDatabase(file, SCHEMA_VERSION)],
])('books whose file has %s are told as damaged', async (_, damage) => {
  const folder = newYear();
  damage(join(folder, 'data.db'));
  // Both roles start on the same file, so the second also shows that the failed first start hasn't
  // put new books in place of the damaged ones.
  for (const role of ['primary', 'secondary'] as const) {
    await expect(startEngine({ folder, role })).rejects.toThrow(/These books are damaged.*\.\n$/);
  }
});

function emptyDatabase(file: string, schema: number): void {
  // SQLite takes a file of no length for a new database, so the shop's tables are gone and `items`
  // is the only one.
  truncateSync(file);
  const database = new Database(file);
  database.exec('CREATE TABLE items (id)');
  database.pragma(`user_version = ${schema}`);
  database.close();
}

test('damaged books are told as such, by reports and by saves', async () => {
  const folder = newYear();
  const file = join(folder, 'data.db');
  const database = new Database(file);
  // The page where the table's tree begins; spoiling it makes this one table unreadable and leaves
  // the others.
  const page = Number(value(database, "SELECT rootpage FROM sqlite_schema WHERE name = 'company_info'"));
  database.close();
  const bytes = readFileSync(file);
  // SQLite counts pages from 1, so page 5 covers the bytes from 16,384 up to 20,480. This holds
  // for pages of 4096 bytes; with another size it would hit the wrong place.
  writeFileSync(file, bytes.fill(0xa5, (page - 1) * 4096, page * 4096));

  // The start still succeeds, so the damage has to be told by the requests that meet it.
  const engine = await startEngine({ folder });
  const damaged = { status: 500, body: { message: expect.stringContaining('These books are damaged') } };
  expect(await engine.call('GET', '/api/zarvo/company-info')).toMatchObject(damaged);
  expect(await engine.call('PUT', PLACE, { place: 'Tenali' })).toMatchObject(damaged);
  // A request that doesn't need the spoiled table is answered as usual.
  expect((await engine.call('GET', '/api/zarvo/packings')).status).toBe(200);
});

test('a body that is too long is refused before it comes', async () => {
  const engine = await startEngine();
  // The length announced is 65,537 bytes, one more than 64 KiB.
  const sent = request(engine.origin + PLACE, {
    method: 'PUT',
    headers: { 'x-zarvo-runtime-secret': engine.secret, 'content-length': 64 * 1024 + 1 },
  });
  // Sends the headers alone. No body ever follows, so the 413 can rest on nothing but the
  // announced length.
  sent.flushHeaders();
  const [answer] = await once(sent, 'response');
  expect(answer.statusCode).toBe(413);
  // The request was never ended, and its connection would otherwise stay open after the test.
  sent.destroy();
});

// On Windows, what a test can send ends a process at once.
describe.skipIf(process.platform === 'win32')('a terminal', () => {
  test.each(['SIGINT', 'SIGHUP'] as const)('leaves the end to the desktop process after %s', async signal => {
    const engine = await startEngine();
    // Node ends a process on these signals unless it listens for them. The save that follows shows
    // that the engine lives on, and the 0 that it can still be stopped in the ordinary way.
    engine.process.kill(signal);
    expect((await engine.call('PUT', PLACE, { place: 'Tenali' })).status).toBe(204);
    expect(await engine.stop()).toBe(0);
  });
});

test('an engine whose desktop process is gone ends by itself, and the next one waits for it', async () => {
  const orphan = await startEngine({ hasParent: true });
  await orphan.kill();
  // The test doesn't wait between the two, so the start itself has to outlast the earlier engine's
  // hold on the books. The save then proves that the new one may write.
  const next = await startEngine({ folder: orphan.folder });
  expect((await next.call('PUT', PLACE, { place: 'Tenali' })).status).toBe(204);
});
