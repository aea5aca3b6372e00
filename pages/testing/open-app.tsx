import { createMemoryHistory, type RouterHistory } from '@tanstack/react-router';
import type { LastYearState } from '@zarvo/native-contract/books/next-year/last-year';
import type { OnboardingStatus } from '@zarvo/native-contract/books/onboarding/onboarding';
import type { HostBridge, TabUpdate } from '@zarvo/native-contract/bridge';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { expect, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { createAppRouter } from '~/app/router';
import { ShellDocument } from '~/app/shell-document';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { applyDesktopContext } from '~/runtime/desktop-tab/tab-context';

export const FINISHED_STEPS: OnboardingStatus = {
  active: false,
  steps: { details: true, account: true, item: true, bill: true, finished: true },
  books: true,
  first_bill: '',
  missing: [],
  categories: [],
};

export const NOTHING_FROM_LAST_YEAR: LastYearState = {
  previous_year: '',
  notice: '',
  unfinished: [],
  differences: [],
  notices: [],
};

const COMPANY = {
  name: 'Sri Lakshmi Traders',
  place: 'GUNTUR',
  gstin: '37ABCDE1234F1Z5',
  state_code: '37',
  fy_start_date: '2026-04-01',
  fy_end_date: '2027-03-31',
};

export interface Asked {
  method: string;
  path: string;
  /** With its question mark. */
  query: string;
  headers: Headers;
  body: Record<string, unknown>;
}

/** Answers a call of the books; nothing for the usual answer. */
export type BooksAnswer = (asked: Asked) => Given | undefined | Promise<Given>;

interface Given {
  status?: number;
  body?: unknown;
}

/** Their answers are bare lists. */
const LISTS = ['/api/zarvo/accounts', '/api/zarvo/items', '/apis/categories'];

function usualAnswer({ path }: Asked): unknown {
  if (LISTS.includes(path)) return [];
  if (path === '/api/collections/company_info/records') {
    return { items: Object.entries(COMPANY).map(([key, value]) => ({ key, value })) };
  }
  if (path === '/api/zarvo/stock-pools/godown-stock') return { data: { locations: [] } };
  if (path === '/api/zarvo/reference-options') return { data: { items: [], total: 0 } };
  if (path === '/api/zarvo/document-books') return { data: { books: [], voucher_books: [], series: [] } };
  if (path === '/api/zarvo/last-year') return { data: NOTHING_FROM_LAST_YEAR };
  if (path === '/api/zarvo/onboarding') return { data: FINISHED_STEPS };
  if (path === '/api/zarvo/version') return { product: 'desktop', version: '1.4.2', commit: '', schema: '' };
  return { items: [], data: [], fonts: [] };
}

/** The whole application as a desktop tab with open books, whose engine answers what the test says. */
export async function openApp(
  address = '/',
  {
    answer = () => undefined,
    mode = 'managed_primary',
    history = createMemoryHistory({ initialEntries: [address] }),
  }: { answer?: BooksAnswer; mode?: LedgerSession['mode']; history?: RouterHistory } = {},
) {
  const asked: Asked[] = [];
  vi.stubGlobal('fetch', async (url: string, { method = 'GET', headers, body }: RequestInit = {}) => {
    const call: Asked = {
      method,
      path: new URL(url).pathname,
      query: new URL(url).search,
      headers: new Headers(headers),
      body: JSON.parse(typeof body === 'string' ? body : '{}'),
    };
    asked.push(call);
    const { status = 200, body: given = usualAnswer(call) } = (await answer(call)) ?? {};
    return new Response(JSON.stringify(given), { status });
  });
  const session: LedgerSession = {
    apiBaseUrl: 'http://127.0.0.1:4100',
    headers: {},
    mode,
    storeId: 's1',
    ledgerId: 'y1',
  };
  const never = () => () => undefined;
  const onForwardedSave = vi.fn<HostBridge['onForwardedSave']>(never);
  vi.stubGlobal('zarvo', {
    getEnvironment: async () => ({ controlUrl: '', deviceLabel: '', build: null }),
    getDevice: async () => null,
    onOperationProgress: never,
    onForwardedSave,
  });
  const tabs = {
    getContext: async () => ({ tabId: 't1', account: { token: 't', userId: 'u', email: 'a@b.in' }, session }),
    onContext: never,
    update: vi.fn(async (_: TabUpdate) => undefined),
  };
  vi.stubGlobal('zarvoTabs', tabs);
  const router = createAppRouter(history);
  const screen = await render(<ShellDocument router={router} />);
  return { router, screen, asked, tabs, onForwardedSave, path: () => router.state.location.href };
}

/**
 * A screen holds back the keys that come before its lists. Until they have reached their fields, a click or a focus that
 * the test sets itself would overtake them.
 */
export async function keysArrive(): Promise<void> {
  await expect.poll(() => keysAhead.isHolding).toBe(false);
}

export async function closeApp(): Promise<void> {
  // What a screen stores as it closes is for its own test's books.
  await cleanup();
  // A save may have ended without its next entry: the next test's keys aren't meant for that.
  keysAhead.drop();
  applyDesktopContext({ tabId: null });
  localStorage.clear();
  sessionStorage.clear();
  vi.unstubAllGlobals();
}
