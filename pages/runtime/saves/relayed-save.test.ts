/*
 * Drives `RelayedSave` with a scripted probe and reads back what it sent, showed and handed on.
 * Each press of the save key takes the next items from the queues of pings, checks and sends, so
 * their order has to follow the guard's own: a check first if a request is pending, then a ping,
 * then the send, then another check if the answer was lost. The request ids recorded on the way
 * show whether a repeat went out under the id of the first attempt.
 */
import { expect, test, vi } from 'vitest';
import { ApiError } from '../books/api-error';
import type { Explained, LiveRequestAnswer, MainDeviceProbe, Silence } from './main-device-probe';
import { RelayedSave } from './relayed-save';

/**
 * Stands for a send with an uncertain result: on a remote device the guard asks the probe what
 * became of it, while the errors below end the press without that check.
 */
const lost = new ApiError(502, 'Bad gateway');
/**
 * Shares its status with `offline`; the error code makes the guard put its own sentence in place
 * of this message, whereas the message of `offline` reaches the user.
 */
const notDelivered = new ApiError(503, 'Not delivered', { errorCode: 'PRIMARY_NOT_DELIVERED' });
const offline = new ApiError(503, 'The main device is off line', { errorCode: 'PRIMARY_OFFLINE' });
const refused = new ApiError(400, 'Enter the party');
const tooMany = new ApiError(429, 'Too many requests', { save: 'not-saved' });
/**
 * The body is JSON in Base64 because `relayOutcomeOf` decodes it that way; `btoa` throws on
 * characters beyond Latin-1, so keep the bodies within that range.
 */
const done = (status: number, body: unknown, more = {}): LiveRequestAnswer => ({
  state: 'done',
  status,
  body: btoa(JSON.stringify(body)),
  ...more,
});
const PENDING =
  'The main device has this entry but has not answered yet. Do not enter it again; press F3 to check.';
const UNCONFIRMED =
  'Zarvo could not confirm whether it was saved. Look for it in the bill list before entering it again.';
const NOT_SAVED = 'Not confirmed as saved. Press F3 to send it again.';

interface Road {
  remote?: boolean;
  pings?: (number | Silence | Explained)[];
  /** What the control service says, one check after the other. */
  checks?: LiveRequestAnswer[];
  /** What becomes of the entry each time that it is sent. */
  sends?: (Error | string)[];
}

/** An entry screen on a device that saves through the main device. */
function openScreen({ remote = true, pings = [], checks = [], sends = [] }: Road) {
  const waits: number[] = [];
  const probe: MainDeviceProbe = {
    remote: () => remote,
    // With no ping left, 40 ms is well under `SLOWEST_MS`, so the send goes ahead.
    ping: async () => pings.shift() ?? 40,
    // A used-up queue gives null, which counts as unconfirmed and blocks a repeat; a test that
    // expects a second send needs a check scripted for it.
    check: async () => checks.shift() ?? null,
    device: async () => 'device',
    changed: vi.fn(),
    // Records the delay and returns at once, so the whole watch runs without real waiting.
    wait: async ms => void waits.push(ms),
  };
  const guard = new RelayedSave(probe, () => 'F3');
  const ids: (string | undefined)[] = [];
  const finished: unknown[] = [];
  const reported: string[] = [];
  const outdated: boolean[] = [];
  const prepare = vi.fn(async () => undefined);
  // Kept in an object so that a test can change the entry between presses; the guard reads it
  // through `entry` at each send and again when it settles a late save.
  const screen = { entry: '5 units' };
  const press = () =>
    guard
      .save({
        noun: 'bill',
        entry: () => screen.entry,
        prepare,
        send: async headers => {
          ids.push(headers['X-Zarvo-Request-ID']);
          const outcome = sends.shift() ?? 'saved';
          if (outcome instanceof Error) throw outcome;
          return outcome;
        },
        done: (answer, saved) => {
          finished.push([answer, saved.late]);
          outdated.push(saved.outdated);
        },
        report: message => reported.push(message),
      })
      .then(
        () => '',
        (error: Error) => error.message,
      );
  return { guard, press, ids, finished, outdated, screen, reported, prepare, probe, waits };
}

