/*
 * Checks how two relays that share one small RelayRoom divide its memory, for kept answers as well
 * as for waiting requests. Both come from openShops and join the same room, so that filling one
 * can cost the other its place. Timers are real: a withdrawal expected here comes from the room at
 * once, long before deliveryMs runs out.
 */
import { expect, test } from 'vitest';
import { RelayRoom } from './relay-room';
import { RELAY_WAITS, YearRelay } from './year-relay';

/** The years of two shops on one service with little memory. */
function openShops() {
  const room = new RelayRoom({ answerCharacters: 3_000, requestCharacters: 100 });
  const open = () => {
    const relay = new YearRelay(RELAY_WAITS, performance.now(), room);
    const send = (id: string, length = 0) =>
      relay.send({
        ...{ id, request_id: id, epoch: 1, ledger_id: 'year', method: 'POST', path: '/', wait_ms: 1 },
        body: 'x'.repeat(length),
      });
    const answer = async (id: string, length: number) => {
      const sent = send(id);
      await relay.take({ epoch: 1, got: '' }, new AbortController().signal);
      relay.answer(id, { status: 200, content_type: 'text/plain', body: 'x'.repeat(length) });
      await sent;
    };
    const state = (id: string) => relay.stateOf(id, 1).state;
    return { relay, send, answer, state };
  };
  return { greedy: open(), modest: open() };
}

test('the oldest answers of whoever keeps most are forgotten for all others', async () => {
  const { greedy, modest } = openShops();
  await modest.answer('save', 100);
  for (const id of ['a', 'b', 'c']) await greedy.answer(id, 500);
  expect(['a', 'b', 'c'].map(greedy.state)).toEqual(['unknown', 'done', 'done']);
  expect(modest.state('save')).toBe('done');
});

test('an answer that is longer than any save’s is handed on and not kept', async () => {
  const { relay, answer, state } = openShops().greedy;
  // That this returns at all shows that the sender got the answer, since the helper awaits its
  // outcome.
  await answer('long', 1_000_001);
  expect([state('long'), relay.answers.characters]).toEqual(['unknown', 0]);
});

test('whoever has most requests waiting gives way to another shop, and not the other way round', async () => {
  const { greedy, modest } = openShops();
  const first = greedy.send('a', 50);
  void greedy.send('b', 40);
  // Now 50 + 40 + 30 = 120 exceeds 100. Greedy holds 90, so its oldest request gives way and 70
  // remain.
  void modest.send('save', 30);
  expect(await first).toEqual({ kind: 'withdrawn' });
  // 40 + 30 + 60 = 130 is too much again, but greedy is the largest itself, so its new request is
  // turned away instead.
  expect(await greedy.send('c', 60)).toEqual({ kind: 'withdrawn' });
  expect([greedy.state('b'), modest.state('save')]).toEqual(['waiting', 'waiting']);
});

test('a request that was handed out and not confirmed gives way, too, but may have arrived', async () => {
  const { greedy, modest } = openShops();
  const sent = greedy.send('a', 90);
  await greedy.relay.take({ epoch: 1, got: '' }, new AbortController().signal);
  // The 90 handed out still count until a later take confirms them: 90 + 20 = 110.
  void modest.send('save', 20);
  expect(greedy.state('a')).toBe('unknown');
  expect(await sent).toEqual({ kind: 'unanswered' });
  expect(modest.state('save')).toBe('waiting');
});
