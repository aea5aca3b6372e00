/*
 * Runs the whole page in a browser against a stubbed host and checks how StartGate connects,
 * fails, and opens again the year a tab had. The stubs stand in for the two bridges: getContext
 * and openLedger answer as each test says, and push lets a test send a context of its own accord,
 * as the host would. What the tests look at is the text on screen, the active session and the
 * router's address. The context is shared by the module and outlives a test, so it is cleared
 * after each one.
 */
import { createMemoryHistory } from '@tanstack/react-router';
import type { DesktopTabContext, HostBridge, TabsBridge } from '@zarvo/native-contract/bridge';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { applyDesktopContext, getDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { activeSession } from '~/runtime/session/active-session';
import { createAppRouter } from '../router';
import { ShellDocument } from '../shell-document';

const ACCOUNT = { token: 't', userId: 'u1', email: 'a@b.in' };
const LEDGER = { storeId: 's1', ledgerId: 'y1', mode: 'local' } as const;
/**
 * The default is LEDGER's own year, so session() is the year to be opened again, while
 * session('y2') is another year of the same store.
 */
const session = (ledgerId = 'y1'): LedgerSession => ({
  apiBaseUrl: 'http://127.0.0.1:4100',
  headers: {},
  mode: 'managed_primary',
  storeId: 's1',
  ledgerId,
});
/**
 * Without further fields this is an account with no year open and none to open again, which leads
 * to the launcher.
 */
const context = (fields: Partial<DesktopTabContext>): DesktopTabContext => ({
  tabId: 'tab1',
  account: ACCOUNT,
  ...fields,
});
/**
 * An account and a year to restore, but no session: useReopenedYear acts on nothing else.
 */
const RESTORING = context({ restore: { ledger: LEDGER, url: '/stock/items?q=urea' } });

const getContext = vi.fn<TabsBridge['getContext']>();
const openLedger = vi.fn<HostBridge['openLedger']>();
const getDevice = vi.fn();
/**
 * Does nothing until the page subscribes through onContext, which puts the page's listener here.
 */
let push = (_: DesktopTabContext) => {};

beforeEach(() => {
  // Set before every test, since the last one changes the answer to null.
  getDevice.mockResolvedValue({ id: 'device', label: 'Counter' });
  // Drops answers queued with the Once methods as well, so that none is left over for the next
  // test.
  getContext.mockReset();
  openLedger.mockReset();
  // Requests stay pending forever, so no screen fails or fills while the gate is being watched.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  vi.stubGlobal('zarvo', {
    openLedger,
    getDevice,
    getEnvironment: async () => ({}),
    onOperationProgress: () => () => undefined,
  });
  vi.stubGlobal('zarvoTabs', {
    getContext,
    update: async () => undefined,
    onContext: (listener: typeof push) => {
      push = listener;
      return () => undefined;
    },
  });
});

afterEach(() => {
  applyDesktopContext({ tabId: null });
  vi.unstubAllGlobals();
});

async function openPage() {
  const router = createAppRouter(createMemoryHistory());
  const screen = await render(<ShellDocument router={router} />);
  return { router, screen };
}

// The request is still open when the push comes, and its answer arrives last. The two sessions
// differ only in ledgerId, which shows whose context was kept.
test('a context pushed while the page asks for one wins', async () => {
  let answer = (_: DesktopTabContext) => {};
  getContext.mockReturnValue(new Promise(resolve => (answer = resolve)));
  const { screen } = await openPage();
  await expect.element(screen.getByRole('status')).toHaveTextContent('Opening Zarvo');
  push(context({ session: session('pushed') }));
  answer(context({ session: session('asked') }));
  await expect.element(screen.getByRole('navigation', { name: 'Main menu' })).toBeVisible();
  expect(activeSession()?.ledgerId).toBe('pushed');
});

test('a host that does not answer gives its reason and another try', async () => {
  getContext.mockRejectedValueOnce(new Error('This tab is no longer open')).mockResolvedValue(context({}));
  const { screen } = await openPage();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Unable to start the device connection: This tab is no longer open');
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  await expect.element(screen.getByText(ACCOUNT.email)).toBeVisible();
});

// The first answer has the year to restore, and the later one the session that is there once
// openLedger is done.
test('the year that the tab had opens again, where the tab stood', async () => {
  getContext.mockResolvedValueOnce(RESTORING).mockResolvedValue(context({ session: session() }));
  openLedger.mockResolvedValue(session());
  const { router } = await openPage();
  await expect.poll(() => router.state.location.href).toBe('/stock/items?q=urea');
  expect(openLedger).toHaveBeenCalledExactlyOnceWith(LEDGER);
  expect(activeSession()?.ledgerId).toBe('y1');
});

// Here y1 is still opening when y2 is pushed, so the late result for y1 may change neither the
// session nor the address.
test('whoever picked another year meanwhile keeps it', async () => {
  getContext.mockResolvedValue(RESTORING);
  let opened = (_: LedgerSession) => {};
  openLedger.mockReturnValue(new Promise(resolve => (opened = resolve)));
  const { router } = await openPage();
  await expect.poll(() => openLedger).toHaveBeenCalled();
  push(context({ session: session('y2') }));
  getContext.mockResolvedValue(context({ session: session('y2') }));
  opened(session());
  // The second question shows that the page has gone on after openLedger. Without this wait the
  // checks below would pass before the late answer had any effect.
  await expect.poll(() => getContext).toHaveBeenCalledTimes(2);
  expect(activeSession()?.ledgerId).toBe('y2');
  expect(router.state.location.pathname).toBe('/');
});

// The retry connects anew and gets the same tab, account and year. It works only because the
// button calls forget() first: useReopenedYear skips an opening equal to its last one.
test('a year that does not open says why and opens on the next try', async () => {
  getContext.mockResolvedValueOnce(RESTORING).mockResolvedValueOnce(RESTORING);
  getContext.mockResolvedValue(context({ session: session() }));
  openLedger.mockRejectedValueOnce(new Error('The books are damaged.')).mockResolvedValue(session());
  const { screen } = await openPage();
  await expect.element(screen.getByText('The books are damaged.')).toBeVisible();
  await userEvent.click(screen.getByRole('button', { name: 'Retry opening tab' }));
  await expect.poll(() => activeSession()?.ledgerId).toBe('y1');
  await expect.element(screen.getByText('The books are damaged.')).not.toBeInTheDocument();
});

// Were this outcome of the kind 'failed', StartGate would show the reason with its retry button.
test('a device that is to be set up first is left to the launcher', async () => {
  getDevice.mockResolvedValue(null);
  getContext.mockResolvedValue(RESTORING);
  openLedger.mockRejectedValue(new Error('Register this device first.'));
  const { screen } = await openPage();
  await expect.poll(() => getDesktopContext()).not.toHaveProperty('restore');
  await expect.element(screen.getByRole('button', { name: 'Retry opening tab' })).not.toBeInTheDocument();
});
