/*
 * Drives apiFetch with fetch replaced by the engine mock, so that tests choose the answers and
 * read the finished requests: address, headers and keepalive. Beyond single calls it checks what
 * outlasts them, such as the admin unlock, the ids of unanswered writes, the device's name and the
 * query cache. That state lives in modules which all the tests share, so beforeEach opens the same
 * writable year, and afterEach drops the unlock, the control session and the cached answers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { attachAnalytics } from '../analytics/events';
import { setControlSession } from '../control/control-account';
import { type ActiveSession, setActiveSession } from '../session/active-session';
import { adminUnlockToken, clearAdminUnlock, registerAdminPinPrompt, setAdminUnlock } from './admin-unlock';
import { setApiBase } from './api-base';
import { ApiError, unsavedMessage } from './api-error';
import { apiFetch } from './books-client';
import { DATA_CHANGED } from './data-changes';
import { YearBooks } from './open-books';
import { queryClient } from './query-cache';

const BASE = 'http://127.0.0.1:4100';
const SESSION: ActiveSession = {
  apiBaseUrl: BASE,
  headers: { 'X-Zarvo-Runtime-Secret': 'secret' },
  mode: 'managed_primary',
  storeId: 's1',
  ledgerId: 'y1',
};
/**
 * A function and not a constant, because the body of a Response can be read only once and several
 * requests meet the lock.
 */
const LOCKED = () => json(403, { message: 'The books are locked.', code: 'admin_lock_required' });

const json = (status: number, body: unknown) => new Response(JSON.stringify(body), { status });
const events: string[] = [];
const engine = vi.fn<(request: Request) => Response | Promise<Response>>();
const requests = () => engine.mock.calls.map(([request]) => request);

attachAnalytics({
  event: name => events.push(name),
  exception: () => undefined,
  identify: () => undefined,
  setGroups: () => undefined,
});

beforeEach(() => {
  setApiBase(BASE);
  setActiveSession(SESSION);
  engine.mockReset().mockImplementation(() => json(200, { ok: true }));
  // Building a real Request applies the browser's own rules to the headers and the address. As the
  // stub is async, whatever the engine throws arrives as a rejected fetch.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => engine(new Request(url, init)));
  events.length = 0;
});

afterEach(() => {
  vi.unstubAllGlobals();
  clearAdminUnlock();
  setControlSession(null);
  queryClient.clear();
});

test('a read carries the secret and only the search values that have one', async () => {
  // Zero and false are values and must reach the engine; null, undefined and the empty text are
  // left out. The path has a query already, so the rest is joined to it with "&".
  const query = { from: '2025-04-01', zero: 0, off: false, none: null, missing: undefined, empty: '' };
  expect(await apiFetch('/api/zarvo/x?a=1', { query })).toEqual({ ok: true });
  const [request] = requests();
  expect(request?.url).toBe(`${BASE}/api/zarvo/x?a=1&from=2025-04-01&zero=0&off=false`);
  expect(request?.headers.get('X-Zarvo-Runtime-Secret')).toBe('secret');
  expect(request?.headers.has('X-Zarvo-Request-ID')).toBe(false);
});

test('a write names itself and who made it, and is told to the page; a quiet one is not', async () => {
  // The "ā" lies outside Latin-1, which a header value can't carry as it is. So the actor travels
  // as Base64 of UTF-8 JSON, and the test has to rebuild the bytes before it decodes them.
  setControlSession({ token: 't', userId: 'u1', email: 'rāma@shop.in' });
  const heard = vi.fn();
  window.addEventListener(DATA_CHANGED, heard);
  await apiFetch('/api/zarvo/x', { method: 'PUT', body: { a: 1 } });
  expect(heard).toHaveBeenCalledOnce();
  await apiFetch('/api/zarvo/drafts/1', { method: 'PUT', body: {}, quiet: true });
  expect(heard).toHaveBeenCalledOnce();
  window.removeEventListener(DATA_CHANGED, heard);

  const [write, quiet] = requests();
  expect(write?.headers.get('X-Zarvo-Request-ID')).toMatch(/^[A-Za-z0-9_-]{22}$/);
  expect(write?.headers.get('Content-Type')).toBe('application/json');
  const actor = Uint8Array.from(atob(write?.headers.get('X-Zarvo-Actor') ?? ''), c => c.charCodeAt(0));
  expect(JSON.parse(new TextDecoder().decode(actor))).toEqual({
    user_id: 'u1',
    email: 'rāma@shop.in',
    device_id: '',
    device: '',
  });
  expect(quiet?.headers.has('X-Zarvo-Request-ID')).toBe(false);
});

