import type * as Files from 'node:fs/promises';
import { mkdtemp, readdir, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { discard, move, remove } from './held-files.mjs';
import { writeFileSafely } from './safe-file';

const SCANNED_MS = 100;

/** Plays Windows with a virus scanner: until this moment nothing can be renamed or deleted. */
const scanner = vi.hoisted(() => ({ holdsUntil: 0 }));

vi.mock('node:fs/promises', async importActual => {
  const files = await importActual<typeof Files>();
  const refuse = (): void => {
    if (performance.now() < scanner.holdsUntil) {
      throw Object.assign(new Error('EBUSY: resource busy or locked'), { code: 'EBUSY' });
    }
  };
  return {
    ...files,
    rename: async (...parameters: Parameters<typeof Files.rename>) => {
      refuse();
      await files.rename(...parameters);
    },
    rm: async (...parameters: Parameters<typeof Files.rm>) => {
      refuse();
      await files.rm(...parameters);
    },
  };
});

let folder: string;

beforeEach(async () => {
  scanner.holdsUntil = 0;
  folder = await mkdtemp(join(tmpdir(), 'zarvo-held-'));
  const made = folder;
  onTestFinished(async () => {
    scanner.holdsUntil = 0;
    await remove(made, { recursive: true });
  });
});

test('a file that a scanner holds for a moment is replaced, moved and removed a moment later', async () => {
  const hold = (): void => {
    scanner.holdsUntil = performance.now() + SCANNED_MS;
  };
  const [file, other] = [join(folder, 'settings'), join(folder, 'other')];
  hold();
  await writeFileSafely(file, 'new');
  expect(await readFile(file, 'utf8')).toBe('new');
  hold();
  await move(file, other);
  expect(await readdir(folder)).toEqual(['other']);
  hold();
  await remove(other);
  expect(await readdir(folder)).toEqual([]);
});

test('a folder is removed only by whoever says so', async () => {
  await writeFile(join(folder, 'kept'), '');
  await expect(remove(folder)).rejects.toThrow();
  expect(await readdir(folder)).toEqual(['kept']);
});

test('a file that stays held fails what needs it to go, but not the clean-up after work', async () => {
  const file = join(folder, 'settings');
  await writeFile(file, 'old');
  scanner.holdsUntil = Number.POSITIVE_INFINITY;
  await expect(move(file, join(folder, 'other'), { patienceMs: SCANNED_MS })).rejects.toThrow('EBUSY');
  const report = vi.spyOn(console, 'error').mockReturnValue();
  await discard(file, { patienceMs: SCANNED_MS });
  expect(report).toHaveBeenCalledOnce();
  expect(await readFile(file, 'utf8')).toBe('old');
});
