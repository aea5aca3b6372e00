/*
 * Follows single requests through a YearRelay, from send over take to answer, and checks what
 * stateOf and the change log tell on the way. The helpers of openRelay play both sides: send is
 * another device, take is the main device asking for work. Time is faked, so that each wait in
 * RELAY_WAITS can be run out exactly. The order of the calls matters throughout, since a take both
 * confirms the last job and asks for the next.
 */
import { MAIN_DEVICE_MOVED } from '@zarvo/native-contract/dated-tables';
import type { RelayResult } from '@zarvo/native-contract/relay-job';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RELAY_WAITS, YearRelay } from './year-relay';

const ANSWER: RelayResult = { status: 201, content_type: 'application/json', body: 'e30=' };
const DONE = { state: 'done', ...ANSWER };

// The clock of performance.now has to be faked along with the timers, because isServed measures
// the silence of the main device with it.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function openRelay() {
  // Without a room of its own choosing the relay gets a fresh one, so no other test's requests can
  // make it give way.
  const relay = new YearRelay(RELAY_WAITS, performance.now());
  // The job id and the request id differ on purpose of the lookup: answer and got go by the first,
  // stateOf by the second.
  const send = (id: string, more: { epoch?: number; method?: string; body?: string } = {}) =>
    relay.send({
      id,
      request_id: `request-${id}`,
      epoch: 1,
      ledger_id: 'year',
      method: 'POST',
      path: '/api/zarvo/notes',
      wait_ms: 60_000,
      ...more,
    });
  const take = async (got = '', hungUp = new AbortController().signal) =>
    (await relay.take({ epoch: 1, got }, hungUp))?.id ?? null;
  const state = (id: string) => relay.stateOf(`request-${id}`, 1).state;
  return { relay, send, take, state };
}

test('a save goes to the main device and comes back, whichever of them asks first', async () => {
  const { relay, send, take, state } = openRelay();
  // This poll finds nothing and stays open; the send below then hands its job straight to it.
  const early = take();
  const first = send('a');
  expect(await early).toBe('a');
  expect(state('a')).toBe('working');
  expect(relay.answer('a', ANSWER)).toBe(true);
  expect(await first).toEqual({ kind: 'answered', result: ANSWER });

  const second = send('b');
  expect(state('b')).toBe('waiting');
  expect(await take('a')).toBe('b');
  relay.answer('b', ANSWER);
  expect(await second).toMatchObject({ kind: 'answered' });
  // The job is no longer under way, so this true comes from the kept answers. A main device that
  // repeats itself gets no error.
  expect(relay.answer('b', ANSWER)).toBe(true);
  expect(relay.answer('c', ANSWER)).toBe(false);
  vi.advanceTimersByTime(3_600_000);
  send('c');
  expect(relay.stateOf('request-b', 1)).toEqual(DONE);
});

test('a request that the main device doesn’t fetch is withdrawn, and never handed out after that', async () => {
  const { send, take, state } = openRelay();
  const closed = new AbortController();
  const asking = take('', closed.signal);
  // The poll has to end here, or the next request would be handed to a connection that is gone.
  closed.abort();
  expect(await asking).toBeNull();
  const sent = send('a');
  vi.advanceTimersByTime(RELAY_WAITS.deliveryMs);
  expect(await sent).toEqual({ kind: 'withdrawn' });
  expect(state('a')).toBe('unknown');
  const next = take();
  vi.advanceTimersByTime(RELAY_WAITS.pollMs);
  expect(await next).toBeNull();
});

test('a job whose way to the main device broke is given again first, until its sender may send anew', async () => {
  const { relay, send, take, state } = openRelay();
  const lost = send('a');
  void send('b');
  expect(await take()).toBe('a');
  // Any other name than 'a' means that the job never came, so it is given again ahead of 'b',
  // which waits.
  expect(await take('earlier')).toBe('a');
  expect(await take('a')).toBe('b');
  // Here 'a' is the outdated name: 'b' was handed out last and isn't confirmed yet.
  expect(await take('a')).toBe('b');
  relay.answer('b', ANSWER);

  // The main device got "a", but was closed then.
  vi.advanceTimersByTime(60_000 + RELAY_WAITS.answerMs);
  expect(await lost).toEqual({ kind: 'unanswered' });
  // The sender has given up after 60 + 10 s, but the job stays listed for another 10 s. A send
  // with the same request id would still join it and get 'unanswered'.
  expect(state('a')).toBe('working');
  vi.advanceTimersByTime(RELAY_WAITS.lostMs);
  expect(state('a')).toBe('unknown');
  const again = send('a');
  expect(await take('b')).toBe('a');
  relay.answer('a', ANSWER);
  expect(await again).toMatchObject({ kind: 'answered' });
});

