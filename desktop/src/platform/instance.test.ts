import { spawnSync } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { holdInstance } from './instance';

let folder: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'zarvo-instance-'));
});

afterEach(() => rm(folder, { recursive: true }));

test('a second start tells the first and holds nothing until that one ends', async () => {
  const told = vi.fn();
  const first = await holdInstance(folder, told);
  expect(await holdInstance(folder, told)).toBeNull();
  await expect.poll(() => told).toHaveBeenCalledOnce();
  first?.release();
  const next = await holdInstance(folder, told);
  expect(next).not.toBeNull();
  next?.release();
});

test.runIf(process.platform !== 'win32')(
  'of many starts after a kill, one takes over what the killed process left',
  async () => {
    const killed = `require('node:net').createServer().listen(process.argv[1], () => process.kill(process.pid, 'SIGKILL'))`;
    spawnSync(process.execPath, ['-e', killed, join(folder, 'instance.sock')]);
    const starts = await Promise.all(Array.from({ length: 8 }, () => holdInstance(folder, () => undefined)));
    const held = starts.filter(instance => instance !== null);
    expect(held).toHaveLength(1);
    held[0]?.release();
  },
);
