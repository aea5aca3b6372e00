import { createMemoryHistory, type RouterHistory } from '@tanstack/react-router';
import type { DesktopTabContext, HostBridge, TabUpdate } from '@zarvo/native-contract/bridge';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { expect, onTestFinished, vi } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { createAppRouter } from '~/app/router';
import { ShellDocument } from '~/app/shell-document';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { applyDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { forgetLeftEntries } from '~/runtime/drafts/open-entries';
import { activeSession, setActiveSession } from '~/runtime/session/active-session';
import { type Answered, AnsweringEngine } from './answered';
import { USUAL_ANSWERS } from './usual-answers';

/**
 * Stands in for the network between the pages and their engine. What has no answer is refused, and a test that fails
 * names those calls.
 */
function answerCalls(answers: Answered[]) {
  /** Every call, also of what has no answer. */
  const asked: { method: string; path: string }[] = [];
  const engine = new AnsweringEngine([...answers, ...USUAL_ANSWERS]);
  const unanswered = new Set<string>();
  vi.stubGlobal('fetch', async (address: string, init: RequestInit = {}) => {
    const { pathname: path, search } = new URL(address);
    const { method = 'GET' } = init;
    asked.push({ method, path });
    const answer = await engine.fetch(address, init);
    // As over any line, the page gets on meanwhile.
    await new Promise(resolve => setTimeout(resolve));
    if (answer) return answer;
    const call = `${method} ${path}${search}`;
    unanswered.add(call);
    return Response.json({ message: `This test has no answer for ${call}.` }, { status: 501 });
  });
  return { asked, unanswered, sent: engine.sent.bind(engine) };
}

interface Opening {
  /** What the test is about: `answers: [answered(listAccounts, [ravi])]`. */
  answers?: Answered[];
  mode?: LedgerSession['mode'];
  history?: RouterHistory;
}

/** The whole application as a desktop tab with open books, whose engine answers what the test says. */
export async function openApp(
  address = '/',
  {
    answers = [],
    mode = 'managed_primary',
    history = createMemoryHistory({ initialEntries: [address] }),
  }: Opening = {},
) {
  const { asked, sent, unanswered } = answerCalls(answers);
  const session: LedgerSession = {
    apiBaseUrl: 'http://127.0.0.1:4100',
    headers: {},
    mode,
    storeId: 's1',
    ledgerId: 'y1',
  };
  const never = () => () => undefined;
  const onForwardedSave = vi.fn<HostBridge['onForwardedSave']>(never);
  const onBooksChanged = vi.fn<NonNullable<HostBridge['onBooksChanged']>>(never);
  vi.stubGlobal('zarvo', {
    getEnvironment: async () => ({ controlUrl: '', deviceLabel: '', build: null }),
    getDevice: async () => null,
    print: async () => undefined,
    onOperationProgress: never,
    onForwardedSave,
    onBooksChanged,
  });
  const context = { tabId: 't1', account: { token: 't', userId: 'u', email: 'a@b.in' } };
  let hear = (_: DesktopTabContext) => {};
  const tabs = {
    getContext: async () => ({ ...context, session }),
    onContext: (listener: typeof hear) => {
      hear = listener;
      return () => undefined;
    },
    update: vi.fn(async (_: TabUpdate) => undefined),
  };
  vi.stubGlobal('zarvoTabs', tabs);
  const router = createAppRouter(history);
  const screen = await render(<ShellDocument router={router} />);
  onTestFinished(async ({ task }) => {
    await closeApp();
    // How much the last screen of a test still asks for is left to chance: one that has passed needed none of it.
    if (task.result?.state === 'fail') {
      expect([...unanswered], 'calls that the test has no answer for').toEqual([]);
    }
  });
  return {
    router,
    screen,
    asked,
    sent,
    tabs,
    onForwardedSave,
    onBooksChanged,
    /** The desktop gives the tab's year another session, or takes it away. */
    changeSession: (changes: Partial<LedgerSession> | null) =>
      hear({ ...context, ...(changes && { session: { ...session, ...changes } }) }),
    /** As while the main device is away, and once it is back. */
    allowEditing: (writeAllowed: boolean) => {
      const open = activeSession();
      if (open) setActiveSession({ ...open, writeAllowed });
    },
    path: () => router.state.location.href,
  };
}

export async function closeApp(): Promise<void> {
  // A save that a test has left under way would hold up what the next one refreshes. Keys are held until it ends.
  await vi.waitUntil(() => !keysAhead.isHolding, { timeout: 1_000 }).catch(() => undefined);
  // What a screen stores as it closes is for its own test's books.
  await cleanup();
  // A save may have ended without its next entry: the next test's keys aren't meant for that.
  keysAhead.drop();
  forgetLeftEntries();
  applyDesktopContext({ tabId: null });
  localStorage.clear();
  sessionStorage.clear();
  vi.unstubAllGlobals();
}
