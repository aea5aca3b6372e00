/*
 * Checks how the active session and the page's runtime element become a configuration with or
 * without the right to write, which routes are blocked while editing is paused, and how the poll
 * of watchSession changes the session. The polling tests stub fetch with a queue of answers and
 * run on a fake clock, so each step forward takes the next answer and its effect is read back
 * through activeSession. The session is module state shared by the tests, so it is cleared before
 * each of them.
 */
import { QueryObserver } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { queryClient, refreshAfterPauses } from '../books/query-cache';
import { type ActiveSession, activeSession, setActiveSession } from './active-session';
import { answerLimit } from './answer-limit';
import { isReadOnlyRuntime, runtimeConfig } from './runtime-config';
import { watchSession } from './runtime-provider';
import { isRouteBlocked, isWriteOnlyRoute, nextRouteWritability } from './write-only-routes';

/**
 * Leaves `writeAllowed` out on purpose: a missing value counts as allowed, and only an explicit
 * false takes writing away.
 */
const session = (fields: Partial<ActiveSession> = {}): ActiveSession => ({
  apiBaseUrl: 'http://127.0.0.1:4100',
  headers: {},
  mode: 'managed_primary',
  storeId: 's1',
  ledgerId: 'y1',
  leaseExpiresAt: '2025-04-01T00:00:00Z',
  ...fields,
});

const describeInPage = (text: string) => {
  const element = document.createElement('script');
  element.id = 'zarvo-runtime';
  element.type = 'application/json';
  element.textContent = text;
  document.body.append(element);
};

beforeEach(() => {
  setActiveSession(null);
});

