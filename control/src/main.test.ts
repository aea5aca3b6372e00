import { type ChildProcess, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { watch } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';
import { call, fetchBackup, registerBackup, sendBackup, sendPages } from '../testing/client';
import { ownPort } from '../testing/own-port';
import { install, registerDevice, sell, signUp, temporaryFolder } from '../testing/shop';

const MAIN = fileURLToPath(new URL('../../dist/control/main.js', import.meta.url));

/** How many kills the test tries; `ZARVO_ROUNDS=500` finds rarer moments. */
const ROUNDS = Number(process.env.ZARVO_ROUNDS ?? 6);
/** A registration may take so long, with the start of a thread that looks at the whole file. */
const LONGEST_REGISTRATION_MS = 250;

test('killed at any point of a backup, the service comes back with its older backups whole', async () => {
  const dataFolder = await newDataFolder();
  const port = String(await ownPort());
  let running = await startProcess(dataFolder, port);
  const shop = await signUp(running.origin);
  const device = await registerDevice(shop, shop.owner, 'Counter');
  const authority = await call('GET', `${shop.storeUrl}/authority`, shop.owner);
  const seed = authority.json.last_verified_backup_id;
  await call('POST', `${shop.storeUrl}/primary/activate`, device.headers, {
    device_id: device.id,
    ack_backups: { [shop.ledger]: seed },
  });
  const books = await install(device, seed);
  const newBackup = (kind = 'auto') => ({ kind, epoch: 1, capturedAt: new Date().toISOString() });

  for (let round = 0; round < ROUNDS; round += 1) {
    sell(books, `before kill ${round}`);
    const file = await readFile(books);
    const { list } = await sendPages(device, file);
    if (round > 0) {
      const scratch = watch(join(dataFolder, 'scratch'));
      const begun = once(scratch, 'change');
      registerBackup(device, file, list, newBackup('manual')).catch(() => undefined);
      await begun;
      // Windows keeps a folder that is watched.
      scratch.close();
      await pause(Math.random() * LONGEST_REGISTRATION_MS);
    }
    running.process.kill('SIGKILL');
    await running.ended;

    running = await startProcess(dataFolder, port);
    expect((await sendBackup(device, books, newBackup())).json.verification_status).toBe('verified');
    const listUrl = `${device.storeUrl}/ledgers/${device.ledger}/backups`;
    const { items } = (await call('GET', listUrl, device.headers)).json;
    // Each round leaves a backup, and another one where the kill came too late.
    expect(items.length).toBeGreaterThan(Math.min(round + 1, 199));
    for (const { id, sha256 } of items) {
      const digest = createHash('sha256').update(await fetchBackup(device, id));
      expect(digest.digest('hex')).toBe(sha256);
    }
  }

  running.process.kill('SIGTERM');
  // On Windows a signal ends the process at once, without a word to it.
  const end = process.platform === 'win32' ? [null, 'SIGTERM'] : [0, null];
  expect(await running.ended).toEqual(end);
});

test('the service ends by itself when the process that started it is gone', async () => {
  const environment = { ZARVO_CONTROL_DATA: await newDataFolder(), ZARVO_CONTROL_ENDS_WITH_PARENT: '1' };
  const script = `require('node:child_process').spawn(process.execPath, [${JSON.stringify(MAIN)}], { stdio: 'inherit' })`;
  const parent = spawn(process.execPath, ['-e', script], {
    env: { ...process.env, ...environment },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const { origin } = await firstLine(parent);
  expect((await call('GET', `${origin}/api/control/stores`)).status).toBe(401);
  parent.kill('SIGKILL');
  // The service holds the other end of the pipe.
  await once(parent.stdout, 'close');
  await expect(call('GET', `${origin}/api/control/stores`)).rejects.toThrow();
});

test('it ends also when that process was gone before the service had started', async () => {
  const starter = spawn(process.execPath, ['-e', '']);
  await once(starter, 'exit');
  const environment = { ZARVO_CONTROL_ENDS_WITH_PARENT: '1', ZARVO_STARTED_BY: String(starter.pid) };
  const orphan = await startProcess(await newDataFolder(), '0', environment);
  expect(await orphan.ended).toEqual([0, null]);
});

test.each([
  [{ ZARVO_CONTROL_DATA: 'data' }, 'absolute path'],
  [{ ZARVO_CONTROL_DATA: '/tmp', ZARVO_CONTROL_PORT: 'http' }, 'must be a port number'],
  [{ ZARVO_CONTROL_DATA: '/tmp', ZARVO_PAGE_ORIGINS: 'app.localhost' }, 'must list origins'],
  [{ ZARVO_CONTROL_DATA: '/tmp', ZARVO_ONLINE_READERS: '0' }, 'from 1 to 999'],
])('a wrong setting stops the start with its sentence: %o', async (environment, sentence) => {
  const started = spawn(process.execPath, [MAIN], {
    env: { ...process.env, ...environment },
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  const [[line], [code]] = await Promise.all([
    once(createInterface(started.stderr), 'line'),
    once(started, 'exit'),
  ]);
  expect(line).toContain(sentence);
  expect(code).toBe(1);
});

test('a copy of the accounts that cannot be made is told in a sentence, and not taken for one', async () => {
  const dataFolder = await newDataFolder();
  const copy = `${dataFolder}-copy.db`;
  // The service writes the copy under this name first, where a folder is in its way now.
  await mkdir(join(`${copy}.new`, 'in the way'), { recursive: true });
  const started = spawn(process.execPath, [MAIN], {
    env: { ...process.env, ZARVO_CONTROL_DATA: dataFolder, ZARVO_CONTROL_COPY: copy },
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  onTestFinished(() => void started.kill('SIGKILL'));
  const lines: string[] = [];
  for await (const line of createInterface(started.stderr)) {
    lines.push(line);
    if (line.startsWith('Accounts and backups lie in')) break;
  }
  expect(lines).toEqual([
    expect.stringMatching(
      /^There is no present copy of the accounts.* Set ZARVO_CONTROL_COPY to a file that can\.$/,
    ),
    expect.not.stringContaining('copy of the accounts'),
  ]);
});

/** Makes a data folder inside another one, so that the copy beside it goes with it. */
async function newDataFolder(): Promise<string> {
  return join(await temporaryFolder(), 'data');
}

async function startProcess(dataFolder: string, port: string, environment: NodeJS.ProcessEnv = {}) {
  const process_ = spawn(process.execPath, [MAIN], {
    env: { ...process.env, ZARVO_CONTROL_DATA: dataFolder, ZARVO_CONTROL_PORT: port, ...environment },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  onTestFinished(() => void process_.kill('SIGKILL'));
  const ended = once(process_, 'exit');
  return { process: process_, ended, ...(await firstLine(process_)) };
}

async function firstLine(started: ChildProcess): Promise<{ origin: string }> {
  if (!started.stdout) throw new Error('The process has no output to read.');
  const [line] = await once(createInterface(started.stdout), 'line');
  return JSON.parse(line);
}
