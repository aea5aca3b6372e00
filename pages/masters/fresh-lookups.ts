import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useEffectEvent, useRef } from 'react';

const FOCUS_AGE_MS = 5_000;
/**
 * How old a list may be before a search without a result, or an opened list, has it read again. Without a result the
 * record may just have been added elsewhere; for an opened list that is seldom so.
 */
const REFRESH_AGES_MS = { miss: 5_000, open: 30_000 };

/**
 * Keeps the lists that an entry screen chooses from fresh: when the user comes back to the window, and whenever a
 * lookup that was given the answer as `onRefresh` asks. Changes of the books refresh every list by themselves.
 * The answer stays the same for as long as the keys do.
 */
export function useFreshLookups(queryKeys: readonly QueryKey[]): (reason: 'open' | 'miss') => void {
  const queries = useQueryClient();

  /** Reads those lists again that came before this time. */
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
      // Whoever has just saved something has new lists. If the record that he seeks isn't in them yet, they are read
      // again a little later, without another key.
      const newest = Math.max(...queryKeys.map(key => queries.getQueryState(key)?.dataUpdatedAt ?? 0));
      const waitMs = newest + REFRESH_AGES_MS.miss - now;
      if (waitMs > 0) later.current = setTimeout(() => refetchBefore(now), waitMs);
    },
    [refetchBefore, queries, queryKeys],
  );
}
