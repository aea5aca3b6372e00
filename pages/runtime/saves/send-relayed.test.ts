/*
 * Drives sendRelayed with a send that always rejects, so each outcome has to come from what the
 * probe's checks report. Time is a plain number that only the probe's wait moves on, so three
 * minutes of polling pass at once.
 */
import { expect, test, vi } from 'vitest';
import { ApiError } from '../books/api-error';
import type { LiveRequestAnswer, MainDeviceProbe } from './main-device-probe';
import { sendRelayed } from './send-relayed';

const lost = new ApiError(0, 'Unable to reach the server');

/**
 * Checks are handed out in order; after the last one, each further check gives `otherwise`.
 */
function road(checks: LiveRequestAnswer[], otherwise: LiveRequestAnswer = null) {
  let now = 0;
  const probe: MainDeviceProbe = {
    remote: () => true,
    ping: async () => 1,
    check: async () => checks.shift() ?? otherwise,
    device: async () => '',
    changed: vi.fn(),
    wait: async ms => {
      now += ms;
    },
  };
  const send = vi.fn<(headers: Record<string, string>) => Promise<string>>().mockRejectedValue(lost);
  return { probe, send, run: () => sendRelayed(send, probe, () => now) };
}

test('it is sent again four times at most, always under its one id', async () => {
  const { send, run } = road([], { state: 'unknown' });
  const message = 'The main device has not answered yet. Look at the bill before doing this again.';
  await expect(run()).rejects.toMatchObject({ status: 503, message });
  // The first attempt plus four resends. Later checks still say unknown, but only use up the
  // remaining time: 60 waits of 3,000 ms reach the 180,000 ms deadline.
  expect(send).toHaveBeenCalledTimes(5);
  expect(new Set(send.mock.calls.map(([headers]) => headers['X-Zarvo-Request-ID'])).size).toBe(1);
});

test('an answer without a body is a success', async () => {
  const { probe, run } = road([{ state: 'waiting' }, { state: 'done', status: 200 }]);
  expect(await run()).toBeUndefined();
  expect(probe.changed).toHaveBeenCalledOnce();
});

test.each<[string, LiveRequestAnswer, object]>([
  ['a service that cannot tell', 'old', lost],
  ['an answer without a status', { state: 'done' }, { status: 502, unexplained: true }],
  [
    'a refusal',
    { state: 'done', status: 400, body: btoa('{"message":"No HSN","code":"X"}') },
    { status: 400, message: 'No HSN', errorCode: 'X' },
  ],
])('fails with %s', async (_, answer, failure) => {
  // Each of these answers throws before the probe is told of a change. A missing status counts as
  // 0, which becomes 502.
  const { probe, run } = road([answer]);
  await expect(run()).rejects.toMatchObject(failure);
  expect(probe.changed).not.toHaveBeenCalled();
});
