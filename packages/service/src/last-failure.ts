/** Whatever is tried again by itself is tried more often than that. */
const BREAK_MS = 60_000;

/** Lets a trouble that stays, such as a full disk, be told once, however often work fails for it. */
export class LastFailure {
  #reason = '';
  #at = Number.NEGATIVE_INFINITY;

  /** Whether work goes on failing for the reason that it failed for last; after a break that is a new failure. */
  isSame(reason: string, now = performance.now()): boolean {
    const isSame = reason === this.#reason && now - this.#at < BREAK_MS;
    this.#reason = reason;
    this.#at = now;
    return isSame;
  }
}
