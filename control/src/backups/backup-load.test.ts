import { once } from 'node:events';
import { expect, onTestFinished, test, vi } from 'vitest';
import { BackupLoad } from './backup-load';

test('a service that many backups make late takes no new ones until it has caught up, and says so', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const load = new BackupLoad({ mostLateMs: 5, lookEveryMs: 1 });
  onTestFinished(() => {
    load.close();
    log.mockRestore();
  });
  const fallBehind = async () => {
    const until = performance.now() + 300;
    while (performance.now() < until);
    await new Promise(resolve => setTimeout(resolve, 2));
  };
  await fallBehind();
  // While nobody else backs up, it is the computer that is busy, and not the service.
  expect(() => load.admit()).not.toThrow();

  const end = new AbortController();
  const ended = once(end.signal, 'abort');
  const underWay = Array.from({ length: 4 }, () => load.during(() => ended));
  await fallBehind();
  expect(() => load.admit()).toThrow('too much to do');
  expect(log).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('puts backups off'));
  end.abort();
  await Promise.all(underWay);
  expect(() => load.admit()).not.toThrow();
});
