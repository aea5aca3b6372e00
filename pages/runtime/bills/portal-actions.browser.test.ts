/*
 * Runs the portal calls down to a stubbed fetch and checks both ends: the headers that go out and
 * the usage event that comes of the answer. Analytics is attached once for the whole module and
 * fills one shared list, so each test must leave that list and the control session empty for the
 * next.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { attachAnalytics, type Properties } from '../analytics/events';
import { setControlSession } from '../control/control-account';
import { cancelAtIrp, generateIrn } from './portal-actions';

const events: Properties[] = [];
const portal = vi.fn<(request: Request) => Response>();

attachAnalytics({
  event: (name, properties) => void (name === 'gst_portal' && events.push(properties)),
  exception: () => undefined,
  identify: () => undefined,
  setGroups: () => undefined,
});

afterEach(() => {
  vi.unstubAllGlobals();
  setControlSession(null);
  events.length = 0;
});

function answer(status: number, body: object) {
  // The reset drops earlier calls, so lastCall belongs to the present test.
  portal.mockReset().mockImplementation(() => Response.json(body, { status }));
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => portal(new Request(url, init)));
}

test('what the books had done already under this request is a success', async () => {
  setControlSession({ token: 'token', userId: 'u', email: 'e' });
  answer(409, { message: 'This was saved already.', code: 'REQUEST_ALREADY_DONE' });
  await generateIrn('bill');
  expect(portal.mock.lastCall?.[0].headers.get('X-Zarvo-Control-Token')).toBe('token');
  expect(events).toMatchObject([{ action: 'einvoice', ok: true }]);
});

test('a refusal reaches the screen, and its reasons the usage statistics', async () => {
  // Qty has no message, so its reason ends after the colon, as 'Qty: ', instead of being left out.
  answer(400, { message: 'The portal refused', data: { HsnCd: { message: 'HSN is wrong' }, Qty: {} } });
  await expect(cancelAtIrp('bill', 'ewb', { reason: 'other', remark: '' })).rejects.toThrow('refused');
  expect(portal.mock.lastCall?.[0].headers.has('X-Zarvo-Control-Token')).toBe(false);
  expect(events).toMatchObject([
    {
      action: 'cancel_eway_bill',
      reason: 'other',
      ok: false,
      status: 400,
      reasons: ['HsnCd: HSN is wrong', 'Qty: '],
    },
  ]);
});