// Runs after a failed test too, so that a fake clock, a stubbed fetch or a leftover element
// doesn't reach the next one.
afterEach(() => {
  document.getElementById('zarvo-runtime')?.remove();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// Writing needs a primary mode and no explicit refusal. The permission and the read-only flag are
// both checked, since they must stay opposites.
test.each([
  [session(), true],
  [session({ writeAllowed: false }), false],
  [session({ mode: 'managed_readonly' }), false],
  [session({ mode: 'connected_primary' }), true],
  [session({ mode: 'connected_primary', writeAllowed: false }), false],
])('%o may write: %s', (open, writable) => {
  setActiveSession(open);
  const config = runtimeConfig();
  expect(config.permissions.includes('accounting.write')).toBe(writable);
  expect(isReadOnlyRuntime(config)).toBe(!writable);
});

test('a page without books shows the list of stores, which is no read-only runtime', () => {
  expect(runtimeConfig()).toEqual({ mode: 'control_launcher', permissions: [] });
  expect(isReadOnlyRuntime(runtimeConfig())).toBe(false);
});

// An unknown mode, a value that is no object and broken JSON all fall back to the launcher. In the
// last row the page claims the right to write, but the configuration still grants reading alone,
// and the empty `gstin` is left out.
test.each([
  ['{"mode":"managed_primary"}', 'control_launcher'],
  ['[]', 'control_launcher'],
  ['{bad', 'control_launcher'],
  [
    '{"mode":"snapshot_readonly","backupId":"b1","gstin":"","permissions":["accounting.write"]}',
    'snapshot_readonly',
  ],
])('the page element %s gives the mode %s', (text, mode) => {
  describeInPage(text);
  const config = runtimeConfig();
  expect(config.mode).toBe(mode);
  if (mode === 'snapshot_readonly') {
    expect(config).toEqual({ mode, backupId: 'b1', permissions: ['accounting.read'] });
  }
});

// Empty segments are dropped, so a trailing slash changes nothing. A parameter stands for exactly
// one segment: "setup/x" makes four segments, and no route of that length fits.
test.each([
  ['/transactions/quick-bill/setup', true],
  ['/transactions/quick-bill/', true],
  ['/transactions/quick-bill/setup/x', false],
  ['/accounts/abc123abc123abc/addresses/new', true],
  ['/accounts/abc123abc123abc', false],
])('%s only changes the books: %s', (pathname, writeOnly) => {
  expect(isWriteOnlyRoute(pathname)).toBe(writeOnly);
});

test('an entry under way stays when editing pauses; one opened afterwards is blocked', () => {
  const entry = '/transactions/notes/new';
  // Same path and writable before, so the state stays writable although editing is now paused.
  const paused = nextRouteWritability({ path: entry, writable: true }, entry, true);
  expect(isRouteBlocked(paused, entry, true)).toBe(false);
  // A new path doesn't inherit the right to write; opened during the pause, it starts as not
  // writable.
  const elsewhere = nextRouteWritability(paused, '/accounts/add', true);
  expect(isRouteBlocked(elsewhere, '/accounts/add', true)).toBe(true);
  expect(isRouteBlocked(elsewhere, '/accounts/', true)).toBe(false);
  // One moment of writing at this path is enough: the state turns writable, and the pause checked
  // next no longer blocks the screen.
  const again = nextRouteWritability(elsewhere, '/accounts/add', false);
  expect(isRouteBlocked(again, '/accounts/add', true)).toBe(false);
});

function watchWith(answers: (() => Promise<Response>)[]) {
  // The fake clock must be there before the watch starts, or its timers would run on the real one.
  vi.useFakeTimers();
  // Each request takes the next answer off the list. Once the list is empty every request fails,
  // which plays a dead line.
  const asked = vi.fn(() => (answers.shift() ?? (() => Promise.reject(new Error('gone'))))());
  vi.stubGlobal('fetch', asked);
  return { asked, stop: watchSession() };
}

/** Its body is there at once: reading a real one takes time that the stopped clock never gives. */
const response = (body: unknown) => Object.assign(new Response(), { json: async () => body });
const answer = (body: unknown) => async () => response(body);

test('the poll learns that the internet is gone, that another device took over, and that it is back', async () => {
  setActiveSession(session());
  const status = { ready: true, write_allowed: true, replaced: false, offline: false };
  const { asked, stop } = watchWith([
    answer(status),
    answer({ ...status, offline: true }),
    answer({ ...status, write_allowed: false, replaced: true }),
    answer(status),
  ]);
  const first = activeSession();
  // Moving the clock by nothing still lets the promises of the first request settle.
  await vi.advanceTimersByTimeAsync(0);
  // An answer that brings no news must keep the very same object, not an equal copy.
  expect(activeSession()).toBe(first);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(activeSession()).toMatchObject({ offline: true, writeAllowed: true });
  await vi.advanceTimersByTimeAsync(5_000);
  expect(activeSession()).toMatchObject({ offline: false, replaced: true, writeAllowed: false });
  await vi.advanceTimersByTimeAsync(5_000);
  expect(activeSession()).toMatchObject({ replaced: false, writeAllowed: true });
  stop();
  await vi.advanceTimersByTimeAsync(60_000);
  // Asked at 0, 5, 10 and 15 seconds; the minute after `stop` adds nothing.
  expect(asked).toHaveBeenCalledTimes(4);
});

test('a hidden page asks nothing, and is as sure of its books as before once it is shown', async () => {
  setActiveSession(session());
  const status = answer({ ready: true, write_allowed: true, replaced: false, offline: false });
  // The browser's own state can't be set, so its getter is replaced and the event is sent by hand.
  const show = (state: DocumentVisibilityState) => {
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  const { asked, stop } = watchWith([status, () => Promise.reject(new Error('not yet there')), status]);
  await vi.advanceTimersByTimeAsync(0);
  show('hidden');
  await vi.advanceTimersByTimeAsync(600_000);
  expect(asked).toHaveBeenCalledTimes(1);
  // Showing the page asks at once, before the clock moves. That request fails, yet ten minutes
  // without an answer don't count against the session, because the page was hidden and didn't ask.
  show('visible');
  expect(asked).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(0);
  expect(activeSession()?.writeAllowed).not.toBe(false);
  stop();
  // The shared clean-up restores timers and globals but not this spy on the document.
  vi.restoreAllMocks();
});

test('another device edits only while the main device holds its lease, and not without any answer', async () => {
  setActiveSession(session({ mode: 'connected_primary', apiBaseUrl: 'https://control.test/live/y1' }));
  const { asked, stop } = watchWith([
    answer({ status: 'active', lease_valid: false }),
    answer({ status: 'active', lease_valid: true }),
  ]);
  await vi.advanceTimersByTimeAsync(0);
  // The address keeps only the origin of `apiBaseUrl`; its path "/live/y1" gives way to the
  // control path with the store's id.
  expect(asked).toHaveBeenCalledWith(
    'https://control.test/api/control/stores/s1/authority',
    expect.anything(),
  );
  expect(activeSession()?.writeAllowed).toBe(false);
  // What is on the screen and could not be read, such as the company's name.
  const read = vi.fn(async () => Promise.reject(new Error('The main device is offline.')));
  // Without retries one failure is one call, which keeps the count below exact. Subscribing makes
  // the first read.
  const shown = new QueryObserver(queryClient, { queryKey: ['company'], queryFn: read, retry: false });
  onTestFinished(shown.subscribe(() => undefined));
  onTestFinished(refreshAfterPauses());
  await vi.advanceTimersByTimeAsync(5_000);
  expect(activeSession()?.writeAllowed).toBe(true);
  // Once on subscribing and once more when writing came back, as the failed read is repeated after
  // the pause.
  expect(read).toHaveBeenCalledTimes(2);
  // Asked over the line that dies now.
  const waiting = answerLimit(activeSession());
  // The last good answer came at 5 seconds and every later request fails. At 30 seconds, 25 after
  // it, writing still holds; at 40 seconds, 35 after it, writing is paused and the waiting request
  // is aborted.
  await vi.advanceTimersByTimeAsync(25_000);
  expect([activeSession()?.writeAllowed, waiting?.aborted]).toEqual([true, false]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect([activeSession()?.writeAllowed, waiting?.aborted]).toEqual([false, true]);
  expect(activeSession()?.pausedBy).toBe('line');
  stop();
});

test('an answer for a session that has changed meanwhile is dropped; a copy is never polled', async () => {
  setActiveSession(session());
  // Does nothing until fetch is called, which puts the resolver of the pending request in its
  // place.
  let answerLate = (_: Response) => {};
  const { asked, stop } = watchWith([() => new Promise(resolve => (answerLate = resolve))]);
  const next = session({ headers: { a: 'b' } });
  // Replaces the session while its request is still open. The late refusal belongs to the former
  // one and must not reach this object.
  setActiveSession(next);
  answerLate(response({ ready: true, write_allowed: false }));
  await vi.advanceTimersByTimeAsync(0);
  expect(activeSession()).toBe(next);
  stop();

  setActiveSession(session({ mode: 'managed_readonly' }));
  const stopCopy = watchSession();
  await vi.advanceTimersByTimeAsync(60_000);
  // Still the single request of the first half: a read-only copy adds none in a whole minute.
  expect(asked).toHaveBeenCalledOnce();
  stopCopy();
});
