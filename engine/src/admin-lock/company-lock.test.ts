/*
 * Checks that one PIN holds for all yearly books of a company. A temporary folder gets one books
 * file per year, and each opened year has a database and a writer of its own, while all share one
 * clock. A lock set in one year therefore reaches another through the files, when that year
 * compares its own lock with those of the others. Further tests start from locks without a time,
 * or remove the PIN from outside the engine.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BooksDatabase } from '@zarvo/service/database';
import { lockFolder } from '@zarvo/service/folder-lock';
import { routeFinder } from '@zarvo/service/routes';
import { expect, onTestFinished, test } from 'vitest';
import { httpRequest } from '../../testing/http-request';
import { temporaryFolder } from '../../testing/test-engine';
import { AREAS } from '../areas';
import { openBooks } from '../books-file';
import { makeEmptyBooks } from '../new-books';
import { OFFLINE } from '../outside/online';
import { Writer } from '../process/writer';
import { writeSetting } from '../settings';
import { Change } from '../writing/change';
import { newPin } from './pin';
import { listLocks, removePin } from './remove-pin';

const START = Date.parse('2026-05-01T10:00:00Z');
const LOCKED = { status: 403, code: 'admin_lock_required' };

/** A company's years, as they lie on its main device, and the clock that they go by. */
function openCompany(...years: number[]) {
  const root = temporaryFolder();
  const clock = { now: START };
  const routes = AREAS.flatMap(area => area.writes ?? []);
  const reads = AREAS.flatMap(area => area.reads ?? []);
  const open = (year: number) => {
    const database = openBooks(join(root, 'shop', String(year), 'data.db'));
    onTestFinished(() => void database.close());
    const now = () => new Date(clock.now);
    const writer = new Writer({ database, routes, now });
    const call = async (method: string, path: string, body?: unknown, token = '') => {
      const request = httpRequest(method, `/api/zarvo/${path}`, body, { 'x-zarvo-admin-unlock': token });
      // Reads don't go through the writer, so they are handed its unlocks; otherwise a GET
      // wouldn't know the token that a POST to the same year gave out.
      const context = { database, now: now(), unlocks: writer.unlocks, online: OFFLINE };
      const { body: answer } =
        method === 'GET'
          ? await find('GET', request.url).route.answer(request, {}, context)
          : await writer.write(request);
      return answer.length ? JSON.parse(new TextDecoder().decode(answer)) : null;
    };
    const change = (token = '') => call('PUT', 'company-particulars', { place: 'Tenali' }, token);
    const unlock = async (pin: string) => (await call('POST', 'admin-lock/unlock', { pin })).token;
    return { database, call, change, unlock };
  };
  // Declared after open, which is fine because find isn't used until a call runs, and by then it
  // has its value.
  const find = routeFinder(reads);
  for (const year of years) {
    const folder = join(root, 'shop', String(year));
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, 'installation.json'), '{}');
    const company = { name: 'Sri Lakshmi', legalName: '', place: 'Guntur', gstin: '' };
    // A year is named by the one it starts in: 2025 runs from 2025-04-01 to 2026-03-31. START is
    // 2026-05-01, so 2026 is the present year in these tests.
    const span = { fyStart: `${year}-04-01`, fyEnd: `${year + 1}-03-31` };
    writeFileSync(join(folder, 'data.db'), makeEmptyBooks({ ...company, ...span }));
  }
  return { root, clock, open };
}

/** As it was kept before all years had one lock. */
async function keepUndated(database: BooksDatabase, pin: string): Promise<void> {
  // Writes the PIN without the time of its change, so readLock gives 0 for that and the rule for
  // undated locks applies.
  writeSetting(new Change(database), 'admin_lock', (await newPin(pin)).kept);
}

