import { writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { run } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { call } from '../testing/client';
import { NEW_COMPANY, openService, openShop, PASSWORD, temporaryFolder } from '../testing/shop';
import { startControlService } from './service';

const newCompany = { ...NEW_COMPANY, email: 'ravi@other.example' };

function signUpAt(origin: string) {
  return call('POST', `${origin}/api/control/signup`, { 'idempotency-key': 'some-key' }, newCompany);
}

// The service logs what it can't do, which would fill the test's output.
beforeEach(() => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  return () => log.mockRestore();
});

test('a full disk and a locked database are told as what they are', async () => {
  const { origin, control } = await openShop();
  const size = Number(control.database.pragma('page_count', { simple: true }));
  control.database.pragma(`max_page_count = ${size + 1}`);
  const fill = "INSERT INTO tokens SELECT randomblob(32), id, '2030-01-01' FROM sign_ins";
  expect(() => {
    for (;;) run(control.database, fill);
  }).toThrow('full');
  const credentials = { identity: NEW_COMPANY.email, password: PASSWORD };
  const signIn = () => call('POST', `${origin}/api/collections/users/auth-with-password`, {}, credentials);
  expect(await signIn()).toMatchObject({
    status: 507,
    json: { message: expect.stringContaining('The disk with the accounts and backups is full') },
  });
  control.database.pragma('max_page_count = 1000000');

  // Another process holds the database, such as a command of the service, which works beside it.
  const other = new Database(control.database.name);
  onTestFinished(() => void other.close());
  other.exec('BEGIN IMMEDIATE');
  // Callers repeat by themselves what is refused with 503.
  expect(await signIn()).toMatchObject({
    status: 503,
    json: { message: expect.stringContaining('in a moment') },
  });
  other.exec('COMMIT');
  expect((await signIn()).status).toBe(200);
});

test('a lock that the disk has damaged keeps nobody out', async () => {
  const dataFolder = await temporaryFolder();
  await writeFile(join(dataFolder, 'process.lock'), 'unreadable '.repeat(1000));
  expect((await signUpAt((await openService({ dataFolder })).origin)).status).toBe(200);
});

test('a second service on the same folder does not start, and leaves the work of the first alone', async () => {
  const { origin, control } = await openShop();
  const work = join(control.scratch, 'data.db');
  await writeFile(work, 'being put together');
  await expect(
    startControlService({ dataFolder: dirname(control.scratch), lockPatienceMs: 0 }),
  ).rejects.toThrow('Another process is still working with these accounts.');
  await expect(writeFile(work, 'still there', { flag: 'r+' })).resolves.toBeUndefined();
  expect((await signUpAt(origin)).status).toBe(200);
});
