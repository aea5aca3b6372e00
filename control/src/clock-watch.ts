const TOLERANCE_MS = 60_000;

/**
 * Notices a clock that was put forward or back, by one that only counts on. A computer that has slept looks the same:
 * whoever asks again a little later learns that all is well.
 */
export class ClockWatch {
  readonly #now: () => number;
  readonly #steadyNow: () => number;
  #difference: number;

  constructor(now: () => number, steadyNow: () => number) {
    this.#now = now;
    this.#steadyNow = steadyNow;
    this.#difference = now() - steadyNow();
  }

  /** Since the last call, or since the start. */
  hasJumped(): boolean {
    const before = this.#difference;
    this.#difference = this.#now() - this.#steadyNow();
    return Math.abs(this.#difference - before) > TOLERANCE_MS;
  }
}
