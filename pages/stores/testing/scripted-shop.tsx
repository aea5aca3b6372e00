/*
 * Stands in for the control service and the desktop host, and renders parts of the application on
 * top of them. A test calls scriptShop first, which replaces fetch, sets the host and signs in,
 * and then showInPage. Both the service and the host work on the one shop object, so what a test
 * or a host call changes there is seen by the next request. forgetShop must run after each test,
 * because the sessions, the query cache and the globals outlive a page.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from '@tanstack/react-router';
import type { HostBridge } from '@zarvo/native-contract/bridge';
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import type { ReactNode } from 'react';
import { vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { PageKeys } from '~/kit/keyboard/page-keys';
import { ToastHost } from '~/kit/toast/toast-host';
import { queryClient } from '~/runtime/books/query-cache';
import { setControlSession } from '~/runtime/control/control-account';
import { setActiveSession } from '~/runtime/session/active-session';
import { RuntimeProvider } from '~/runtime/session/runtime-provider';
import { authorityOf, storeOf, yearOf } from './sample-stores';

export const ACCOUNT = { token: 'token', userId: 'user', email: 'lakshmi@example.in' };
/**
 * The id that this device has in each company of the shop, and that registerDevice hands out.
 */
export const HERE = 'shop-pc';

/**
 * Without a status the answer is a 200.
 */
type Answer = { status?: number; body: unknown };

/**
 * A control service and a device as a page meets them. `service` answers single requests, such as
 * "POST /api/control/signup", in place of the usual answer.
 */
export function scriptShop({
  stores = [],
  signedIn = true,
}: {
  stores?: ControlStore[];
  signedIn?: boolean;
} = {}) {
  // Everything here is read at the time of a call, so a test can go offline, script an answer or
  // delete a device id after the page is shown. Each company starts with this device registered;
  // deleting its entry makes getDevice answer null.
  const shop = {
    stores,
    online: true,
    devices: new Map(stores.map(store => [store.store_id, HERE])),
    service: {} as Record<string, (body: Record<string, unknown>) => Answer>,
    sent: [] as { call: string; body: Record<string, unknown> }[],
  };

  vi.stubGlobal('fetch', async (url: string, { method = 'GET', body }: RequestInit = {}) => {
    // A browser's fetch also rejects with a TypeError when there is no connection, rather than
    // answering with a status.
    if (!shop.online) throw new TypeError('Failed to fetch');
    const call = `${method} ${new URL(url).pathname}`;
    const request = JSON.parse(typeof body === 'string' ? body : '{}');
    // Recorded before the answer is chosen, so a request that is scripted to fail is found in sent
    // too.
    if (method !== 'GET') shop.sent.push({ call, body: request });
    // A scripted answer takes the place of the usual one entirely, status included.
    const { status = 200, body: answer } = shop.service[call]?.(request) ?? usualAnswer(call, shop.stores);
    return new Response(JSON.stringify(answer), { status });
  });

  const session = (storeId: string, ledgerId: string): LedgerSession => ({
    apiBaseUrl: 'http://127.0.0.1:4100',
    headers: {},
    mode: 'managed_primary',
    storeId,
    ledgerId,
  });
  const bridge = {
    onOperationProgress: () => () => undefined,
    onForwardedSave: () => () => undefined,
    getEnvironment: vi.fn(async () => ({
      platform: 'linux',
      controlUrl: 'https://control.test/',
      deviceLabel: 'Counter PC',
      build: { product: 'desktop', version: '1.4.2', commit: 'a1b2c3d', schema: '41' },
    })),
    setSession: vi.fn(async () => undefined),
    getDevice: vi.fn(async ({ storeId }) => {
      const id = shop.devices.get(storeId);
      return id ? { id, label: 'Counter PC' } : null;
    }),
    registerDevice: vi.fn(async ({ storeId, label }) => {
      shop.devices.set(storeId, HERE);
      return { id: HERE, label };
    }),
    deviceAction: vi.fn(async ({ storeId }) => {
      // Whichever action is asked for, this device becomes the main one. The list is replaced and
      // not changed in place, so the test's own array keeps the old authority while the next
      // request for the companies shows the new one.
      const authority = authorityOf({ epoch: 2, primary_device_id: HERE, primary_label: 'Counter PC' });
      shop.stores = shop.stores.map(store => (store.store_id === storeId ? { ...store, authority } : store));
      return authority;
    }),
    openLedger: vi.fn(async ({ storeId, ledgerId }) => session(storeId, ledgerId)),
    closeLedger: vi.fn(async () => undefined),
    resumeTransfer: vi.fn(async () => authorityOf()),
    backup: vi.fn(async () => ({ verification_status: 'verified' })),
    restore: vi.fn(async () => ({ isReplacedKept: true })),
    mayRestore: vi.fn(async (_: { pin: string }) => true),
    print: vi.fn(async () => undefined),
    printDocument: vi.fn(async () => undefined),
    saveFile: vi.fn(async () => undefined),
  } satisfies HostBridge;
  // The host is a global, like fetch, and unstubAllGlobals takes both away again.
  vi.stubGlobal('zarvo', bridge);
  if (signedIn) setControlSession(ACCOUNT);
  return { shop, bridge };
}

/**
 * The page goes first: while it is still mounted, emptying the sessions and the cache would render
 * it again and could send new requests. The globals go last, so that whatever runs until then
 * still meets the scripted service.
 */
export async function forgetShop(): Promise<void> {
  await cleanup();
  setControlSession(null);
  setActiveSession(null);
  queryClient.clear();
  localStorage.clear();
  vi.unstubAllGlobals();
}

/** Shows a part of the stores' area as the application does, at the address "/". */
export async function showInPage(children: ReactNode) {
  // The same children are shown at an unknown address, so a test can follow a navigation by the
  // router's pathname although no other page exists here.
  const router = createRouter({
    routeTree: createRootRoute({ component: () => children, notFoundComponent: () => children }),
    history: createMemoryHistory(),
  });
  // Keys are handled inside the router, through InnerWrap, while toasts stand outside it and don't
  // depend on the route.
  const screen = await render(
    <QueryClientProvider client={queryClient}>
      <RuntimeProvider>
        <RouterProvider router={router} InnerWrap={WithKeys} />
      </RuntimeProvider>
      <ToastHost name="page" />
    </QueryClientProvider>,
  );
  return { router, screen };
}

function WithKeys({ children }: { children: ReactNode }) {
  return (
    <>
      <PageKeys />
      {children}
    </>
  );
}

/**
 * Anything not named here succeeds with an empty object, so a page that needs more than that has
 * to be given its answer through service.
 */
function usualAnswer(call: string, stores: readonly ControlStore[]): Answer {
  if (call === 'GET /api/control/stores') return { body: { items: stores } };
  if (call.startsWith('POST /api/collections/users/auth')) {
    return { body: { token: ACCOUNT.token, record: { id: ACCOUNT.userId, email: ACCOUNT.email } } };
  }
  return { body: {} };
}

/** What signing up leaves at the service: a company whose first year has its first backup. */
export function newStore(): ControlStore {
  return storeOf({
    store_id: 'new',
    authority: authorityOf({ epoch: 0, status: 'unassigned' }),
    ledgers: [yearOf()],
  });
}
