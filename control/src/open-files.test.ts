import { closeSync, openSync } from 'node:fs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { watchOpenFiles } from './open-files';

vi.mock('node:fs', async original => {
  const fs = await original<typeof import('node:fs')>();
  return { ...fs, openSync: vi.fn(fs.openSync) };
});

test('a service that gets no more files says so, once in a while', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const watch = watchOpenFiles(import.meta.filename, 5);
  onTestFinished(() => {
    watch.close();
    log.mockRestore();
  });
  closeSync(openSync(import.meta.filename, 'r'));
  vi.mocked(openSync).mockClear();
  await expect.poll(() => vi.mocked(openSync).mock.calls.length).toBeGreaterThan(2);
  expect(log).not.toHaveBeenCalled();
  vi.mocked(openSync).mockImplementation(() => {
    throw Object.assign(new Error('EMFILE: too many open files'), { code: 'EMFILE' });
  });
  await expect.poll(() => log.mock.calls.length).toBe(1);
  vi.mocked(openSync).mockClear();
  await expect.poll(() => vi.mocked(openSync).mock.calls.length).toBeGreaterThan(2);
  expect(log).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('as many files and connections'));
});
