/** Those who want to hear of a change, such as components through `useSyncExternalStore`. */
export class ChangeListeners<Change = void> {
  readonly #listeners = new Set<(change: Change) => void>();

  /** The answer ends it. */
  readonly subscribe = (listener: (change: Change) => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  tell(change: Change): void {
    // Whoever hears of it may come or go.
    for (const listener of [...this.#listeners]) listener(change);
  }
}