// The guard passes empty headers here, hence the undefined ids, and lets the error through without
// checking on the request.
test('on the main device itself the save is sent as it is', async () => {
  const { press, ids, finished, probe } = openScreen({ remote: false, sends: [lost, 'saved'] });
  expect([await press(), await press()]).toEqual(['Bad gateway', '']);
  expect([ids, finished]).toEqual([[undefined, undefined], [['saved', false]]]);
  expect(probe.changed).not.toHaveBeenCalled();
});

test.each<[number | Silence | Explained, string]>([
  [3_001, 'The main device is not answering quickly (took 3 s).'],
  [3_456, 'The main device is not answering quickly (took 3.5 s).'],
  ['no answer', 'The main device is not answering quickly (did not answer).'],
  ['no line', 'No internet on this computer.'],
  [{ refusal: 'Office is offline.' }, 'Office is offline.'],
])('nothing is sent to a main device that needs %o ms', async (ms, why) => {
  // The scripted ping stands in for the real one with its second try, so a single slow value is
  // enough. Seconds are rounded to one decimal: 3,456 ms gives 35 tenths, shown as 3.5 s, and
  // 3,001 ms shows as 3 s though it is over the limit.
  const { press, ids } = openScreen({ pings: [ms] });
  expect(await press()).toContain(`${why} Nothing was sent; the entry is still here.`);
  expect(ids).toEqual([]);
});

/** The messages of two presses, and whether the second went out under the id of the first. */
test.each<[string, Road, string[], 'same id' | 'new id' | 'sent once']>([
  [
    'never delivered',
    { sends: [notDelivered] },
    ['Nothing was saved. Press F3 to send it again.', ''],
    'new id',
  ],
  ['off line', { sends: [offline] }, ['The main device is off line', ''], 'new id'],
  ['refused', { sends: [refused] }, ['Enter the party', ''], 'new id'],
  ['refused by the service', { sends: [tooMany] }, ['Too many requests', ''], 'new id'],
  [
    'unknown there',
    { sends: [lost], checks: [{ state: 'unknown' }, { state: 'unknown' }] },
    [NOT_SAVED, ''],
    'same id',
  ],
  [
    'met while editing was paused',
    { sends: [lost], checks: [done(403, { code: 'EDITING_PAUSED' }), { state: 'unknown' }] },
    [NOT_SAVED, ''],
    'same id',
  ],
  [
    'failed there',
    { sends: [lost], checks: [done(400, { error: { message: 'No stock' } })] },
    ['No stock', ''],
    'new id',
  ],
  ['saved there', { sends: [lost], checks: [done(201, 'late')] }, ['', ''], 'new id'],
  ['unconfirmed by an old service', { sends: [lost], checks: ['old', 'old'] }, [UNCONFIRMED, ''], 'same id'],
])('a save that was %s', async (_, road, messages, repeat) => {
  const { press, ids } = openScreen(road);
  // The second press starts only once the first has ended. For "unknown there", the first check
  // follows the lost send and the second opens the next press, which may then repeat the id. An
  // "old" answer blocks once; after the user has been told, the next press goes through.
  expect([await press(), await press()]).toEqual(messages);
  expect(ids[1] === ids[0] ? 'same id' : 'new id').toBe(repeat);
});

test('a repeat that is not delivered keeps its id', async () => {
  const { press, ids, prepare } = openScreen({
    sends: [lost, notDelivered],
    checks: [{ state: 'unknown' }, { state: 'unknown' }, { state: 'unknown' }],
  });
  expect([await press(), await press(), await press()]).toEqual([NOT_SAVED, NOT_SAVED, '']);
  // Three sends share one id: "not delivered" speaks only for the repeat, and the first attempt
  // may still turn up. `prepare` runs only for a new entry, hence once.
  expect(new Set(ids).size).toBe(1);
  expect(prepare).toHaveBeenCalledOnce();
});

