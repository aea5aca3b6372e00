import { spawnSync } from 'node:child_process';
import { chmod, mkdir, writeFile } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../testing/shop';
import { ReaderProcess } from './reader-process';

/** Answers the process's id in place of a bill's number, or does what the photo says. */
const READER = `process.on('message', ({ photos: [photo] }) => {
  const wish = Buffer.from(photo).toString();
  if (wish === 'die') process.exit(1);
  if (wish !== 'hang') process.send({ bill: { invoice_number: String(process.pid) } });
});
process.on('disconnect', () => process.exit());`;

/**
 * The lock file has to exist although it is empty of packages: the installation copies it and
 * hashes it for the stamp.
 */
async function openReader(options: { idleMs?: number; patienceMs?: number; system?: string } = {}) {
  const folder = await temporaryFolder();
  const files = { 'main.js': READER, 'package.json': '{}', 'package-lock.json': '{}' };
  for (const [name, content] of Object.entries(files)) await writeFile(join(folder, name), content);
  const reader = new ReaderProcess({ folder, ...options });
  onTestFinished(() => reader.close());
  // `reader.read` throws at once when it refuses; being async, this wrapper turns that into a
  // rejection.
  const read = async (wish = '') =>
    (await reader.read([Buffer.from(wish)], { shopGstin: '' })).invoice_number;
  return { folder, reader, read };
}

/** An npm that does what the script says. */
async function useNpm(script: string): Promise<void> {
  const bin = await temporaryFolder();
  await mkdir(bin, { recursive: true });
  await writeFile(join(bin, 'npm'), `#!/bin/sh\n${script}\n`);
  await chmod(join(bin, 'npm'), 0o755);
  // The old PATH stays behind the new folder because the script itself needs `mkdir`. A later call
  // puts its folder in front, so the newest npm wins.
  vi.stubEnv('PATH', `${bin}${delimiter}${process.env.PATH}`);
  onTestFinished(() => void vi.unstubAllEnvs());
}

test.runIf(process.platform !== 'win32')(
  'the first photo installs the packages, again after a failure',
  async () => {
    const { reader, read } = await openReader();
    await useNpm('exit 1');
    await expect(async () => read()).rejects.toThrow('is being set up (0%)');
    // Joins the installation that the refused read began. It resolves even though npm failed, and
    // only after that can the next read begin a new one with the other npm.
    await reader.install();
    await useNpm('mkdir node_modules');
    await expect(async () => read()).rejects.toThrow('is being set up');
    await reader.install();
    expect(await read()).toMatch(/^\d+$/);
  },
);

test.runIf(process.platform !== 'win32')('an installation that was broken off is begun anew', async () => {
  await useNpm('mkdir node_modules');
  const { folder, reader, read } = await openReader();
  // `spawnSync` returns once the process has ended, so this id belongs to none that still
  // installs.
  const gone = spawnSync(process.execPath, ['--version']).pid;
  await mkdir(join(folder, 'installing', 'node_modules'), { recursive: true });
  await writeFile(join(folder, 'installing', 'workers'), `${gone}\n`);
  await reader.install();
  expect(await read()).toMatch(/^\d+$/);
});

test.runIf(process.platform !== 'win32')(
  'one process reads bill after bill, and another one after it has ended',
  async () => {
    await useNpm('mkdir node_modules');
    const { reader, read } = await openReader({ idleMs: 300 });
    await reader.install();
    const [first, second] = await Promise.all([read(), read()]);
    expect(second).toBe(first);
    await expect(read('die')).rejects.toThrow('this read was not charged');
    // Five bills may wait, so of seven asked for at once the last two are refused.
    const many = Array.from({ length: 7 }, () => read());
    const results = await Promise.allSettled(many);
    expect(results.filter(({ status }) => status === 'rejected')).toHaveLength(2);
    const last = await read();
    expect(last).not.toBe(first);
    // The process ends once it has been idle for a while.
    await expect.poll(() => isRunning(Number(last))).toBe(false);
  },
);

test.runIf(process.platform !== 'win32')('a read that takes too long is given up', async () => {
  await useNpm('mkdir node_modules');
  const { reader, read } = await openReader({ patienceMs: 300 });
  await reader.install();
  // The fake never answers; after 300 ms it is killed, and its exit ends the read.
  await expect(read('hang')).rejects.toThrow('this read was not charged');
});

test.runIf(process.platform !== 'win32')('what a computer lacks for reading photos is said', async () => {
  await useNpm('mkdir node_modules');
  const windows = await openReader({ system: 'win32 x64' });
  await windows.reader.install();
  // Exit code 1 counts as a missing runtime only where the system is Windows.
  await expect(windows.read('die')).rejects.toThrow('Visual C++ runtime');
  const mac = await openReader({ system: 'darwin x64' });
  await mac.reader.install();
  await expect(async () => mac.read()).rejects.toThrow('Intel processor');
});

function isRunning(id: number): boolean {
  try {
    // Signal 0 kills nothing; it throws where there is no such process.
    return process.kill(id, 0);
  } catch {
    return false;
  }
}
