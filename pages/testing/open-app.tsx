import { createMemoryHistory, type RouterHistory } from '@tanstack/react-router';
import type { HostBridge, TabUpdate } from '@zarvo/native-contract/bridge';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { type HttpRequest, jsonAnswer } from '@zarvo/service/http-message';
import { expect, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { createAppRouter } from '~/app/router';
import { ShellDocument } from '~/app/shell-document';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { applyDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { forgetLeftEntries } from '~/runtime/drafts/open-entries';
import { type Answered, AnsweringEngine } from './answered';
import { USUAL_ANSWERS } from './usual-answers';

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

/** What neither an answer by path nor the usual ones know is then answered with this. */
const NOTHING = { items: [], data: [], fonts: [] };

/**
 * A test names what it is about, `answers: [answered(listAccounts, [ravi])]`. Where the pages ask for more, they are
 * refused, and a test that fails names those calls.
 * An older one has an `answer` that goes by the text of a path, and gets `NOTHING` for the rest.
 */
type Books = { answers?: Answered[]; answer?: never } | { answers?: never; answer: BooksAnswer };

/** Stands in for the network between the pages and their engine. */
function answerCalls(answers: Answered[], answer?: BooksAnswer) {
  const asked: Asked[] = [];
  const engine = new AnsweringEngine([...answers, ...USUAL_ANSWERS]);
  const unanswered = new Set<string>();
  const missing = (call: string) => {
    if (answer) return jsonAnswer(200, NOTHING);
    unanswered.add(call);
    return jsonAnswer(501, { message: `This test has no answer for ${call}.` });
  };
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', headers, body }: RequestInit = {}) => {
    const { pathname, search } = new URL(address);
    const text = typeof body === 'string' ? body : '';
    const call: Asked = {
      method,
      path: pathname,
      query: search,
      headers: new Headers(headers),
      body: JSON.parse(text || '{}'),
    };
    asked.push(call);
    const byPath = (await answer?.(call)) ?? {};
    const request: HttpRequest = {
      method,
      url: pathname + search,
      headers: Object.fromEntries(call.headers),
      body: new TextEncoder().encode(text),
      caller: '',
    };
    const told =
      byPath.body === undefined
        ? ((await engine.answer(request)) ?? missing(`${method} ${request.url}`))
        : jsonAnswer(200, byPath.body);
    // As over any line, the page gets on meanwhile.
    await new Promise(resolve => setTimeout(resolve));
    return new Response(told.body.length ? told.body.slice() : null, {
      status: byPath.status ?? told.status,
    });
  });
  return { asked, unanswered, sent: engine.sent.bind(engine) };
}

/** The whole application as a desktop tab with open books, whose engine answers what the test says. */
export async function openApp(
  address = '/',
  {
    answers = [],
    answer,
    mode = 'managed_primary',
    history = createMemoryHistory({ initialEntries: [address] }),
  }: Books & { mode?: LedgerSession['mode']; history?: RouterHistory } = {},
) {
  const { asked, sent, unanswered } = answerCalls(answers, answer);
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
    print: async () => undefined,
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
  onTestFinished(async ({ task }) => {
    await closeApp();
    // How much the last screen of a test still asks for is left to chance: one that has passed needed none of it.
    if (task.result?.state === 'fail') {
      expect([...unanswered], 'calls that the test has no answer for').toEqual([]);
    }
  });
  return { router, screen, asked, sent, tabs, onForwardedSave, path: () => router.state.location.href };
}

const { keyboard: type, fill, selectOptions } = userEvent;

// A hand goes to the mouse once its last key is written. On a busy computer the next step of a test would overtake it.
userEvent.keyboard = async text => {
  await type(text);
  while (keysAhead.isPlaying) await nextFrameDrawn();
};

// These set their field by a call, and would overtake keys that still wait for the lists of the screen.
userEvent.fill = async (...field) => {
  await keysArrive();
  await fill(...field);
};
userEvent.selectOptions = async (...choice) => {
  await keysArrive();
  await selectOptions(...choice);
};

/**
 * A screen holds back the keys that come before its lists. Until they have reached their fields, a focus that the test
 * sets itself would overtake them.
 */
export async function keysArrive(): Promise<void> {
  await expect.poll(() => keysAhead.isHolding).toBe(false);
}

export async function closeApp(): Promise<void> {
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
