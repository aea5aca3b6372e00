/** Those who want to hear of something. Each gets a copy of its own, and none keeps it from the others. */
export class Listeners<Notice> {
  readonly #listeners = new Set<(notice: Notice) => void>();

  /** The answer ends it. */
  readonly add = (listener: (notice: Notice) => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  readonly tell = (notice: Notice): void => {
    for (const listener of [...this.#listeners]) {
      try {
        listener(structuredClone(notice));
      } catch {
        // What it wanted to do with it is its own affair.
      }
    }
  };
}