test('requests that meet the lock ask for the PIN once and repeat under their own ids', async () => {
  // The prompt stores the token as soon as it is called, so the second request finds it there
  // without asking. Had it come while the dialog was still open, it would have shared the pending
  // answer.
  const ask = vi.fn(async () => {
    setAdminUnlock(BASE, 'open', 300);
    return 'open';
  });
  const stopAsking = registerAdminPinPrompt(ask);
  engine.mockImplementation(request =>
    request.headers.get('X-Zarvo-Admin-Unlock') === 'open' ? json(200, {}) : LOCKED(),
  );
  const change = (path: string) => apiFetch(path, { method: 'DELETE' });
  await Promise.all([change('/api/zarvo/a'), change('/api/zarvo/b')]);
  stopAsking();

  expect(ask).toHaveBeenCalledOnce();
  const ids = (path: string) =>
    requests()
      .filter(request => request.url.endsWith(path))
      .map(request => request.headers.get('X-Zarvo-Request-ID'));
  for (const path of ['/a', '/b']) {
    // Each path is sent twice, first refused with 403 and then with the unlock. One id for both
    // lets the engine take them as one change.
    expect(ids(path)).toHaveLength(2);
    expect(new Set(ids(path)).size).toBe(1);
  }
});

test('a write without an answer keeps its id when it is sent again as it was, until it has one', async () => {
  const add = (name: string) => apiFetch('/api/zarvo/items', { method: 'POST', body: { name } });
  // Only the first call is lost. Zinc differs in its body and gets an id of its own, the second
  // Urea takes up the lost id, and once that has its answer the third Urea is a new change.
  engine.mockImplementationOnce(() => Promise.reject(new TypeError('Failed to fetch')));
  await expect(add('Urea')).rejects.toMatchObject({ status: 0 });
  await add('Zinc');
  await add('Urea');
  await add('Urea');
  const [lost, other, again, next] = requests().map(({ headers }) => headers.get('X-Zarvo-Request-ID'));
  expect(again).toBe(lost);
  expect(new Set([lost, other, next]).size).toBe(3);
});

test('a cancelled PIN, a page that is leaving and a refused unlock end with the sentence', async () => {
  engine.mockImplementation(LOCKED);
  const ask = vi.fn(async () => null);
  const stopAsking = registerAdminPinPrompt(ask);
  // The refused token 'old' is dropped even though keepalive forbids the question. The next call
  // therefore starts without an unlock, asks, gets null, and ends with the first refusal instead
  // of a second sending.
  setAdminUnlock(BASE, 'old', 300);
  await expect(apiFetch('/x', { method: 'PUT', keepalive: true })).rejects.toThrow('The books are locked.');
  expect(ask).not.toHaveBeenCalled();
  expect(adminUnlockToken(BASE)).toBe('');
  await expect(apiFetch('/x', { method: 'PUT' })).rejects.toThrow('The books are locked.');
  expect(ask).toHaveBeenCalledOnce();
  stopAsking();
});

test('a request outlives its page only with a body that the browser takes', async () => {
  await apiFetch('/x', { method: 'PUT', keepalive: true, quiet: true, body: 'a'.repeat(1_000) });
  // The limit is 60,000 bytes, not characters: each "ā" takes two in UTF-8, so with its quotes
  // this body has 80,002 bytes although the text is only 40,002 long. It is still sent, but
  // without keepalive.
  await apiFetch('/x', { method: 'PUT', keepalive: true, quiet: true, body: 'ā'.repeat(40_000) });
  expect(requests().map(request => request.keepalive)).toEqual([true, false]);
});

test('a read-only copy refuses changes without asking the engine', async () => {
  // The mode is checked before anything is built or sent, so the 405 is made on the page itself.
  setActiveSession({ ...SESSION, mode: 'managed_readonly' });
  await expect(apiFetch('/x', { method: 'POST' })).rejects.toMatchObject({
    status: 405,
    message: 'This action is unavailable in a read-only snapshot',
  });
  expect(engine).not.toHaveBeenCalled();
});

