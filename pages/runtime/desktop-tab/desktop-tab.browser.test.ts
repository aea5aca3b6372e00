/*
 * Checks in a browser how a page follows the context that the desktop gives its tab: which books
 * it shows, which opening counts, which links become tabs and when answers are asked for again.
 * The session, the account and the query cache are shared by the whole module, so each test starts
 * from `SESSION` applied afresh and ends with an empty context. The cached `kept` entry is a
 * probe: it is gone once the page has switched to other books.
 */
import type { DesktopTabContext, TabsBridge } from '@zarvo/native-contract/bridge';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { apiBase } from '../books/api-base';
import { announceDataChanged, onDataChanged } from '../books/data-changes';
import { queryClient } from '../books/query-cache';
import { controlSession } from '../control/control-account';
import { activeSession, setActiveSession } from '../session/active-session';
import { DesktopContextSequencer } from './context-sequencer';
import { applyDesktopContext } from './tab-context';
import { appLinkTarget, installTabLinks } from './tab-links';

const SESSION: LedgerSession = {
  apiBaseUrl: 'http://127.0.0.1:4100',
  headers: { 'X-Zarvo-Runtime-Secret': 'a' },
  mode: 'managed_primary',
  storeId: 's1',
  ledgerId: 'y1',
};
const ACCOUNT = { token: 't', userId: 'u1', email: 'a@b.in' };
const context = (session?: LedgerSession, fields: Partial<DesktopTabContext> = {}): DesktopTabContext => ({
  tabId: 'tab1',
  account: ACCOUNT,
  ...(session && { session }),
  ...fields,
});

beforeEach(() => {
  // Requests never settle, so no late answer or failure can alter the cache during a test.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  applyDesktopContext(context(SESSION));
  // Seeded after the context is applied, because switching to other books clears the cache.
  queryClient.setQueryData(['kept'], 1);
});

afterEach(() => {
  // With neither account nor session the year is closed, so the next test's context counts as
  // other books again.
  applyDesktopContext({ tabId: null });
  vi.unstubAllGlobals();
});

test('other books replace everything, also another backup of the same year', () => {
  // `backupId` is part of what identifies the books, so the same year with `b2` takes the path
  // that clears the cache.
  applyDesktopContext(context({ ...SESSION, backupId: 'b2' }));
  expect(queryClient.getQueryData(['kept'])).toBeUndefined();
  expect(activeSession()?.backupId).toBe('b2');
  const start = apiBase();
  applyDesktopContext(context());
  expect(activeSession()).toBeNull();
  expect(apiBase()).not.toBe(start);
});

test('new headers or another right to write keep the answers and what the page found out itself', () => {
  // `offline` is absent from the context applied next. It survives because only the headers and
  // the right to write are taken over into the open session.
  setActiveSession({ ...SESSION, offline: true });
  applyDesktopContext(
    context({ ...SESSION, headers: { 'X-Zarvo-Runtime-Secret': 'b' }, writeAllowed: false }),
  );
  expect(activeSession()).toMatchObject({
    headers: { 'X-Zarvo-Runtime-Secret': 'b' },
    writeAllowed: false,
    offline: true,
  });
  expect(queryClient.getQueryData(['kept'])).toBe(1);
});

test('the same context again changes nothing', () => {
  const before = [activeSession(), controlSession()];
  applyDesktopContext(context({ ...SESSION, headers: { ...SESSION.headers } }));
  expect([activeSession(), controlSession()]).toEqual(before);
  // `toEqual` would accept a copy; `toBe` shows that the session was not even set again.
  expect(activeSession()).toBe(before[0]);
});

