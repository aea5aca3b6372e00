/*
 * Runs DesktopHost against a small HTTP server on the loopback address and a fake engine program
 * made from a script given as text. A test opens a host in a temporary folder of its own, may
 * write books there directly, and then checks what the host answers, which requests reached the
 * server and which engine commands were started. State on disk is shared on purpose: a second host
 * made from the same options stands for a restart, while a fork shares the live state of the
 * first. Cleanup is registered as soon as a resource exists, so a failing test leaves nothing
 * behind either.
 */
import { createHash } from 'node:crypto';
import { existsSync, writeFileSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { Installation } from '@zarvo/native-runtime/native-host';
import { expect, onTestFinished, test, vi } from 'vitest';
import { hostPlatform } from '../../testing/computer';
import { makeEngine } from '../../testing/fake-engine';
import { trustedControlURL } from './control-origin';
import { DesktopHost } from './desktop-host';
import type { DesktopHostOptions } from './shared-state';

const SECRET = 'the secret of this device';
const YEAR = { storeId: 'store', ledgerId: 'year' };
const BOOKS = 'books';
/**
 * Size and hash are worked out from BOOKS, so the file that installBooks writes is exactly this
 * backup. A test that needs a mismatch changes one field or adds a file.
 */
const BACKUP: BackupRecord = {
  id: 'backup',
  ledger_id: 'year',
  verification_status: 'verified',
  root: 'a'.repeat(64),
  sha256: createHash('sha256').update(BOOKS).digest('hex'),
  source_size: BOOKS.length,
  captured_at: '2026-04-03T10:00:00.000Z',
  kind: 'auto',
  source: '',
  pinned: false,
  retention: 'recent',
  device: '',
  epoch: 1,
};

/** A control service that registers every device and refuses all else as it would a removed one. */
async function startControl() {
  const requests: string[] = [];
  const server = createServer((request, response) => {
    // The request is recorded before the answer is made, so the device number counts it too: the
    // first request, if it registers, yields device-1, and a second one device-2.
    requests.push(`${request.method} ${request.url}`);
    const isRegistration = request.url?.endsWith('/devices');
    response.statusCode = isRegistration ? 200 : 403;
    const device = { device_id: `device-${requests.length}`, label: 'Counter', device_secret: SECRET };
    response.end(JSON.stringify(isRegistration ? device : { code: 'DEVICE_REMOVED' }));
  });
  // Port 0 lets the system choose a free port, which is known only once the server listens. The
  // address must therefore be read after this wait.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const address = server.address();
  const port = typeof address === 'object' && address ? address.port : 0;
  return { requests, controlUrl: `http://127.0.0.1:${port}` };
}

async function openHost(script = '', changes: Partial<DesktopHostOptions> = {}) {
  const userData = await mkdtemp(join(tmpdir(), 'zarvo-host-'));
  onTestFinished(() => rm(userData, { recursive: true, force: true }));
  const control = await startControl();
  // The changes are spread last and replace whole options. A test that passes its own waits has to
  // repeat stopMs, or it loses the short limit set here.
  const options: DesktopHostOptions = {
    platform: hostPlatform(userData),
    controlUrl: control.controlUrl,
    environment: { PATH: process.env.PATH, ZARVO_BACKEND_BIN: await makeEngine(userData, script) },
    waits: { stopMs: 100 },
    ...changes,
  };
  const host = new DesktopHost(options);
  // A missing file reads as empty, so an empty result means that no engine command was started.
  const starts = () => readFile(join(userData, 'starts'), 'utf8').catch(() => '');
  return { ...control, userData, options, host, starts, root: join(userData, 'managed') };
}

/**
 * Puts books and their record in place without the installer, so a test can begin from any state,
 * even one that prepare would not produce. A second call overwrites both files.
 */
async function installBooks(host: DesktopHost, installation: Installation): Promise<string> {
  const folder = host.directory(YEAR);
  await mkdir(folder, { recursive: true });
  await writeFile(join(folder, 'data.db'), BOOKS);
  await writeFile(join(folder, 'installation.json'), JSON.stringify(installation));
  return folder;
}

test('a computer registers once with a store and is known again after a restart', async () => {
  const { host, requests, options, root } = await openHost();
  const device = await host.registerDevice('store', 'Counter', false);
  expect(device).toEqual({ id: 'device-1', label: 'Counter' });
  // The fork shares the vault, which already has a credential for this store. The known device
  // comes back with its first label, and no second request is sent.
  expect(await host.fork().registerDevice('store', 'Other', false)).toEqual(device);
  expect(requests).toHaveLength(1);
  expect((await readFile(join(root, 'devices.vault'))).includes(SECRET)).toBe(false);
  expect(await new DesktopHost(options).getDevice('store')).toEqual(device);
  // With replace the known credential counts as over, so the server is asked again and this second
  // request gives device-2.
  expect(await host.registerDevice('store', 'Counter', true)).toMatchObject({ id: 'device-2' });
});

test('device identities that cannot be read are told, and kept aside once there is a new one', async () => {
  const { host, root } = await openHost();
  await mkdir(root);
  const vault = join(root, 'devices.vault');
  await writeFile(vault, 'broken');
  expect(await host.getDevice('store')).toBeNull();
  expect(host.identityProblem).toContain('Device identity could not be opened.');
  // Reading does not touch the broken file. It is moved only when the vault saves, which the
  // registration below does for the first time.
  expect(await readFile(vault, 'utf8')).toBe('broken');
  const device = await host.registerDevice('store', 'Counter', false);
  expect(await readFile(`${vault}.unreadable`, 'utf8')).toBe('broken');
  expect(await host.getDevice('store')).toEqual(device);
});

test('no device is made that this computer could not keep', async () => {
  const { host, requests, options } = await openHost();
  const { platform } = options;
  // The count lives in the closure and goes down with each encryption. With 0 the trial save
  // before the request fails; with 1 that save passes and the one after the answer fails.
  const keepsTimes = (times: number) => ({
    encrypt: async (text: string) => {
      if (times-- > 0) return platform.secrets.encrypt(text);
      throw new Error('no keyring');
    },
    decrypt: platform.secrets.decrypt,
  });
  const without = new DesktopHost({ ...options, platform: { ...platform, secrets: keepsTimes(0) } });
  await expect(without.registerDevice('store', 'Counter', false)).rejects.toThrow(
    'Secure credential storage is required',
  );
  // The trial save failed first, so the service was never asked and made no device that would be
  // lost.
  expect(requests).toEqual([]);

  const failing = new DesktopHost({ ...options, platform: { ...platform, secrets: keepsTimes(1) } });
  await expect(failing.registerDevice('store', 'Counter', false)).rejects.toThrow(
    'Secure operating-system credential storage is unavailable',
  );
  // The failed second save takes the new credential out of memory again. The file still has what
  // the trial save wrote, a vault without this store, so the other host finds no device either.
  expect(await failing.getDevice('store')).toBeNull();
  expect(await host.getDevice('store')).toBeNull();
});

test('requests to the control service stay where they belong and carry its refusals', async () => {
  const { host, requests } = await openHost();
  await expect(host.control('/api/other')).rejects.toThrow('Invalid control request');
  // The address begins with the right prefix but would leave it once the dots are resolved, so a
  // plain comparison of the beginning would not be enough.
  await expect(host.control('/api/control/../other')).rejects.toThrow('Invalid control request');
  await expect(host.control('/api/control/x', { deviceStore: 'store' })).rejects.toThrow(
    'Register this device first',
  );
  expect(requests).toEqual([]);
  // The code in the body of the answer arrives as the reason of the failure, next to the HTTP
  // status. Callers decide by it, as control does when it looks for an unknown device.
  await expect(host.control('/api/control/stores')).rejects.toMatchObject({
    message: 'Request failed (403)',
    status: 403,
    reason: 'DEVICE_REMOVED',
  });
});

test.each([
  ['http://localhost:8090', 'http://localhost:8090'],
  ['https://control.example/', 'https://control.example'],
  ['http://control.example', 'Control service requires HTTPS'],
  ['https://control.example/api', 'Control URL must be an origin'],
  ['https://user@control.example', 'Control URL must be an origin'],
])('the control service may be at %s: %s', (address, outcome) => {
  // The second column is either the origin expected back or the error message. The trailing slash
  // of the second row, for instance, is dropped from the result.
  if (outcome.startsWith('http')) expect(trustedControlURL(address)).toBe(outcome);
  else expect(() => trustedControlURL(address)).toThrow(outcome);
});

test('what is remembered of a store survives a restart; a broken record is told and set aside', async () => {
  const { host, options, root } = await openHost();
  const authority = { epoch: 1, primary_device_id: 'device', status: 'active' as const };
  await host.rememberAuthority('store', authority);
  const file = join(root, 'authority.json');
  expect(await new DesktopHost(options).rememberedAuthority('store')).toEqual(authority);

  await writeFile(file, 'broken');
  // The host still knows this same authority, so nothing is written and the broken text stays.
  // That makes the next host meet a damaged file.
  await host.rememberAuthority('store', authority);
  expect(await readFile(file, 'utf8')).toBe('broken');

  const restarted = new DesktopHost(options);
  // Reading refuses a damaged file, whereas writing moves it away and goes on. The order of the
  // two calls matters here, since the write repairs what the read complains about.
  await expect(restarted.rememberedAuthority('store')).rejects.toThrow('authority.json is damaged');
  const told = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  onTestFinished(() => told.mockRestore());
  await restarted.rememberAuthority('store', authority);
  expect(told).toHaveBeenCalledWith(expect.stringContaining('It was set aside as'));
  expect(await restarted.rememberedAuthority('store')).toEqual(authority);
  expect((await readdir(root)).some(name => name.startsWith('authority.json.invalid-'))).toBe(true);
});

test('a copy of the very backup becomes the main device’s books without a transfer', async () => {
  // This script ends well without doing anything. The record therefore stays at epoch 1 and
  // read-only after the first call, and the second call can still try to take the copy over.
  const { host, starts } = await openHost('process.exit(0);');
  await host.registerDevice('store', 'Counter', false);
  const folder = await installBooks(host, { backupId: 'backup', epoch: 1, writable: false });
  const becomeMain = () => host.prepare({ ...YEAR, backup: BACKUP, epoch: 2, primary: true, replace: false });
  // A write-ahead log beside the database may hold changes that the file's own hash does not show.
  // The copy then does not pass for the backup, and the installer runs.
  await writeFile(join(folder, 'data.db-wal'), '');
  await becomeMain();
  expect(await starts()).toBe('install-config\n');

  await rm(join(folder, 'data.db-wal'));
  await becomeMain();
  // Still one start: without the log, size and hash match, so only the record was rewritten.
  expect(await starts()).toBe('install-config\n');
  const installation = async () => JSON.parse(await readFile(join(folder, 'installation.json'), 'utf8'));
  const lostAfter = BACKUP.captured_at;
  expect(await installation()).toMatchObject({ backupId: 'backup', epoch: 2, writable: true, lostAfter });

  // The books of a main device stay as they are, whatever newer backup there is.
  const newer = { ...BACKUP, id: 'newer' };
  // The record says epoch 2 and writable, just what is asked for, so prepare returns before it
  // compares backup ids.
  await host.prepare({ ...YEAR, backup: newer, epoch: 2, primary: true, replace: false });
  expect(await starts()).toBe('install-config\n');

  // The last backup of a main device that moves away has all.
  await installBooks(host, { backupId: 'backup', epoch: 2, writable: false });
  // A final backup of epoch 2 taken over at epoch 3 is one epoch behind, which counts as complete,
  // so no time of loss is recorded.
  const final = { ...BACKUP, kind: 'final', epoch: 2 } as const;
  await host.prepare({ ...YEAR, backup: final, epoch: 3, primary: true, replace: false });
  expect(await installation()).not.toHaveProperty('lostAfter');
});

test('a failed install says why, without the secret, and leaves no file with it', async () => {
  // The first output line is progress and the second is not JSON, which must not disturb the run.
  // Setting the exit code instead of exiting at once lets the output be written out before the
  // process ends.
  const { host, root } = await openHost(`
    console.log('{"phase":"downloading","done":1,"total":2}\\nnoise');
    console.error('No room for ' + config.device_secret);
    process.exitCode = 3;
  `);
  await host.registerDevice('store', 'Counter', false);
  const progress: unknown[] = [];
  host.setProgressListener(step => progress.push(step));
  const install = (backup: BackupRecord) =>
    host.prepare({ ...YEAR, backup, epoch: 1, primary: false, replace: false });
  // The backup record is checked before the first progress step, so a bad size leaves the list
  // empty.
  await expect(install({ ...BACKUP, source_size: 0 })).rejects.toThrow(
    'Backup metadata is invalid (source_size)',
  );
  expect(progress).toEqual([]);
  await expect(install(BACKUP)).rejects.toThrow('No room for [redacted]');
  expect(progress).toEqual([
    { ...YEAR, phase: 'checking' },
    { ...YEAR, phase: 'downloading', receivedBytes: 1, totalBytes: 2 },
  ]);
  // The installer's config holds the secret in a file of its own; after the failure only the vault
  // may remain.
  expect(await readdir(root)).toEqual(['devices.vault']);
});

// The first text does not parse and the second parses to something that is no record. Both must
// count as damaged, not as missing.
test.each(['{', 'null'])(
  'books whose record reads %s give way to a restore alone, which keeps them',
  async record => {
    // The script fails unless preserve is set, so the success of the restore below proves that the
    // installer was told to keep the old books.
    const { host, starts } = await openHost('if (!config.preserve) process.exitCode = 1;');
    await host.registerDevice('store', 'Counter', false);
    const folder = await installBooks(host, { backupId: 'backup', epoch: 1, writable: true });
    await writeFile(join(folder, 'installation.json'), record);
    const prepare = (replace: boolean) =>
      host.prepare({ ...YEAR, backup: BACKUP, epoch: 1, primary: true, replace });
    await expect(prepare(false)).rejects.toThrow('Restore the latest backup');
    expect(await starts()).toBe('');
    await prepare(true);
    expect(await starts()).toBe('install-config\n');
  },
);

test.each<[engine: string, script: string, sentence: string, readyMs?: number]>([
  [
    'ends at once',
    "console.error('No books for ' + config.runtime_secret); process.exitCode = 1;",
    'The accounting service could not start: No books for [redacted]',
  ],
  [
    'serves another epoch',
    'serve({ status: { ...status, epoch: 7 } });',
    'The accounting service did not become ready',
    1000,
  ],
])('an engine that %s is no engine', async (_engine, script, sentence, readyMs) => {
  // readyMs is passed only where the row has one. The second engine keeps running with epoch 7
  // instead of 1, so without the limit of a second the test would wait for the default.
  const { host, root } = await openHost(script, { waits: { stopMs: 100, ...(readyMs && { readyMs }) } });
  await host.registerDevice('store', 'Counter', false);
  await installBooks(host, { backupId: 'backup', epoch: 1, writable: true });
  const start = () =>
    host.start({
      ...YEAR,
      authority: { epoch: 1, primary_device_id: 'device-1', status: 'active' },
      primary: true,
    });
  await expect(start()).rejects.toThrow(sentence);
  // The failed start has stopped its engine itself; the caller has nothing to clean up.
  expect(host.backend).toBeNull();
  expect((await readdir(root)).filter(name => name.startsWith('runtime-'))).toEqual([]);
  // The year isn't taken for running after its failed start.
  await expect(start()).rejects.toThrow(sentence);
});

test('books of an older version may take longer to prepare than an engine to start', async () => {
  // The first managed-config ends with code 64 because the marker file is missing, which makes the
  // host run lift-config. That one waits for the marker and ends well, and the second
  // managed-config then serves.
  const { host, starts, userData } = await openHost(
    `const isLifted = () => require('node:fs').existsSync(__dirname + '/lifted');
     if (command === 'lift-config') {
       console.log(JSON.stringify({ phase: 'lifting', done: 1, total: 3 }));
       setInterval(() => isLifted() && process.exit(0), 10);
     } else if (isLifted()) serve({ status });
     else process.exit(64);`,
  );
  const progress = vi.fn();
  // The real clock is bound before it is replaced. Calling performance.now inside the replacement
  // would call the replacement again without end.
  const clock = performance.now.bind(performance);
  host.setProgressListener(step => {
    progress(step);
    // The step that lifts the books goes on until somebody looks at the clock, and finds that an hour has passed.
    vi.spyOn(performance, 'now').mockImplementation(() => {
      writeFileSync(join(userData, 'lifted'), '');
      return clock() + 3_600_000;
    });
  });
  onTestFinished(() => void vi.restoreAllMocks());
  await host.registerDevice('store', 'Counter', false);
  await installBooks(host, { backupId: 'backup', epoch: 1, writable: true });
  const authority = { epoch: 1, primary_device_id: 'device-1', status: 'active' } as const;
  await host.start({ ...YEAR, authority, primary: true });
  expect(await starts()).toBe('managed-config\nlift-config\nmanaged-config\n');
  expect(progress).toHaveBeenLastCalledWith({
    ...YEAR,
    phase: 'lifting',
    receivedBytes: 1,
    totalBytes: 3,
  });
  await host.stop();
});

test('one engine runs a year, and one that ignores its end is killed', async () => {
  const { host } = await openHost('serve({ status });');
  await host.registerDevice('store', 'Counter', false);
  await installBooks(host, { backupId: 'backup', epoch: 1, writable: false });
  const start = (changes: { epoch?: number; primary?: boolean } = {}, on = host) =>
    on.start({
      ...YEAR,
      authority: { epoch: changes.epoch ?? 1, primary_device_id: '', status: 'active' },
      primary: changes.primary ?? false,
    });
  const mismatch = 'Ledger installation does not match current authority';
  // The record has epoch 1 and is not writable, so each call differs from it in one respect. Both
  // are refused before a launch, which leaves the host without an engine for the check after them.
  await expect(start({ epoch: 2 })).rejects.toThrow(mismatch);
  await expect(start({ primary: true })).rejects.toThrow(mismatch);
  await expect(host.local('/api/zarvo/runtime/status')).rejects.toThrow('No ledger is open');

  await start();
  await expect(start()).rejects.toThrow('A ledger is already running');
  // The fork has no engine of its own and so passes the first check. The map of running folders,
  // which all forks share, is what stops it.
  await expect(start({}, host.fork())).rejects.toThrow('This financial year is already running');
  await expect(
    host.fork().prepare({ ...YEAR, backup: BACKUP, epoch: 2, primary: false, replace: true }),
  ).rejects.toThrow('Close the ledger before replacing its database');
  // The year can start again at once, which shows that stopping has freed both the host and the
  // shared map.
  await host.stop();
  await start();
  await host.stop();
});

test('files with secrets that a broken start has left are removed', async () => {
  const { host, root } = await openHost();
  await mkdir(root);
  const left = join(root, 'runtime-0123456789abcdef.json');
  await writeFile(left, SECRET);
  // Initialising clears such leftovers before any engine starts, so a secret does not outlast a
  // crash until somebody opens a year.
  await host.init();
  expect(existsSync(left)).toBe(false);
});
