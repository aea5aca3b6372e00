import { ChangeListeners } from '~/runtime/change-listeners';

/**
 * An entry under the user's hands, kept outside React. Its operations are the same functions for as long as the screen
 * lives and work on the newest state, so that no part of the screen is drawn again for their sake.
 */
export abstract class EntrySheet<Value> {
  #value: Value;
  readonly #listeners = new ChangeListeners();

  constructor(
    value: Value,
    /** Notes that the user has changed something. */
    readonly touch: () => void,
  ) {
    this.#value = value;
  }

  readonly subscribe = this.#listeners.subscribe;

  readonly value = (): Value => this.#value;

  /** What follows from any change, such as the blank line at the end; the same value where nothing does. */
  protected abstract settled(value: Value): Value;

  /** What the program fills in by itself; it alone makes no draft. */
  fill(next: (value: Value) => Value): void {
    const changed = this.settled(next(this.#value));
    if (changed === this.#value) return;
    this.#value = changed;
    this.#listeners.tell();
  }

  protected change(next: (value: Value) => Value): void {
    this.touch();
    this.fill(next);
  }
}
