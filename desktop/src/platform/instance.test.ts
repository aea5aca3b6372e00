/*
 * Several starts run inside one process here, on a new folder for each test, so they meet over a
 * real socket or pipe. The first call of `holdInstance` keeps the address; a later one asks it
 * through `show` and then yields, takes over or fails with a sentence. Tests release what they
 * hold before the folder goes.
 */
import { spawnSync } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { connect, Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Answer, holdInstance } from './instance';

// With `spy`, the module's real functions still run, so a single test can replace one call of
// `connect`.
vi.mock('node:net', { spy: true });

let folder: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'zarvo-instance-'));
});

afterEach(() => rm(folder, { recursive: true }));

test('a second start has the first show its window and holds nothing', async () => {
  const show = vi.fn(async () => 'shown' as const);
  const first = await holdInstance(folder, show);
  expect(await holdInstance(folder, show)).toBeNull();
  expect(show).toHaveBeenCalledOnce();
  first?.release();
});

test('a start beside one that is ending takes its place', async () => {
  // A rejected `show` sends no answer and leaves the later start's connection open. Only `release`
  // destroys it, which the later start reads as an ending and tries to listen again.
  const ending = vi.fn(() => Promise.reject(new Error('The browser has ended')));
  const first = await holdInstance(folder, ending);
  const next = holdInstance(folder, async () => 'shown');
  // Releasing before the later start has asked could leave the address free at once, and the wait
  // would go untested.
  await expect.poll(() => ending).toHaveBeenCalledOnce();
  first?.release();
  const instance = await next;
  expect(instance).not.toBeNull();
  instance?.release();
});

test.each<[string, () => Promise<Answer>, string, number?]>([
  ['has no window', async () => 'no window', 'Zarvo runs here already, without a window.'],
  ['never answers', () => new Promise(() => undefined), 'Zarvo is open already and does not answer.', 100],
])('a start beside one that %s ends with a sentence', async (_, show, sentence, patienceMs) => {
  const first = await holdInstance(folder, show);
  // A row without a number passes undefined, so the default patience applies. The other gives up
  // after 100 ms.
  await expect(holdInstance(folder, show, patienceMs)).rejects.toThrow(sentence);
  first?.release();
});

test('a start beside an administrator’s, whom Windows lets nobody reach, ends with a sentence', async () => {
  const first = await holdInstance(folder, async () => 'shown');
  const denied = Object.assign(new Error('connect EPERM'), { code: 'EPERM' });
  // The socket reports its error a moment after this returns, when the caller has added its
  // listeners.
  vi.mocked(connect).mockImplementationOnce(() => new Socket().destroy(denied));
  await expect(holdInstance(folder, async () => 'shown')).rejects.toThrow('open already, as administrator');
  first?.release();
});

test.runIf(process.platform !== 'win32')(
  'of many starts after a kill, one takes over what the killed process left',
  async () => {
    // SIGKILL gives the process no chance to remove its socket file, so the path is taken though
    // nobody listens.
    const killed = `require('node:net').createServer().listen(process.argv[1], () => process.kill(process.pid, 'SIGKILL'))`;
    spawnSync(process.execPath, ['-e', killed, join(folder, 'instance.sock')]);
    const starts = await Promise.all(
      Array.from({ length: 8 }, () => holdInstance(folder, async () => 'shown')),
    );
    const held = starts.filter(instance => instance !== null);
    expect(held).toHaveLength(1);
    held[0]?.release();
  },
);
