/*
 * Drives `answerRelay` with a fake host whose `relay` and `printSilently` are replaced as a test
 * needs, and reads the Base64 answers back through `decodeResult`. The cases vary the path and
 * method of one POST job to reach the refusal, the failed relay and the printing of a quick bill.
 * Two tables at the end check which saves `forwardedSave` reports and how `relayWait` bounds a
 * sender's wait.
 */
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { expect, test, vi } from 'vitest';
import { FakeHost } from '../testing/fake-host';
import { answerRelay, decodeResult } from './answer-relay';
import { forwardedSave } from './forwarded-save';
import { relayWait } from './relay-request';

const JOB: RelayJob = {
  id: 'job',
  epoch: 1,
  ledger_id: 'year',
  method: 'POST',
  path: '/api/zarvo/notes',
  actor: { name: 'Ravi', device: 'Office' },
};
const YEAR = { storeId: 'store', ledgerId: 'year' };

function answerOf(value: unknown, status = 200): RelayResult {
  const body = Buffer.from(JSON.stringify(value)).toString('base64');
  return { status, content_type: 'application/json', body };
}

test('a failed read is told, a failed save is left open', async () => {
  const host = new FakeHost();
  host.relay = async () => {
    throw new Error('it took longer than 2.5 s');
  };
  const read = await answerRelay(host, { ...JOB, method: 'GET' });
  expect([read.status, decodeResult(read)]).toEqual([
    502,
    { code: 'PRIMARY_ANSWER_FAILED', message: 'The main device could not answer: it took longer than 2.5 s' },
  ]);
  await expect(answerRelay(host, JOB)).rejects.toThrow();
  // The path is checked before the host is called, so this POST gets an answer although `relay`
  // would still throw.
  const refused = await answerRelay(host, { ...JOB, path: '/api/zarvo/runtime/status' });
  expect(refused.status).toBe(403);
});

// A printer that is merely slow still yields 200, with `printed` false; only a missing or failing
// one changes the status.
test.each<[what: string, print: FakeHost['printSilently'], status: number, answer: object]>([
  ['prints it', async () => undefined, 200, { path: '/view', printer: 'Epson', printed: true }],
  ['has no silent printer', undefined, 409, { message: expect.stringContaining('Print this bill here.') }],
  [
    'fails',
    async () => {
      throw new Error('it has no paper');
    },
    502,
    { message: 'The main device could not print the bill: it has no paper' },
  ],
  [
    'is still printing',
    () => new Promise(() => undefined),
    200,
    { path: '/view', printer: 'Epson', printed: false },
  ],
])('a quick bill to print, when the main device %s', async (_what, print, status, answer) => {
  const host = new FakeHost();
  host.relay = async () => answerOf({ path: '/view', printer: 'Epson' });
  const printSilently = print && vi.fn(print);
  if (printSilently) host.printSilently = printSilently;
  // The 20 ms stand in for the usual 20 seconds, so that the print that never settles soon loses
  // the race to the timer.
  const result = await answerRelay(host, { ...JOB, path: '/api/zarvo/quick-bill/print' }, 20);
  expect([result.status, decodeResult(result)]).toEqual([status, answer]);
  if (printSilently) expect(printSilently).toHaveBeenCalledWith('/view', 'Epson');
});

test('a quick bill that fails after its sender was told that it still prints is told of here', async () => {
  const host = new FakeHost();
  host.relay = async () => answerOf({ path: '/view', printer: '' });
  // Replaced by the promise's own `reject` once printing starts, which lets the test choose the
  // moment of failure.
  let fail = (_: Error): void => undefined;
  host.printSilently = () =>
    new Promise((_, reject) => {
      fail = reject;
    });
  host.printFailedLate = vi.fn();
  // The 1 ms wait wins the race here, so the failure below comes too late for the answer and can
  // only reach `printFailedLate`.
  await answerRelay(host, { ...JOB, path: '/api/zarvo/quick-bill/print' }, 1);
  const failure = new Error('The printer did not take all pages in time.');
  fail(failure);
  await expect.poll(() => host.printFailedLate).toHaveBeenCalledExactlyOnceWith(failure);
});

// Both a kind and at least one id are needed: an empty list on a voucher path tells nothing, nor
// does `places`, though its answer holds an id.
test.each<[path: string, answer: unknown, kind: string | null, ids: string[]]>([
  ['outward-invoice?finishes_draft=x', { data: { invoiceID: 'a' } }, 'invoice', ['a']],
  ['multi-invoice/key', { data: { invoiceIDs: ['a', 'b', ''] } }, 'invoice', ['a', 'b']],
  ['inward-invoice', { invoiceID: 'a' }, 'invoice', ['a']],
  ['other-sales', { data: 'a' }, 'note', ['a']],
  ['accounting-vouchers', { data: ['a', 'b'] }, 'voucher', ['a', 'b']],
  ['accounting-vouchers', { data: [] }, null, []],
  ['places', { data: 'a' }, null, []],
])('what another device saved by %s is told', (path, answer, kind, ids) => {
  const job = { ...JOB, path: `/api/zarvo/${path}` };
  const told = forwardedSave(YEAR, job, answerOf(answer, 201));
  const actor = { name: 'Ravi', email: '', device: 'Office' };
  expect(told).toEqual(kind && { ...YEAR, kind, ids, actor });
  // A repeated answer must stay silent, or the same save would be told twice.
  expect(forwardedSave(YEAR, job, { ...answerOf(answer), repeat_of: '1' })).toBeNull();
  expect(forwardedSave(YEAR, job, answerOf(answer, 400))).toBeNull();
  expect(forwardedSave(YEAR, { ...job, method: 'PUT' }, answerOf(answer))).toBeNull();
});

// Waits are capped at 300 seconds; zero, negative and NaN count as not given and fall back to 20
// seconds.
test.each([
  [600_000, 300_000],
  [2_500, 2_500],
  [0, 20_000],
  [-1, 20_000],
  [Number.NaN, 20_000],
])('a sender who waits %s ms gives the engine %s ms', (wait_ms, allowed) => {
  expect(relayWait({ ...JOB, wait_ms })).toBe(allowed);
});