test('a PIN holds in all years of the company, whichever it was set, changed or removed in', async () => {
  const { clock, open } = openCompany(2025, 2026);
  const [last, present] = [open(2025), open(2026)];
  await present.call('PUT', 'admin-lock', { pin: '2468', current: '' });
  await expect(last.change()).rejects.toMatchObject(LOCKED);
  const token = await last.unlock('2468');
  await last.change(token);

  // The clock of a computer may be set back.
  clock.now -= 3_600_000;
  // By the clock this change is an hour older than the first PIN, and 2468 would win. changeLock
  // dates it at least 1 ms after the latest known change, so 1357 holds.
  await present.call('PUT', 'admin-lock', { pin: '1357', current: '2468' });
  expect(await last.call('GET', 'admin-lock', undefined, token)).toMatchObject({
    pin_set: true,
    unlocked: false,
  });
  await expect(last.change(token)).rejects.toMatchObject(LOCKED);
  await expect(last.unlock('2468')).rejects.toMatchObject({ code: 'admin_pin_wrong' });
  await last.change(await last.unlock('1357'));

  // A removal is dated like any other change. Without its later time, the PIN still kept in the
  // other year would come back.
  await last.call('DELETE', 'admin-lock', { current: '1357' });
  await present.change();
  expect(await present.call('GET', 'admin-lock')).toMatchObject({ pin_set: false });
});

test('a year that is opened later has the lock from the start', async () => {
  const { open } = openCompany(2025, 2026);
  const present = open(2026);
  await present.call('PUT', 'admin-lock', { pin: '2468', current: '' });
  const last = open(2025);
  // The year 2025 was opened after the PIN was set, and the other books are closed before it is
  // first asked, so it has to find the lock in their file.
  present.database.close();
  await expect(last.change()).rejects.toMatchObject(LOCKED);
});

test('where the years had locks of their own, that of the present year goes into the others', async () => {
  const { open } = openCompany(2025, 2026);
  const [last, present] = [open(2025), open(2026)];
  await keepUndated(last.database, '1111');
  await keepUndated(present.database, '2222');
  // Both locks have the time 0, so the date decides: START falls into 2026-27, and its PIN 2222
  // takes the place of 1111.
  await last.change(await last.unlock('2222'));
  await present.change(await present.unlock('2222'));
});

test('where the present year has no PIN, each keeps its own until the next change', async () => {
  const { open } = openCompany(2025, 2026);
  const [last, present] = [open(2025), open(2026)];
  await keepUndated(last.database, '1111');
  await present.change();
  await expect(last.change()).rejects.toMatchObject(LOCKED);
  // Until here each year went by its own lock, as no change had a time. This one is dated, so it
  // is the latest and holds for 2026 as well.
  await last.call('PUT', 'admin-lock', { pin: '2222', current: '1111' });
  await expect(present.change()).rejects.toMatchObject(LOCKED);
});

test('whoever looks after the computer removes a forgotten PIN while the books are closed', async () => {
  const { root, open } = openCompany(2025, 2026);
  const present = open(2026);
  await present.call('PUT', 'admin-lock', { pin: '2468', current: '' });
  expect(listLocks(root)).toEqual([
    '--store shop  Sri Lakshmi, Guntur: 2025-26, 2026-27; has an admin PIN',
    'Name one of them to remove its PIN.',
  ]);
  await expect(removePin(root, 'other')).rejects.toThrow('no books of a company with this id');

  // Held as by a running engine. One year in use is enough to refuse the removal for the whole
  // company.
  const engine = await lockFolder(join(root, 'shop', '2026'), 0);
  await expect(removePin(root, 'shop')).rejects.toThrow('Close Zarvo');
  engine.release();
  // Also where the PIN was set by a clock that went ahead.
  expect(await removePin(root, 'shop', START - 1)).toContainEqual(
    expect.stringContaining('2025-26, 2026-27'),
  );
  // The removal ran with a clock 1 ms behind the time of the PIN, so it holds because it was dated
  // after that.
  expect(listLocks(root)[0]).toContain('has no admin PIN');
  await open(2025).change();
  // These books stayed open during the removal and still have to notice it.
  await present.change();
});
