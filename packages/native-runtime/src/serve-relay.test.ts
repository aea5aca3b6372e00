/*
 * Runs serveRelay against a scripted control service under a fake clock. A test hands serve() the
 * answers to successive questions, moves the clock, and compares what was asked, posted and told.
 * Jobs stay open until finish() settles them, so the test decides how many are in progress. The
 * loop starts inside serve(), and its first question is asked before serve() returns.
 */
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { RequestFailure } from '@zarvo/service/request-failure';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeHost } from '../testing/fake-host';
import type { ControlCall } from './native-host';
import { serveRelay } from './serve-relay';

const RESULT = { status: 201, content_type: 'application/json', body: 'e30=' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A control service that has these answers to the main device's questions, and then nothing to say. */
function serve(answers: (Partial<RelayJob> | Error | null)[]) {
  const host = new FakeHost();
  const asked: string[] = [];
  const posted: string[] = [];
  const running = new Map<string, (result: RelayResult) => void>();
  const ended = new AbortController();
  const refusals: Error[] = [];
  host.control = async (route: string, { method = 'GET' }: ControlCall = {}) => {
    const url = new URL(route, 'http://control');
    if (method === 'POST') {
      posted.push(url.pathname.split('/').at(-1) ?? '');
      // Each post uses up one queued refusal; with none left the post succeeds.
      const refusal = refusals.shift();
      if (refusal) throw refusal;
      return null as never;
    }
    asked.push(url.searchParams.get('got') ?? '');
    const answer = answers.shift();
    // Undefined means the list has run out, whereas null is a planned "no job". This promise never
    // settles, so the loop rests here instead of asking again every 50 ms and lengthening `asked`.
    if (answer === undefined) return new Promise<never>(() => undefined);
    if (answer instanceof Error) throw answer;
    const usual = { epoch: 1, ledger_id: 'year', method: 'POST', path: '/api/zarvo/notes' };
    // The defaults match the year served below, so a job is taken unless a test overrides a field.
    return (answer && { ...usual, ...answer }) as never;
  };
  host.relay = job => new Promise(resolve => running.set(job.id, resolve));
  const answered = vi.fn();
  const year = { storeId: 'store', ledgerId: 'year', epoch: 1 };
  void serveRelay(host, year, ended.signal, answered);
  return {
    asked,
    posted,
    refusals,
    answered,
    running,
    finish: async (id: string) => {
      running.get(id)?.(RESULT);
      // Moves no time, but lets the promises from the relay to the post run on.
      await vi.advanceTimersByTimeAsync(0);
    },
    end: () => ended.abort(),
  };
}

test('names the job that came last, goes on after a failure, and leaves what is for another epoch', async () => {
  const { asked, running } = serve([
    { id: 'a' },
    null,
    new RequestFailure('No service', 0),
    { id: 'b', epoch: 2 },
    { id: 'c' },
  ]);
  // The null clears the remembered id and costs 50 ms; the failure then costs 2000 ms, so the
  // fourth question comes at 2050, within the 2060 reached below.
  await vi.advanceTimersByTimeAsync(60);
  expect(asked).toEqual(['', 'a', '']);
  await vi.advanceTimersByTimeAsync(2000);
  expect(asked).toEqual(['', 'a', '', '', 'b', 'c']);
  expect([...running.keys()]).toEqual(['a', 'c']);
});

test('works on four requests at once, and on bills to print beside them', async () => {
  const print = { id: 'print', path: '/api/zarvo/quick-bill/print' };
  const { asked, finish } = serve([print, ...['a', 'b', 'c', 'd', 'e'].map(id => ({ id }))]);
  await vi.advanceTimersByTimeAsync(0);
  // The print takes no place, so a to d fill all four and e isn't asked for until b ends.
  expect(asked).toEqual(['', 'print', 'a', 'b', 'c']);
  await finish('b');
  expect(asked.slice(5)).toEqual(['d']);
});

test('an answer is posted until it arrives or is refused, and told here all the same', async () => {
  const { posted, refusals, finish, answered, end } = serve([{ id: 'a' }, { id: 'b' }, { id: 'c' }]);
  await vi.advanceTimersByTimeAsync(0);
  refusals.push(new RequestFailure('Busy', 503), new RequestFailure('Nobody waits', 404));
  await finish('a');
  expect(answered).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1000);
  expect(posted).toEqual(['a', 'a']);
  expect(answered).toHaveBeenCalledTimes(1);

  refusals.push(...Array(9).fill(new RequestFailure('No service', 0)));
  await finish('b');
  await vi.advanceTimersByTimeAsync(60_000);
  // One attempt at once and one after each pause, at 0, 1, 3, 7 and 15 seconds; then it gives up.
  expect(posted.slice(2)).toEqual(Array(5).fill('b'));
  end();
  await finish('c');
  expect(posted).toHaveLength(7);
  expect(answered).toHaveBeenCalledTimes(3);
});
