import { expect, test } from 'vitest';
import { ChangeLog } from './change-log';

test('whoever asks hears what has changed since, at once or as soon as it does', async () => {
  const log = new ChangeLog(10);
  const waiting = log.next(10, 60_000);
  log.add({ at: 11, tables: ['items'] });
  expect(await waiting).toEqual({ at: 11, tables: ['items'] });
  log.add({ at: 12, tables: ['accounts'] });
  expect(await log.next(11, 60_000)).toEqual({ at: 12, tables: ['accounts'] });
  expect(await log.next(12, 1)).toBeNull();
  const leaving = new AbortController();
  const left = log.next(12, 60_000, leaving.signal);
  leaving.abort();
  expect(await left).toBeNull();
});

test('a main device whose clock is behind the last one is heard all the same', async () => {
  const log = new ChangeLog();
  log.add({ at: 5000, tables: ['items'] });
  const waiting = log.next(5000, 60_000);
  log.add({ at: 300, tables: ['accounts'] });
  expect(await waiting).toEqual({ at: 300, tables: ['accounts'] });
  expect(await log.next(300, 1)).toBeNull();
});
