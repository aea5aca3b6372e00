/*
 * Runs the service as a real child process of the test and watches what happens when that child
 * ends. The first test puts a script that fails at once in the service's place and counts its
 * starts through a file. The second kills the built service and asks its address over HTTP whether
 * it is back.
 */
import { execFileSync } from 'node:child_process';
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { BUILT } from '../testing/open-window';
import { startOwnControlService } from './own-control-service';

const answers = (origin: string) =>
  fetch(`${origin}/api/control/stores`).then(
    () => true,
    () => false,
  );

/** Finds the service among the processes that this one has started. */
function serviceProcess(): number {
  const children = execFileSync('ps', ['-o', 'pid=,args=', '--ppid', String(process.pid)], {
    encoding: 'utf8',
  });
  // The equals signs in `pid=,args=` leave out the header, so each line begins with an id. Without
  // a match the result is NaN.
  return Number.parseInt(children.split('\n').find(line => line.includes('control/main.js')) ?? '', 10);
}

test('an account service that cannot start is told once, however often it is tried', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const userData = await mkdtemp(join(tmpdir(), 'zarvo-own-service-'));
  const tries = join(userData, 'tries');
  await mkdir(join(userData, 'control'));
  // Each start adds one `x`, so the file's length is the number of starts. Nothing goes to stdout,
  // which makes the line on stderr the reason for the failure.
  await writeFile(
    join(userData, 'control', 'main.js'),
    `require('node:fs').appendFileSync(${JSON.stringify(tries)}, 'x'); console.error('The disk is full.');`,
  );
  const service = await startOwnControlService({ resources: userData, userData, pageOrigin: 'http://page' });
  onTestFinished(async () => {
    await service.stop();
    await rm(userData, { recursive: true, force: true });
  });
  expect(service.problem).toContain('The disk is full.');
  // A third start follows the second one's end and a pause, so a repeated message would have had
  // time to appear.
  await expect
    .poll(async () => (await readFile(tries, 'utf8')).length, { timeout: 20_000 })
    .toBeGreaterThan(2);
  expect(log.mock.calls).toEqual([['The disk is full.']]);
});

test.runIf(process.platform === 'linux')(
  'an account service that ends by itself comes back at its address, and a stopped one stays away',
  async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const userData = await mkdtemp(join(tmpdir(), 'zarvo-own-service-'));
    const service = await startOwnControlService({ resources: BUILT, userData, pageOrigin: 'http://page' });
    onTestFinished(async () => {
      await service.stop();
      await rm(userData, { recursive: true, force: true });
    });
    const first = serviceProcess();
    process.kill(first, 'SIGKILL');
    // NaN differs from the first id too: this waits for the old process to go, and the request
    // below for the new one.
    await expect.poll(() => serviceProcess()).not.toBe(first);
    await vi.waitFor(async () => expect(await answers(service.origin)).toBe(true), 20_000);
    await service.stop();
    expect(await answers(service.origin)).toBe(false);
  },
);