test.each<[string, ApiError, 'same id' | 'new id']>([
  ['the service', tooMany, 'same id'],
  ['the books', new ApiError(507, 'The disk is full', { save: 'answered' }), 'new id'],
])('a repeat that %s refuse goes on under its id until the books have spoken', async (_, refusal, third) => {
  const { press, ids } = openScreen({
    sends: [lost, refusal],
    checks: [{ state: 'unknown' }, { state: 'unknown' }, { state: 'unknown' }],
  });
  expect([await press(), await press(), await press()]).toEqual([NOT_SAVED, refusal.message, '']);
  expect(ids[1]).toBe(ids[0]);
  // A "not-saved" error on a repeat keeps the pending id, but an error that counts as answered
  // clears it, so the third press starts afresh and leaves its scripted check unused.
  expect(ids[2] === ids[0] ? 'same id' : 'new id').toBe(third);
});

test('a late answer finishes the entry while the screen waits', async () => {
  const { press, finished, probe, waits, guard } = openScreen({
    sends: [lost],
    checks: [{ state: 'waiting' }, { state: 'working' }, done(201, { data: ['v1'] })],
  });
  expect(await press()).toBe(PENDING);
  // Polled because the watch runs on after `save` has failed. "working" gives the same sentence as
  // "waiting", so nothing new is reported before the third check settles the entry.
  await expect.poll(() => finished).toEqual([[{ data: ['v1'] }, true]]);
  expect([waits, guard.pendingRequest]).toEqual([[2_000, 4_000], undefined]);
  expect(probe.changed).toHaveBeenCalledOnce();
});

const unknown = { state: 'unknown' };

/** The user changes the entry after a save that had no answer, and presses the key once more. */
test.each<[string, Road, boolean]>([
  ['had taken it', { sends: [lost], checks: [unknown, done(201, 'first')] }, true],
  [
    'had taken it, which only they knew',
    { sends: [lost], checks: [unknown, unknown, done(201, 'first', { repeat_of: '7' })] },
    true,
  ],
  ['had never seen it', { sends: [lost], checks: [unknown, unknown, done(201, 'second')] }, false],
  [
    'took the second one, and that answer was late too',
    { sends: [lost, lost], checks: [unknown, unknown, done(201, 'second')] },
    false,
  ],
])('whether an entry is saved as it stands on the screen: the books %s', async (_, road, isOutdated) => {
  // Where the second press sends, the guard holds both versions, "5 units" and "50 units". An
  // answer marked as a repeat means that the books took the first, so the screen is ahead of them;
  // without the mark they took the last one sent. In the first row the check settles the save
  // before anything more is sent.
  const { press, screen, outdated } = openScreen(road);
  await press();
  screen.entry = '50 units';
  expect([await press(), outdated]).toEqual(['', [isOutdated]]);
});

test('while nobody can tell, nothing is sent again and each new message is told once', async () => {
  const { press, ids, reported, waits } = openScreen({
    sends: [lost],
    checks: [null, { state: 'waiting' }, { state: 'waiting' }, null, null],
  });
  expect(await press()).toBe(UNCONFIRMED);
  await expect.poll(() => waits).toHaveLength(4);
  // Four watch checks give pending, pending, unconfirmed, unconfirmed; only a change from the last
  // message told is reported, which leaves two.
  await expect.poll(() => reported).toEqual([PENDING, UNCONFIRMED]);
  expect([await press(), ids.length]).toEqual([UNCONFIRMED, 1]);
});

test('after the screen has closed, a late answer changes nothing', async () => {
  const { press, guard, finished, waits } = openScreen({
    sends: [lost],
    checks: [{ state: 'waiting' }, done(201, 'late')],
  });
  const pressed = press();
  await expect.poll(() => waits).toHaveLength(0);
  // Disposing raises the generation, so the comparison after the next check or wait returns before
  // `done` is reached.
  guard.dispose();
  await pressed;
  expect(finished).toEqual([]);
});