test('an engine that is gone, or answers what is no JSON, gives a sentence', async () => {
  engine.mockImplementation(() => Promise.reject(new TypeError('Failed to fetch')));
  const engineGone = "Zarvo doesn't answer. Close it and open it again.";
  const change = () => apiFetch('/x', { method: 'POST' });
  await expect(apiFetch('/x')).rejects.toMatchObject({ status: 0, message: engineGone });
  await expect(change()).rejects.toThrow('look whether this was saved');
  setActiveSession({ ...SESSION, mode: 'connected_primary' });
  await expect(apiFetch('/x')).rejects.toMatchObject({ status: 0, message: 'No internet. Try again.' });
  await expect(change()).rejects.toThrow('could not confirm whether this was saved');
  // A call that succeeds would give the empty text and fail the comparison. The read gets the "Not
  // saved" prefix; the write doesn't, because nobody can say that it wasn't saved.
  const told = (work: Promise<unknown>) => work.then(() => '', unsavedMessage);
  expect(await told(apiFetch('/x'))).toBe('Not saved — No internet. Try again.');
  expect(await told(change())).toMatch(/^Zarvo could not confirm/);
  // With 200 the reading of the JSON fails in send, with 500 it fails in apiErrorFrom. Both must
  // end in the same sentence and the same doubt about a write.
  for (const status of [200, 500]) {
    engine.mockImplementation(() => new Response('<html>', { status }));
    await expect(apiFetch('/x')).rejects.toMatchObject({
      message: `Request failed (${status})`,
      unexplained: true,
    });
    await expect(change()).rejects.toThrow('could not confirm whether this was saved');
  }
  expect(events).toEqual(Array(8).fill('request_failed'));
});

test('a connection to the main device that has died ends a save, and never one on this computer', async () => {
  // This engine answers nothing and gives up only when the request's signal aborts, so a save
  // without a time limit stays pending.
  engine.mockImplementation(
    ({ signal }) => new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
  );
  const save = () => apiFetch('/x', { method: 'POST', answerWithinMs: 20 });
  const here = vi.fn();
  // The books are picked when apiFetch is called, so this save stays with this computer although
  // the session changes on the next line. It also starts first: under the same 20 ms it should
  // have ended by the time the other one does.
  void save().finally(here);
  setActiveSession({ ...SESSION, mode: 'connected_primary' });
  await expect(save()).rejects.toMatchObject({ status: 0 });
  expect(here).not.toHaveBeenCalled();
});

test('a device that was removed and added back saves under its new name', async () => {
  // Each reading of the device takes one name off the list, and a third would find none. So the
  // last save proves that the new name is remembered and not read again.
  const ids = ['old', 'new'];
  vi.stubGlobal('zarvo', { getDevice: async () => ({ id: ids.shift(), label: 'Office' }) });
  // The name is forgotten by store, so a store of its own keeps this test apart from the saves
  // made for s1.
  setActiveSession({ ...SESSION, storeId: 's2', mode: 'connected_primary' });
  const save = () => apiFetch('/x', { method: 'PUT' });
  engine.mockImplementationOnce(() => json(403, { message: 'It was removed.', code: 'DEVICE_REMOVED' }));
  await expect(save()).rejects.toThrow('It was removed.');
  await save();
  await save();
  const named = requests().map(({ headers }) => headers.get('X-Zarvo-Device-ID'));
  expect(named).toEqual(['old', 'new', 'new']);
});

test('what is typed for the main device waits while a copy of the year is read, and then goes to its books', async () => {
  setActiveSession({ ...SESSION, mode: 'connected_primary' });
  const books = new YearBooks();
  setActiveSession({ ...SESSION, mode: 'managed_readonly' });
  expect(books.isOpen).toBe(false);
  // The open session is read-only by now, but the check looks at the session of the books passed
  // in, which is still the writable one of the main device.
  await apiFetch('/api/zarvo/drafts/1', { method: 'PUT', books: books.access });
  expect(engine).toHaveBeenCalledOnce();
  // Same store and year as before, only in another mode: the books count as open again and take
  // over the new session.
  setActiveSession(SESSION);
  expect([books.isOpen, books.access.session]).toEqual([true, SESSION]);
});

test('an answer kept for one year is never served for another', async () => {
  queryClient.setQueryData(['company-info'], 'year 1');
  // The key stays the same, only the year differs. Going back finds the first answer again, so a
  // change of year hides answers and doesn't throw them away.
  setActiveSession({ ...SESSION, ledgerId: 'y2' });
  expect(queryClient.getQueryData(['company-info'])).toBeUndefined();
  setActiveSession(SESSION);
  expect(queryClient.getQueryData(['company-info'])).toBe('year 1');
});

test('a failed query is asked again once, but not for what is missing or refused for good', () => {
  // The query library passes the number of failures before this one, so 0 stands for the first
  // failure and 1 for the repeat that failed too.
  const { retry } = queryClient.getDefaultOptions().queries ?? {};
  const asksAgain = (failures: number, errorCode?: string, status = 502) =>
    typeof retry === 'function' && retry(failures, new ApiError(status, 'No answer', { errorCode }));
  expect(asksAgain(0)).toBe(true);
  expect(asksAgain(1)).toBe(false);
  expect(asksAgain(0, 'PRIMARY_ANSWER_TOO_LARGE')).toBe(false);
  expect(asksAgain(0, undefined, 404)).toBe(false);
});
