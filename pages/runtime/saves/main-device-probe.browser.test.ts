import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { setApiBase } from '../books/api-base';
import { apiFetch } from '../books/books-client';
import { DATA_CHANGED } from '../books/data-changes';
import { setActiveSession } from '../session/active-session';
import { mainDeviceProbe } from './main-device-probe';
import { RelayedSave } from './relayed-save';

const STORE = 'https://control.example/api/control/stores/s1';
const json = (status: number, body: unknown) =>
  new Response(JSON.stringify(body), { status, headers: { 'Content-Type': 'application/json' } });

/** The control service's live path: it hands saves on and remembers what became of each. */
class LiveServer {
  readonly requests: string[] = [];
  readonly states = new Map<string, object>();
  saves = 0;
  /**
   * A save is carried out and noted as done, yet answered with 504: the caller can learn of its
   * success only by asking for the request's state.
   */
  answer = async (request: Request): Promise<Response> => {
    const { pathname } = new URL(request.url);
    this.requests.push(`${request.method} ${pathname.replace('/api/control/stores/s1', '')}`);
    expect(request.headers.get('Authorization')).toBe('Bearer t');
    // With any other the browser asks for leave before each request.
    expect(request.cache).toBe('default');
    if (pathname.endsWith('/version')) return json(200, {});
    // The last part of the path is the request id. An id that was never noted gets an empty
    // record.
    if (request.method === 'GET') return json(200, this.states.get(pathname.split('/').at(-1) ?? '') ?? {});
    this.saves += 1;
    const body = btoa(JSON.stringify({ data: ['v1'] }));
    // The id the client sent with the save is the key under which it asks later.
    const id = request.headers.get('X-Zarvo-Request-ID') ?? '';
    // The kept answer is base64 of JSON; the test expects it decoded in the call of `done`.
    this.states.set(id, { state: 'done', status: 201, body });
    return json(504, { message: 'The main device answered too late' });
  };
}

beforeEach(() => {
  const session = { headers: { Authorization: 'Bearer t' }, storeId: 's1', ledgerId: 'y1' };
  setActiveSession({ ...session, apiBaseUrl: `${STORE}/live/y1`, mode: 'connected_primary' });
  setApiBase(`${STORE}/live/y1`);
});

afterEach(() => {
  vi.unstubAllGlobals();
  setActiveSession(null);
});

test('a save whose answer got lost on the way is found in the books and finishes the entry', async () => {
  const live = new LiveServer();
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => live.answer(new Request(url, init)));
  const heard = vi.fn();
  window.addEventListener(DATA_CHANGED, heard);
  const done = vi.fn();
  await new RelayedSave().save({
    noun: 'voucher',
    send: headers => apiFetch('/api/zarvo/accounting-vouchers', { method: 'POST', body: {}, headers }),
    done,
    report: () => undefined,
  });
  window.removeEventListener(DATA_CHANGED, heard);
  // `late` marks that the result came from the later question and not from the save's own answer.
  expect(done).toHaveBeenCalledExactlyOnceWith({ data: ['v1'] }, { late: true, outdated: false });
  // One save and one event: the entry was not sent a second time, and the change was announced
  // once.
  expect([live.saves, heard.mock.calls.length]).toEqual([1, 1]);
  // The order counts: the device is probed first, then the save goes out, and its state is asked
  // for under the same id.
  expect(live.requests).toEqual([
    'GET /live/y1/api/zarvo/version',
    'POST /live/y1/api/zarvo/accounting-vouchers',
    `GET /live-requests/y1/${[...live.states.keys()][0]}`,
  ]);
});

// A JSON message is passed on as the refusal; an HTML page with an error status counts as no
// answer.
test.each([
  [json(503, { message: 'Office is offline.' }), { refusal: 'Office is offline.' }],
  [new Response('<p>', { status: 502 }), 'no answer'],
])('a service that refuses says why, and what is in between doesn’t', async (response, heard) => {
  vi.stubGlobal('fetch', async () => response);
  expect(await mainDeviceProbe.ping()).toEqual(heard);
});

// Each case lists how long the answers take in ms, then the time that `ping` should report. After
// 4000 a second question follows and its time counts, be it 600 or 3500; after 600 there is none.
test.each([
  ['that was slow once is asked once more', [4_000, 600], 600],
  ['that is slow twice is told as it was then', [4_000, 3_500], 3_500],
  ['that is quick is asked once', [600], 600],
])('a main device %s', async (_, answers, heard) => {
  // The clock moves only when `fetch` is called, so slow answers cost the test no time.
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  onTestFinished(() => void vi.restoreAllMocks());
  const left = [...answers];
  vi.stubGlobal('fetch', async () => {
    now += left.shift() ?? 0;
    return json(200, {});
  });
  // An empty `left` proves that every listed answer was asked for. A question too many would add 0
  // ms and so report 0.
  expect([await mainDeviceProbe.ping(), left]).toEqual([heard, []]);
});

// A 404 counts as 'old' only when it comes as JSON; the same status with a page says nothing,
// hence null. The last case is 'old' despite its 200, because the address is not a store's live
// path.
test.each([
  ['a service without such checks', `${STORE}/live/y1/`, json(404, {}), 'old'],
  ['a page of something in between', `${STORE}/live/y1`, new Response('<p>', { status: 404 }), null],
  ['an answer that is no record of it', `${STORE}/live/y1`, new Response('<p>'), null],
  ['books that are not reached this way', 'http://127.0.0.1:4100', json(200, {}), 'old'],
])('%s', async (_, base, response, answer) => {
  setApiBase(base);
  vi.stubGlobal('fetch', async () => response);
  expect(await mainDeviceProbe.check('id')).toBe(answer);
});
