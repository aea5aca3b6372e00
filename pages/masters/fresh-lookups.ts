import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useEffectEvent, useRef } from 'react';

const FOCUS_AGE_MS = 5_000;
/** A search without a result may mean a record that was added elsewhere; an opened list seldom does. */
const REFRESH_AGES_MS = { miss: 5_000, open: 30_000 };

/**
 * Keeps the lists that an entry screen chooses from fresh: when the user comes back to the window, and whenever a
 * lookup that was given the answer as `onRefresh` asks. Changes of the books refresh every list by themselves.
 * The answer stays the same for as long as the keys do.
 */
export function useFreshLookups(queryKeys: readonly QueryKey[]): (reason: 'open' | 'miss') => void {
  const queries = useQueryClient();

  /** Those that came before that time. */
  const refetchBefore = useCallback(
    (time: number) => {
      for (const queryKey of queryKeys) {
        const state = queries.getQueryState(queryKey);
        if (!state?.dataUpdatedAt || state.fetchStatus !== 'idle' || state.dataUpdatedAt > time) continue;
        void queries.refetchQueries({ queryKey, exact: true }, { cancelRefetch: false });
      }
    },
    [queries, queryKeys],
  );

  const comeBack = useEffectEvent(() => {
    if (document.visibilityState === 'visible') refetchBefore(Date.now() - FOCUS_AGE_MS);
  });
  useEffect(() => {
    const listener = () => comeBack();
    window.addEventListener('focus', listener);
    document.addEventListener('visibilitychange', listener);
    return () => {
      window.removeEventListener('focus', listener);
      document.removeEventListener('visibilitychange', listener);
    };
  }, []);

  const later = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(later.current), []);
  return useCallback(
    reason => {
      const now = Date.now();
      clearTimeout(later.current);
      refetchBefore(now - REFRESH_AGES_MS[reason]);
      if (reason !== 'miss') return;
      // Whoever has just saved has new lists, and waits for the record all the same: without another key.
      const newest = Math.max(...queryKeys.map(key => queries.getQueryState(key)?.dataUpdatedAt ?? 0));
      const waitMs = newest + REFRESH_AGES_MS.miss - now;
      if (waitMs > 0) later.current = setTimeout(() => refetchBefore(now), waitMs);
    },
    [refetchBefore, queries, queryKeys],
  );
}
