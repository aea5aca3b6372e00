import { timeLeftMs } from '@zarvo/values/time-left';
import { Refusal } from './refusal';

const FREE_TRIES = 5;
const FIRST_WAIT_MS = 5_000;
const LONGEST_WAIT_MS = 15 * 60_000;

/** Slows down whoever tries one PIN after another: each wrong one beyond the fifth doubles the wait. */
export class PinTries {
  #wrong = 0;
  #nextAt = 0;

  /** Counts before the PIN is looked at, or many tries sent at once would all pass. */
  begin(now: Date): void {
    const waitMs = timeLeftMs(this.#nextAt, now.getTime(), LONGEST_WAIT_MS);
    if (waitMs > 0) {
      throw new Refusal(429, `Too many wrong PINs. Try again in ${Math.ceil(waitMs / 1000)} seconds.`);
    }
    this.#wrong += 1;
    if (this.#wrong < FREE_TRIES) return;
    const doublings = this.#wrong - FREE_TRIES;
    this.#nextAt = now.getTime() + Math.min(FIRST_WAIT_MS * 2 ** doublings, LONGEST_WAIT_MS);
  }

  succeeded(): void {
    this.#wrong = 0;
    this.#nextAt = 0;
  }
}