test('a save sent twice while it is under way is one job; another main device gets none of the old ones', async () => {
  const { relay, send, take } = openRelay();
  // The second call finds the first by request id and epoch and returns the same promise, so one
  // take and one answer serve both.
  const both = [send('a'), send('a')];
  expect(await take()).toBe('a');
  relay.answer('a', ANSWER);
  expect(await Promise.all(both)).toEqual(Array(2).fill({ kind: 'answered', result: ANSWER }));
  void send('b');
  void send('c', { epoch: 2 });
  // The older 'b' is passed over because its epoch is 1; it stays in the queue until its delivery
  // time runs out.
  expect((await relay.take({ epoch: 2, got: 'a' }, new AbortController().signal))?.id).toBe('c');
});

test('nobody here holds what a request says once the main device has it', async () => {
  const { relay, send } = openRelay();
  void send('a', { body: 'e30=' });
  const hungUp = new AbortController().signal;
  const job = await relay.take({ epoch: 1, got: '' }, hungUp);
  expect(job).toHaveProperty('body', 'e30=');
  // The body is deleted from the very object that was handed out, and before take returns its
  // promise, so the check needs no await.
  void relay.take({ epoch: 1, got: 'a' }, hungUp);
  expect(job).not.toHaveProperty('body');
});

test('a main device is there while it asks or works', async () => {
  const { relay, send, take } = openRelay();
  const asking = take();
  const saving = send('a');
  await asking;
  // 40 s is beyond quietMs (30 s) but short of the 70 s after which the job is given up: only the
  // job in hand keeps the year served.
  vi.advanceTimersByTime(40_000);
  expect(relay.isServed).toBe(true);
  relay.answer('a', ANSWER);
  await saving;
  expect(relay.isServed).toBe(false);

  // Pages that could read nothing meanwhile ask again.
  const heard = relay.changes.next(0, 60_000);
  // The year isn't served at this moment, which is why take adds the news that wakes the waiting
  // page.
  void take();
  expect(await heard).toMatchObject({ tables: [MAIN_DEVICE_MOVED] });
});

test('others hear at once that the main device closes, and that it is back', async () => {
  const { relay, send, take } = openRelay();
  relay.hear({ at: 5, tables: ['items'] });
  const asking = take();
  const sent = send('a');
  await asking;
  const waiting = send('b');
  // Only 'b' is withdrawn. The main device may be working on 'a', which therefore stays open and
  // can still be answered below.
  relay.close();
  expect(await waiting).toEqual({ kind: 'withdrawn' });
  expect(relay.isServed).toBe(false);
  const closed = await relay.changes.next(5, 1);
  expect(closed).toMatchObject({ tables: [MAIN_DEVICE_MOVED] });

  const back = relay.changes.next(closed?.at ?? 0, 60_000);
  // The news moves from 5.001 to 5.002, past what the page has seen. As 'a' was never confirmed,
  // this take is given it again.
  void take();
  expect(await back).toMatchObject({ tables: [MAIN_DEVICE_MOVED] });
  expect(relay.isServed).toBe(true);
  relay.answer('a', ANSWER);
  await sent;
  // The main device has gone on counting from its own last change.
  const since = relay.changes.at;
  // The relay's own steps have only reached about 5.002, so the main device's next whole number,
  // 6, still counts as new.
  relay.hear({ at: 6, tables: ['items'] });
  expect(await relay.changes.next(since, 1)).toMatchObject({ tables: ['items'] });
});

test('nothing counts as saved that only earlier books have taken', async () => {
  const { relay, send, take } = openRelay();
  const save = async (id: string) => {
    void send(id);
    expect(await take()).toBe(id);
    relay.answer(id, ANSWER);
    return relay.stateOf(`request-${id}`, 1);
  };
  relay.hear({ at: 5, tables: [], books: 'first' });
  expect(await save('a')).toEqual(DONE);
  // Answers are looked up by epoch, too: what was done under epoch 1 says nothing to a main device
  // of epoch 2.
  expect(relay.stateOf('request-a', 2)).toEqual({ state: 'unknown' });
  relay.hear({ at: 6, tables: ['items'], books: 'first' });
  expect(relay.stateOf('request-a', 1)).toEqual(DONE);
  // Another name for the books makes hear forget the kept answers, even though the epoch is the
  // same and no table is listed.
  relay.hear({ at: 7, tables: [], books: 'restored' });
  expect(relay.stateOf('request-a', 1)).toEqual({ state: 'unknown' });
  expect(await save('b')).toEqual(DONE);
});
