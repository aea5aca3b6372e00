/*
 * Plays the clock, the timers and the taking of backups, so that hours of a keeper's schedule pass
 * in an instant. Each test moves the time on, reports changes or losses, and reads the outcome
 * from the list of backups tried and from the keeper's status. Times are in seconds after the
 * start, and a new keeper plans its first backup for second 5.
 */
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { expect, test } from 'vitest';
import { BackupKeeper } from './backup-keeper';

const START = Date.parse('2026-05-01T10:00:00.000Z');
const at = (seconds: number) => new Date(START + seconds * 1000).toISOString();

/** A keeper whose clock and control service a test plays. */
function openKeeper() {
  // `answer` runs inside each backup: a test replaces it to fail, to use up time or to report a
  // change midway.
  const world = { now: START, mayRun: true, taken: [] as string[], answer: async () => {} };
  const tasks = new Set<{ task: () => void; time: number }>();
  const keeper = new BackupKeeper({
    last: null,
    keep: async () => {},
    mayRun: () => world.mayRun,
    now: () => world.now,
    async take(kind) {
      const record = { id: `${world.taken.length}`, captured_at: new Date(world.now).toISOString() };
      // Noted before `answer` runs, so failed tries are in the list too.
      world.taken.push(`${kind} at ${(world.now - START) / 1000}`);
      await world.answer();
      return record as BackupRecord;
    },
    later(task, delayMs) {
      const entry = { task, time: world.now + delayMs };
      tasks.add(entry);
      return () => tasks.delete(entry);
    },
  });
  /** Lets the time pass, and all that falls due in it. */
  const passTo = async (seconds: number) => {
    const end = START + seconds * 1000;
    for (;;) {
      // Picked afresh each round, the earliest first, because a task that has run may have planned
      // another within the same span.
      const [next] = [...tasks].filter(({ time }) => time <= end).sort((a, b) => a.time - b.time);
      if (!next) break;
      tasks.delete(next);
      world.now = next.time;
      next.task();
      // Lets the promises of the backup settle, so that its follow-up is planned before the next
      // task is looked for.
      await new Promise(setImmediate);
    }
    world.now = end;
  };
  return { world, keeper, passTo };
}

test('a service that has lost its backups gets one at once, whatever has failed before', async () => {
  const { world, keeper, passTo } = openKeeper();
  await passTo(60);
  keeper.lost();
  await passTo(61);
  // The loss at 60 plans a backup without delay, though no change was made.
  expect(world.taken).toEqual(['auto at 5', 'auto at 60']);
  world.answer = async () => {
    throw new Error('No network.');
  };
  keeper.changed();
  await passTo(95);
  // The failure at 91 had put the next try at 151; the first word of a loss overrides that.
  keeper.lost();
  // It is told every few seconds until there is one; the tries keep their pauses.
  await passTo(100);
  keeper.lost();
  await passTo(110);
  // The try at 95 failed as well, and the later calls are ignored because the loss is already
  // known. The next try is due at 215, two minutes after the second failure.
  expect(world.taken.slice(2)).toEqual(['auto at 91', 'auto at 95']);
});

test('compares the books after the start, then backs up half a minute after the first change', async () => {
  const { world, keeper, passTo } = openKeeper();
  expect(keeper.status).toMatchObject({ dirty: true, assumed: true, next_at: at(5), last_at: '' });
  await passTo(60);
  expect(keeper.status).toMatchObject({ dirty: false, assumed: false, next_at: '', last_at: at(5) });
  keeper.changed();
  await passTo(80);
  keeper.changed();
  // The change at 80 would be due at 110, but the earlier time of 90 stands, so steady work can't
  // push a backup ahead of itself.
  expect(keeper.status).toMatchObject({ dirty: true, assumed: false, dirty_since: at(60), next_at: at(90) });
  await passTo(500);
  expect(world.taken).toEqual(['auto at 5', 'auto at 90']);
});

