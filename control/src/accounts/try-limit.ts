import { Refusal } from '@zarvo/service/refusal';
import { timeLeftMs } from '@zarvo/values/time-left';

interface TryLimitOptions {
  most: number;
  windowMs: number;
  /** The tries of which there were too many, such as "wrong passwords", for the refusal. */
  of: string;
  now(): number;
}

interface Tries {
  count: number;
  until: number;
}

const MAX_REMEMBERED = 10_000;

/** Allows something so many times in a while for each key, then makes it wait. */
export class TryLimit {
  readonly #options: TryLimitOptions;
  #tries = new Map<string, Tries>();

  constructor(options: TryLimitOptions) {
    this.#options = options;
  }

  /** Counts a try before its outcome is known, or many that are sent at once would all pass. */
  begin(key: string): void {
    const { most, windowMs, of } = this.#options;
    const now = this.#options.now();
    const known = this.#tries.get(key);
    const tries = known && this.#leftMs(known) > 0 ? known : { count: 0, until: now + windowMs };
    if (tries.count >= most) {
      throw new Refusal(429, `Too many ${of}. Try again in ${Math.ceil(this.#leftMs(tries) / 60_000)} min.`);
    }
    tries.count += 1;
    this.#tries.set(key, tries);
    if (this.#tries.size > MAX_REMEMBERED) this.#forgetHalf();
  }

  /** Takes a try back that was no misuse. */
  takeBack(key: string): void {
    const tries = this.#tries.get(key);
    if (tries) tries.count -= 1;
  }

  forget(key: string): void {
    this.#tries.delete(key);
  }

  #leftMs({ until }: Tries): number {
    return timeLeftMs(until, this.#options.now(), this.#options.windowMs);
  }

  /**
   * Forgets the keys with the fewest tries. A flood of made-up keys has one try each, so that it washes away itself and
   * not those who have to wait.
   */
  #forgetHalf(): void {
    const current = [...this.#tries].filter(([, tries]) => this.#leftMs(tries) > 0);
    const mostFirst = current.sort(([, a], [, b]) => b.count - a.count);
    this.#tries = new Map(mostFirst.slice(0, MAX_REMEMBERED / 2));
  }
}
