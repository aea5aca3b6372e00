import { ChangeListeners } from '~/runtime/change-listeners';

// The lists of the shown screen, each with its rows: what "print" and "export" wait for.

interface ListState {
  readonly rows: number;
  readonly loading: boolean;
  /** The rows will be others within a moment. Paper waits for them, but the legend needn't tell it. */
  readonly isSoon?: boolean;
}

type ListChange = 'lists' | 'states';

const states = new Map<object, ListState>();
const listeners = new ChangeListeners<ListChange>();

/** The token stands for one list as long as that lives; a null state removes the list. */
export function registerListState(token: object, state: ListState | null): void {
  const known = states.has(token);
  if (state) states.set(token, state);
  else states.delete(token);
  listeners.tell(known === Boolean(state) ? 'states' : 'lists');
}

export const onListStateChange = listeners.subscribe;

/** The rows of all lists together; null when the screen has none. */
export function shownRows(): number | null {
  if (!states.size) return null;
  return [...states.values()].reduce((sum, state) => sum + state.rows, 0);
}

export function isListLoading(): boolean {
  return [...states.values()].some(state => state.loading);
}

/** Resolves once every list shows what was chosen, or at once when there is nothing to wait for after all. */
export async function listsLoaded(signal?: AbortSignal): Promise<void> {
  const isAwaited = () => [...states.values()].some(({ loading, isSoon }) => loading || isSoon);
  while (isAwaited() && !signal?.aborted) {
    await new Promise<void>(resolve => {
      const goOn = () => {
        stopListening();
        signal?.removeEventListener('abort', goOn);
        resolve();
      };
      const stopListening = onListStateChange(goOn);
      signal?.addEventListener('abort', goOn);
    });
  }
}
