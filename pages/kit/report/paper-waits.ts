import { useEffect } from 'react';
import { registerListState } from '../keyboard/list-states';

/** Lets print and export wait for what the paper names beside its list, as they wait for the list itself. */
export function usePaperWaits(isLoading: boolean): void {
  useEffect(() => {
    if (!isLoading) return;
    const token = {};
    registerListState(token, { rows: 0, loading: true });
    return () => registerListState(token, null);
  }, [isLoading]);
}
