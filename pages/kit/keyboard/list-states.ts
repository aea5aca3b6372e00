// The lists of the shown screen, each with its rows: what "print" and "export" wait for.

interface ListState {
  readonly rows: number;
  readonly loading: boolean;
}

type ListChange = 'lists' | 'states';

const states = new Map<object, ListState>();
const listeners = new Set<(change: ListChange) => void>();

/** The token is the list's own, kept for its life; no state removes the list. */
export function registerListState(token: object, state: ListState | null): void {
  const known = states.has(token);
  if (state) states.set(token, state);
  else states.delete(token);
  for (const listener of [...listeners]) listener(known === Boolean(state) ? 'states' : 'lists');
}

export function onListStateChange(listener: (change: ListChange) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** The rows of all lists together; null when the screen has none. */
export function shownRows(): number | null {
  if (!states.size) return null;
  return [...states.values()].reduce((sum, state) => sum + state.rows, 0);
}

export function isListLoading(): boolean {
  return [...states.values()].some(state => state.loading);
}

/** For a button that needs what the lists are about to show; ends early when nobody waits any more. */
export function listsLoaded(stopped?: AbortSignal): Promise<void> {
  return new Promise(resolve => {
    const look = () => {
      if (isListLoading() && !stopped?.aborted) return;
      listeners.delete(look);
      stopped?.removeEventListener('abort', look);
      resolve();
    };
    listeners.add(look);
    stopped?.addEventListener('abort', look);
    look();
  });
}
