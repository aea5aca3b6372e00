/*
 * Tests the timing of update checks with fake timers and an updater that only records its calls,
 * and the update log with real files in a temporary folder. The two parts share no state.
 */
import { EventEmitter } from 'node:events';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Updater, UpdaterEvents } from '../platform/platform';
import { CHECK_EVERY, DesktopUpdates, FIRST_CHECK } from './desktop-updates';
import { LOG_LIMIT, updateLog } from './update-log';

/**
 * A real emitter, so that emitting 'downloaded' reaches the handler that start has registered.
 */
class FakeUpdater extends EventEmitter<UpdaterEvents> implements Updater {
  readonly check = vi.fn(async () => undefined);
  readonly openAgain = vi.fn();
}

/**
 * The fake timers must be in place before start sets its timeout. The promise of start is handed
 * back for the test to await, since the timeout is set only once the updater has opened.
 */
function startUpdates(openUpdater: () => Promise<Updater | null>) {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const log = vi.fn();
  const onDownloaded = vi.fn();
  const updates = new DesktopUpdates({ platform: { openUpdater }, log, onDownloaded });
  return { updates, log, onDownloaded, started: updates.start() };
}

test('the first check comes a minute after the start, the next ones every four hours', async () => {
  const updater = new FakeUpdater();
  const { updates, onDownloaded, started } = startUpdates(async () => updater);
  await started;
  vi.advanceTimersByTime(FIRST_CHECK - 1);
  expect(updater.check).not.toHaveBeenCalled();
  // The interval begins inside the first timeout, so checks fall at 60,000, 14,460,000 and
  // 28,860,000 ms, which makes three.
  vi.advanceTimersByTime(1 + 2 * CHECK_EVERY);
  expect(updater.check).toHaveBeenCalledTimes(3);
  updater.emit('downloaded', '0.2.0');
  expect(onDownloaded).toHaveBeenCalledWith('0.2.0');
  updates.restart();
  expect(updater.openAgain).toHaveBeenCalledOnce();
});

test.each<[string, () => Promise<null>, unknown[][]]>([
  ['has no updates', async () => null, []],
  ['cannot load its updater', () => Promise.reject('No key'), [['error', 'No key']]],
])('a program that %s never checks, and ends as always', async (_, openUpdater, logged) => {
  const { updates, log, started } = startUpdates(openUpdater);
  await started;
  // No timer shows that start returned before planning a check.
  expect([vi.getTimerCount(), log.mock.calls]).toEqual([0, logged]);
  // Without an updater this must do nothing rather than throw.
  updates.restart();
});

test('the log tells failures whole, and begins anew when it is full', async () => {
  const parent = await mkdtemp(join(tmpdir(), 'zarvo-log-'));
  onTestFinished(() => rm(parent, { recursive: true }));
  const folder = join(parent, 'logs');
  const file = join(folder, 'updates.log');
  const log = updateLog(folder);
  const failure = new Error('No space.');
  log('error', failure);
  expect(await readFile(file, 'utf8')).toMatch(/^\d{4}-\d\d-\d\dT[\d:.]{12}Z error Error: No space\.\n +at /);

  // A file of exactly the limit isn't over it yet, so 'one' is still appended. That line takes it
  // past the limit, and 'two' moves it away and starts a new file.
  await writeFile(file, 'x'.repeat(LOG_LIMIT));
  log('info', 'one');
  expect(await readdir(folder)).toEqual(['updates.log']);
  log('info', 'two');
  expect(await readFile(file, 'utf8')).toMatch(/^\S+ info two\n$/);
  expect((await readFile(join(folder, 'updates.old.log'), 'utf8')).slice(-9)).toBe('info one\n');

  // The parent here is a regular file, so creating the folder fails, and the log has to swallow
  // that.
  expect(() => updateLog(join(file, 'logs'))('info', 'three')).not.toThrow();
});