test('a clock that is put back by hours holds no backup up', async () => {
  const { world, keeper, passTo } = openKeeper();
  await passTo(60);
  world.now -= 12 * 3_600_000;
  keeper.changed();
  // The rest after the first backup ended at second 5, which now lies almost twelve hours ahead,
  // yet only the usual half minute counts.
  expect(keeper.status.next_at).toBe(new Date(world.now + 30_000).toISOString());
});

test('a change made while a backup runs calls for the next one', async () => {
  const { world, keeper, passTo } = openKeeper();
  world.answer = async () => {
    if (world.taken.length === 1) keeper.changed();
    expect(keeper.status.backing_up).toBe(true);
  };
  await passTo(5);
  // The success at 5 clears only what came before it: the change made meanwhile stays, due 30
  // seconds later.
  expect(keeper.status).toMatchObject({ dirty: true, dirty_since: at(5), next_at: at(35) });
  await passTo(500);
  expect(world.taken).toEqual(['auto at 5', 'auto at 35']);
});

test('what is only being typed waits ten minutes, and goes along with the first thing that is saved', async () => {
  const { world, keeper, passTo } = openKeeper();
  await passTo(60);
  keeper.changed('drafts');
  await passTo(300);
  keeper.changed('drafts');
  // Typing on at 300 doesn't move the ten minutes that began at 60.
  expect(keeper.status).toMatchObject({ dirty: true, next_at: at(660) });
  await passTo(700);
  keeper.changed('drafts');
  keeper.changed();
  await passTo(2000);
  // The drafts of 700 alone would have waited until 1300; the saved change brings them forward to
  // 730.
  expect(world.taken).toEqual(['auto at 5', 'auto at 660', 'auto at 730']);
});

test('a backup that takes long is followed by a longer rest, though not for a shop that has been quiet', async () => {
  const { world, keeper, passTo } = openKeeper();
  world.answer = async () => {
    world.now += 10_000;
    if (world.taken.length === 1) keeper.changed();
  };
  await passTo(1000);
  keeper.changed();
  await passTo(2000);
  // The first backup runs from 5 to 15 and is followed by a rest of twenty times its 10 seconds,
  // until 215. The second one's rest is over at 425, so the change at 1000 waits just 30 seconds.
  expect(world.taken).toEqual(['auto at 5', 'auto at 215', 'auto at 1030']);
});

test('after failures it waits longer and longer, and says what went wrong', async () => {
  const { world, keeper, passTo } = openKeeper();
  world.answer = async () => {
    throw new Error('No network.');
  };
  // Tries fail at 5, 65 and 185, with pauses of one and two minutes between them; the next pause
  // is four.
  await passTo(5 + 60 + 120);
  keeper.changed();
  // The change leaves the planned try at 425 instead of bringing it forward to 215.
  expect(keeper.status).toMatchObject({ failures: 3, last_error: 'No network.', next_at: at(185 + 240) });
  await expect(keeper.backUp('manual')).rejects.toThrow('No network.');
  world.answer = async () => {};
  await keeper.backUp('manual');
  expect(keeper.status).toMatchObject({ failures: 0, last_error: '', dirty: false, next_at: '' });
});

test('whoever asks again needs no second backup of the same books, unless it is asked for by hand', async () => {
  const { world, keeper } = openKeeper();
  const [first, second] = await Promise.all([keeper.backUp('auto'), keeper.backUp('auto')]);
  // The second call waits in the queue, finds the books clean and gets the very record of the
  // first.
  expect(second).toBe(first);
  await keeper.backUp('final');
  expect(world.taken).toEqual(['auto at 0', 'final at 0']);
});

test('nothing is sent by itself while editing is paused', async () => {
  const { world, passTo } = openKeeper();
  world.mayRun = false;
  await passTo(100);
  expect(world.taken).toEqual([]);
  world.mayRun = true;
  await passTo(130);
  // While paused it looks again every 30 seconds, at 35, 65, 95 and 125, and the last of these
  // finds it allowed.
  expect(world.taken).toHaveLength(1);
});
