/** Made-up but repeatable choices: the same seed always gives the same books. */
export class Random {
  #state: number;

  constructor(seed: number) {
    this.#state = seed >>> 0;
  }

  /** From 0 up to, but without, 1. */
  fraction(): number {
    this.#state = (this.#state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), this.#state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }

  /** A whole number between the two, both included. */
  between(least: number, most: number): number {
    return least + Math.floor(this.fraction() * (most - least + 1));
  }

  chance(likelihood: number): boolean {
    return this.fraction() < likelihood;
  }

  pick<T>(list: readonly T[]): T {
    const value = list[this.between(0, list.length - 1)];
    if (value === undefined) throw new Error('There is nothing to choose from.');
    return value;
  }

  /** Few are chosen often and many seldom, as customers and products are. */
  pickFavourite<T>(list: readonly T[]): T {
    const value = list[Math.floor(this.fraction() ** 2.5 * list.length)];
    if (value === undefined) throw new Error('There is nothing to choose from.');
    return value;
  }
}
