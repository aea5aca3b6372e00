import { type ComponentType, useSyncExternalStore } from 'react';
import { ChangeListeners } from './change-listeners';
import { untilIdle } from './until-idle';

/**
 * A part of the page that is closed at first, such as a dialog of the frame: its code isn't in what every page begins
 * with.
 */
export class LaterPart<Props extends object> {
  readonly #load: () => Promise<ComponentType<Props>>;
  readonly #listeners = new ChangeListeners();
  #isLoading = false;
  loaded: ComponentType<Props> | null = null;

  constructor(load: () => Promise<ComponentType<Props>>) {
    this.#load = load;
  }

  readonly subscribe = (listener: () => void) => {
    void this.#start();
    return this.#listeners.subscribe(listener);
  };

  async #start(): Promise<void> {
    if (this.loaded || this.#isLoading) return;
    this.#isLoading = true;
    await untilIdle();
    try {
      this.loaded = await this.#load();
      this.#listeners.tell();
    } catch {
      // The next time that somebody opens the part, its code is asked for again.
    }
    this.#isLoading = false;
  }
}

/**
 * The component, or null until its code is there: soon after the first frame, before a hand reaches its key. From
 * then on it opens within the frame that asks for it, unlike what React loads.
 */
export function useLaterPart<Props extends object>(part: LaterPart<Props>): ComponentType<Props> | null {
  return useSyncExternalStore(part.subscribe, () => part.loaded);
}
