import { expect, test } from 'vitest';
import { ChangeLog } from './change-log';

test('whoever asks hears what has changed since, at once or as soon as it does', async () => {
  const log = new ChangeLog({ at: 10 });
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

test('that the books are others is news to whoever heard of them before', async () => {
  const log = new ChangeLog({ at: 10, books: 'first' });
  expect(await log.next(0, 1)).toEqual({ at: 10, tables: [], books: 'first' });
  expect(await log.next(10, 1)).toBeNull();
  const waiting = log.next(10, 60_000);
  log.add({ at: 4, tables: [], books: 'restored' });
  expect(await waiting).toEqual({ at: 4, tables: [], books: 'restored' });
  log.add({ at: 5, tables: ['items'], books: 'restored' });
  expect(await log.next(4, 1)).toEqual({ at: 5, tables: ['items'] });
});
