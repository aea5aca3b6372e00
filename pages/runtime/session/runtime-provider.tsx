import { createContext, type ReactNode, useContext, useEffect, useMemo, useSyncExternalStore } from 'react';
import { isPageVisible, whilePageVisible } from '../page-visible';
import { activeSession, onRuntimeChange, onStatusDoubted, setActiveSession } from './active-session';
import { giveUpAnswers, isAnswerAwaited } from './answer-limit';
import { type RuntimeConfig, runtimeConfig } from './runtime-config';
import { isTrusted, parseRuntimeStatus, sessionAfterStatus } from './session-status';

const POLL_PAUSE_MS = 5_000;
const POLL_TIMEOUT_MS = 6_000;

const RuntimeContext = createContext<RuntimeConfig | null>(null);

export function useRuntime(): RuntimeConfig {
  const config = useContext(RuntimeContext);
  if (!config) throw new Error('useRuntime needs a RuntimeProvider around the screen');
  return config;
}

let shown = runtimeConfig();

/**
 * How the page runs. The record stays the same as long as nothing in it changes, so that screens don't draw again for
 * nothing.
 */
function shownConfig(): RuntimeConfig {
  const config = runtimeConfig();
  if (JSON.stringify(config) !== JSON.stringify(shown)) shown = config;
  return shown;
}

interface RuntimeProviderProps {
  /** What is laid over that which the page finds out itself. */
  overrides?: Partial<RuntimeConfig>;
  children: ReactNode;
}

export function RuntimeProvider({ overrides, children }: RuntimeProviderProps) {
  const found = useSyncExternalStore(onRuntimeChange, shownConfig, shownConfig);
  const config = useMemo(() => ({ ...found, ...overrides }), [found, overrides]);
  const { mode, ledgerId } = found;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another year or mode starts the poll over
  useEffect(() => watchSession(), [mode, ledgerId]);

  return <RuntimeContext value={config}>{children}</RuntimeContext>;
}

/** Asks every few seconds whether the open year may still be written to; a hidden page asks once it is shown. */
export function watchSession(): () => void {
  let stopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let answeredAt = Date.now();
  let restingSince: number | null = null;

  const poll = async () => {
    const session = activeSession();
    if (!session || session.mode === 'managed_readonly') return;
    if (restingSince !== null) {
      // While the page rested nobody asked: that was no silence of the books.
      answeredAt += Date.now() - restingSince;
      restingSince = null;
    }
    if (session.awaySince) {
      answeredAt = Date.now();
      timer = setTimeout(pollOrRest, POLL_PAUSE_MS);
      return;
    }
    const status = await fetch(statusAddress(session), {
      headers: session.headers,
      signal: AbortSignal.timeout(POLL_TIMEOUT_MS),
    })
      .then(response => parseRuntimeStatus(session.mode, response))
      .catch(() => 'line' as const);
    if (stopped) return;
    if (!isTrusted(Date.now() - answeredAt)) giveUpAnswers();
    if (typeof status === 'object') answeredAt = Date.now();
    // Where the session has changed meanwhile, an answer for the new one is coming.
    if (activeSession() === session) {
      const kept = sessionAfterStatus(session, status, Date.now() - answeredAt);
      if (kept !== session) setActiveSession(kept);
    }
    clearTimeout(timer);
    timer = setTimeout(pollOrRest, POLL_PAUSE_MS);
  };
  const pollOrRest = () => {
    if (isPageVisible() || isAnswerAwaited()) void poll();
    else restingSince = Date.now();
  };
  const stopWaking = whilePageVisible(() => {
    if (restingSince !== null) void poll();
    return () => undefined;
  });

  void poll();
  const stopDoubting = onStatusDoubted(() => void poll());
  return () => {
    stopped = true;
    stopWaking();
    stopDoubting();
    clearTimeout(timer);
  };
}

function statusAddress({ mode, apiBaseUrl, storeId }: { mode: string; apiBaseUrl: string; storeId: string }) {
  if (mode !== 'connected_primary') return `${apiBaseUrl}/api/zarvo/runtime/status`;
  return `${new URL(apiBaseUrl).origin}/api/control/stores/${encodeURIComponent(storeId)}/authority`;
}
