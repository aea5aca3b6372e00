import { hashKey, type Query, QueryClient, replaceEqualDeep } from '@tanstack/react-query';
import { type LiveRefusal, PRIMARY_ANSWER_FAILED } from '@zarvo/native-contract/control/live-refusals';
import type { DatedTables } from '@zarvo/native-contract/dated-tables';
import { activeSession, onRuntimeChange } from '../session/active-session';
import { runtimeConfig } from '../session/runtime-config';
import { ApiError, isNotFound } from './api-error';
import { carryLastAnswers, isOutdated, sharesRows } from './last-answer';

/**
 * After these failures the main device could not, or would not, answer: asking again costs it the same work for
 * nothing.
 */
const FINAL_CODES: readonly (string | undefined)[] = [
  'PRIMARY_ANSWER_TOO_LARGE' satisfies LiveRefusal,
  PRIMARY_ANSWER_FAILED,
];

/** Whether asking again is useless: what isn't there won't be there a second later. */
function isFinal(error: unknown): boolean {
  return isNotFound(error) || (error instanceof ApiError && FINAL_CODES.includes(error.errorCode));
}

export const RELOAD_ACCOUNTING = 'zarvo-reload-accounting';

export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      queryKeyHashFn: key => hashKey([...scope(), key]),
      // Comparing thousands of rows takes longer than showing them.
      structuralSharing: (before, after) => (sharesRows(after) ? after : replaceEqualDeep(before, after)),
      staleTime: 30_000,
      refetchOnWindowFocus: false,
      retry: (failures, error) => failures < 1 && !isFinal(error),
      // The engine runs on this computer and answers without any internet.
      networkMode: 'always',
    },
    mutations: { networkMode: 'always' },
  },
});

/**
 * What every query's key begins with, so that no answer is served for another store, year, mode or backup than it was
 * asked for.
 */
function scope(): string[] {
  const session = activeSession();
  const config = runtimeConfig();
  return [
    'zarvo-scope',
    session?.storeId ?? 'local',
    session?.ledgerId ?? config.ledgerId ?? 'local',
    session?.mode ?? config.mode,
    config.backupId ?? 'local',
  ];
}

let refreshing = false;
/** How many runs of several saves are under way; `missed` tells that one of them has changed something. */
let held = 0;
let missed = false;

/**
 * Has everything on the screen asked for anew, and the rest once it is shown: nothing that was answered before counts
 * as fresh. This happens once, however many parts of the page want it after one change.
 */
export function refreshAnswers(): void {
  if (held > 0) {
    missed = true;
    return;
  }
  if (refreshing) return;
  refreshing = true;
  queueMicrotask(async () => {
    refreshing = false;
    // Queries that are asked for the first time are left to finish. Their answer may be from before the change, so they
    // are asked anew after it.
    const isFirst = ({ state }: Query) => state.fetchStatus === 'fetching' && state.data === undefined;
    const first = new Set(queryClient.getQueryCache().findAll({ predicate: isFirst }));
    await queryClient.invalidateQueries();
    if (first.size) void queryClient.invalidateQueries({ predicate: query => first.has(query) });
  });
}

/**
 * Asks anew for what these changes may have touched, and for what couldn't be read before them, of what is on the screen;
 * the rest once it is shown.
 */
export function refreshOutdated(news: DatedTables): void {
  if (held > 0) {
    missed = true;
    return;
  }
  const refresh = (query: Query) => {
    const { error } = query.state;
    const mayBeThereNow = error !== null && !isFinal(error);
    if (!mayBeThereNow && !isOutdated(query, news)) return;
    const refetchType = document.visibilityState === 'visible' ? 'active' : 'none';
    void queryClient.invalidateQueries({ predicate: other => other === query, refetchType });
  };
  for (const query of queryClient.getQueryCache().getAll()) {
    // The answer that is on its way may know of the changes already.
    const isAsking = query.state.fetchStatus === 'fetching' && query.promise;
    if (isAsking) isAsking.catch(() => undefined).finally(() => refresh(query));
    else refresh(query);
  }
}

/**
 * Has everything asked for anew after a pause of editing: what could not be read is there again, and others may have
 * gone on.
 */
export function refreshAfterPauses(): () => void {
  const readPause = () => activeSession()?.writeAllowed === false;
  let isPaused = readPause();
  return onRuntimeChange(() => {
    const wasPaused = isPaused;
    isPaused = readPause();
    if (wasPaused && !isPaused && activeSession()) refreshAnswers();
  });
}

/**
 * Changes whom the page asks for the same year. What is on the screen stays there meanwhile, and is asked for anew;
 * everything else is forgotten.
 */
export function askElsewhere(change: () => void): void {
  const cache = queryClient.getQueryCache();
  const shown = cache.findAll({ type: 'active' }).map(({ queryKey, state, observers }) => ({
    queryKey,
    data: state.data,
    observers: [...observers],
  }));
  change();
  queryClient.clear();
  for (const { queryKey, data, observers } of shown) {
    if (data !== undefined) queryClient.setQueryData(queryKey, data, { updatedAt: 0 });
    for (const observer of observers) {
      const { queryHash: _, _defaulted: __, ...options } = observer.options;
      observer.setOptions(queryClient.defaultQueryOptions(options));
    }
  }
}

/** Runs several saves in a row. What is on the screen is asked for once, after the last one. */
export async function refreshAfterAll<Outcome>(saves: () => Promise<Outcome>): Promise<Outcome> {
  held += 1;
  try {
    return await saves();
  } finally {
    held -= 1;
    if (held === 0 && missed) {
      missed = false;
      refreshAnswers();
    }
  }
}

/** Forgets every answer and has the frame start its screens over. */
export function reloadAccounting(): void {
  missed = false;
  carryLastAnswers(queryClient.getQueryCache().findAll({ type: 'active' }));
  queryClient.clear();
  window.dispatchEvent(new Event(RELOAD_ACCOUNTING));
}
