/** Those who want to hear of a change, such as components through `useSyncExternalStore`. */
export class ChangeListeners<Change = void> {
  readonly #listeners = new Set<(change: Change) => void>();
  readonly #follow: (() => () => void) | undefined;
  #stopFollowing: (() => void) | undefined;

  /** `follow` looks out for the change while anybody listens, and answers what ends that. */
  constructor(follow?: () => () => void) {
    this.#follow = follow;
  }

  /** Adds a listener, and answers what removes it. */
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
    // A copy of the list is gone through, since listeners may come or go by what they hear.
    for (const listener of [...this.#listeners]) listener(change);
  }
}
