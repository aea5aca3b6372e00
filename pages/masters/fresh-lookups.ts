import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useEffectEvent } from 'react';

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

  const refetchOlderThan = useCallback(
    (ageMs: number) => {
      for (const queryKey of queryKeys) {
        const state = queries.getQueryState(queryKey);
        if (!state?.dataUpdatedAt || state.fetchStatus !== 'idle') continue;
        if (Date.now() - state.dataUpdatedAt < ageMs) continue;
        void queries.refetchQueries({ queryKey, exact: true }, { cancelRefetch: false });
      }
    },
    [queries, queryKeys],
  );

  const comeBack = useEffectEvent(() => {
    if (document.visibilityState === 'visible') refetchOlderThan(FOCUS_AGE_MS);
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

  return useCallback(reason => refetchOlderThan(REFRESH_AGES_MS[reason]), [refetchOlderThan]);
}
