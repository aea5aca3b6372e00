import type { QueryFunction, QueryKey } from '@tanstack/react-query';
import { queryClient } from '../books/query-cache';
import { hasOpenBooks, runtimeConfig } from '../session/runtime-config';

interface ListQuery {
  queryKey: QueryKey;
  queryFn?: QueryFunction<unknown, QueryKey, never>;
}

/** Books that take longer see the screen drawn without the lists. */
const MOST_WAIT_MS = 100;

/**
 * The `loader` of a screen whose own question goes by short lists. They are asked for while its code loads, and the
 * screen is drawn once they are there: its question then leaves with its first drawing, and not with a later one.
 */
export function askFirst(...lists: readonly ListQuery[]): () => Promise<unknown> | undefined {
  return () => {
    if (!hasOpenBooks(runtimeConfig())) return undefined;
    const missing = lists.filter(({ queryKey }) => queryClient.getQueryData(queryKey) === undefined);
    if (!missing.length) return undefined;
    const answers = Promise.all(missing.map(list => queryClient.prefetchQuery(list)));
    return Promise.race([answers, new Promise(resolve => setTimeout(resolve, MOST_WAIT_MS))]);
  };
}
