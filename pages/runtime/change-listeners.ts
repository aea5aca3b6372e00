/** Those who want to hear of a change, such as components through `useSyncExternalStore`. */
export class ChangeListeners<Change = void> {
  readonly #listeners = new Set<(change: Change) => void>();
  readonly #follow: (() => () => void) | undefined;
  #stopFollowing: (() => void) | undefined;

  /** `follow` looks out for the change while anybody listens; its answer ends that. */
  constructor(follow?: () => () => void) {
    this.#follow = follow;
  }

  /** The answer ends it. */
  readonly subscribe = (listener: (change: Change) => void): (() => void) => {
    this.#listeners.add(listener);
    this.#stopFollowing ??= this.#follow?.();
    return () => {
      this.#listeners.delete(listener);
      if (this.#listeners.size > 0) return;
      this.#stopFollowing?.();
      this.#stopFollowing = undefined;
    };
  };

  tell(change: Change): void {
    // Whoever hears of it may come or go.
    for (const listener of [...this.#listeners]) listener(change);
  }
}
