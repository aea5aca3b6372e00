import { availableParallelism } from 'node:os';

const EVERY_MS = 3_600_000;

interface CheckedBackup {
  ledger: string;
  /** A needed check is always made and waits for its turn; any other one is made once an hour, where there is time. */
  isNeeded: boolean;
}

/**
 * Pages and their list are looked at with every backup. Whether they make a whole database takes seconds with a large
 * year: half of the processors are left to those who wait for other answers.
 */
export class WholeChecks {
  readonly #now: () => number;
  readonly #most: number;
  readonly #checkedAt = new Map<string, number>();
  readonly #waiting: (() => void)[] = [];
  #running = 0;

  constructor(now: () => number, most = Math.max(1, Math.floor(availableParallelism() / 2))) {
    this.#now = now;
    this.#most = most;
  }

  async look({ ledger, isNeeded }: CheckedBackup, check: () => Promise<void>): Promise<void> {
    const startedAt = this.#now();
    // After a start all shops come at once, and their checks are spread over the hour.
    const checkedAt = this.#checkedAt.get(ledger) ?? startedAt - Math.random() * EVERY_MS;
    this.#checkedAt.set(ledger, checkedAt);
    const isDue = Math.abs(startedAt - checkedAt) >= EVERY_MS;
    // A check that finds no free turn is left out, and the next backup is looked at.
    if (!isNeeded && !(isDue && this.#running < this.#most)) return;
    while (this.#running >= this.#most) await new Promise<void>(resolve => this.#waiting.push(resolve));
    this.#running += 1;
    try {
      await check();
      this.#checkedAt.set(ledger, startedAt);
    } finally {
      this.#running -= 1;
      this.#waiting.shift()?.();
    }
  }
}