test('an opening counts only while it is the latest, of the same tab and account', async () => {
  const sequencer = new DesktopContextSequencer();
  const opened = context(SESSION);
  // `meanwhile` runs inside the fetch, that is between the two checks of the ticket in `resolve`,
  // like a push that arrives while the context is being fetched.
  const resolve = (ticket: ReturnType<typeof sequencer.begin>, meanwhile = () => {}) =>
    sequencer.resolve(ticket, SESSION, async () => {
      meanwhile();
      return opened;
    });
  // A ticket begun before any context was observed has no tab and is never current.
  sequencer.observe(context());
  expect(await resolve(sequencer.begin())).toBe(opened);

  // The second `begin` raises the sequence, so the first ticket is stale before anything is
  // fetched.
  const overtaken = sequencer.begin();
  sequencer.begin();
  expect(await resolve(overtaken)).toBeNull();

  const other = { account: { ...ACCOUNT, userId: 'u2' } };
  expect(await resolve(sequencer.begin(), () => sequencer.observe(context(SESSION, other)))).toBeNull();

  // Returns to the first account; the next ticket would otherwise belong to `u2` and not match
  // what is fetched.
  sequencer.observe(context());
  const pushed = context({ ...SESSION, headers: { ...SESSION.headers } });
  // A push for the same tab and account raises only the revision. The ticket stays current, and
  // the pushed context is preferred to the fetched one as long as both name the same session.
  expect(await resolve(sequencer.begin(), () => sequencer.observe(pushed))).toBe(pushed);
  expect(await resolve(sequencer.begin(), () => sequencer.observe(context()))).toBeNull();
});

const PAGE = 'app://-/reports/?q=1';

// `#part` stays within the page, while `?q=2#part` differs in its search and so gets a tab.
// `/apiary` passes because the excluded names must end at a slash or at the end of the path.
test.each([
  ['/accounts/?q=a#b', '/accounts/?q=a#b'],
  ['app://-/accounts/', '/accounts/'],
  ['app://other/accounts/', null],
  ['https://-/accounts/', null],
  ['#part', null],
  ['/reports/?q=2#part', '/reports/?q=2#part'],
  ['/api/zarvo/x', null],
  ['/apiary', '/apiary'],
  ['/files/list.XLSX', null],
  ['/?desktopShell=1', null],
  ['mailto:a@b.in', null],
])('the link %s opens %s in a new tab', (link, target) => {
  expect(appLinkTarget(link, PAGE)).toBe(target);
});

test('Ctrl with a click opens the link in a tab of the same books; a download is left alone', async () => {
  const create = vi.fn<TabsBridge['create']>(async () => 'tab2');
  // Must precede `installTabLinks`, which installs nothing when there is no bridge.
  vi.stubGlobal('zarvoTabs', { create });
  const stop = installTabLinks();
  const link = document.createElement('a');
  link.href = '/accounts/';
  link.textContent = 'Accounts';
  document.body.append(link);
  // Keeps the plain click from leaving the test page. The tab listener runs in the capture phase
  // on the window, so it sees the event before this one marks it as prevented.
  link.addEventListener('click', event => event.preventDefault());

  await userEvent.click(link);
  expect(create).not.toHaveBeenCalled();
  await userEvent.click(link, { modifiers: ['Control'] });
  expect(create).toHaveBeenCalledWith({ url: '/accounts/', sourceTabId: 'tab1' });
  link.download = 'x';
  await userEvent.click(link, { modifiers: ['Control'] });
  expect(create).toHaveBeenCalledOnce();
  link.remove();
  stop();
});

test('a change made by another page on the same books makes this one ask again, its own only once, a hidden one later', async () => {
  vi.stubGlobal('zarvoTabs', {});
  const stop = installTabLinks();
  const asked = vi.spyOn(queryClient, 'refetchQueries');
  const otherBooks = new BroadcastChannel('zarvo-data:http://127.0.0.1:4200');
  const sameBooks = new BroadcastChannel(`zarvo-data:${SESSION.apiBaseUrl}`);

  announceDataChanged();
  await expect.poll(() => asked).toHaveBeenCalledOnce();
  // If this were heard too, the count would be above 2 at the later check.
  otherBooks.postMessage('changed');
  sameBooks.postMessage('changed');
  await expect.poll(() => asked).toHaveBeenCalledTimes(2);

  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  // Waits until the message has arrived; otherwise the unchanged count could just mean that it is
  // still under way.
  const heard = new Promise<void>(resolve => {
    const stopHearing = onDataChanged(() => {
      stopHearing();
      resolve();
    });
  });
  sameBooks.postMessage('changed');
  await heard;
  expect(asked).toHaveBeenCalledTimes(2);
  visibility.mockReturnValue('visible');
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(() => asked).toHaveBeenCalledTimes(3);

  visibility.mockRestore();
  stop();
  asked.mockRestore();
  for (const channel of [otherBooks, sameBooks]) channel.close();
});
