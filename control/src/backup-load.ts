import { Refusal } from '@zarvo/service/refusal';

const LOOKED_AT_EVERY_MS = 100;
/** Of each look, so that a single long step counts for little. */
const WEIGHT = 0.05;
/** A main device renews its lease with seven times as long to spare. */
const MOST_LATE_MS = 250;
/** So few can't be what holds a service up: the whole computer is busy. */
const ALWAYS_TAKEN = 4;
const SAID_EVERY_MS = 10 * 60_000;

/** Leases come first: a service that falls behind with its answers takes no new backups until it has caught up. */
export class BackupLoad {
  #lateMs = 0;
  #underWay = 0;
  #saidAt = Number.NEGATIVE_INFINITY;
  readonly #looks: NodeJS.Timeout;

  constructor() {
    let expected = performance.now() + LOOKED_AT_EVERY_MS;
    this.#looks = setInterval(() => {
      const now = performance.now();
      this.#lateMs += (Math.max(0, now - expected) - this.#lateMs) * WEIGHT;
      expected = now + LOOKED_AT_EVERY_MS;
    }, LOOKED_AT_EVERY_MS);
    this.#looks.unref();
  }

  /** Devices try again after a minute, and then less and less often. */
  admit(): void {
    if (this.#underWay < ALWAYS_TAKEN || this.#lateMs < MOST_LATE_MS) return;
    if (performance.now() - this.#saidAt >= SAID_EVERY_MS) {
      this.#saidAt = performance.now();
      console.error('This service is asked more than it can answer in time, and puts backups off.');
    }
    throw new Refusal(503, "Zarvo's service has too much to do just now. Zarvo backs up again by itself.");
  }

  async during<Result>(work: () => Promise<Result>): Promise<Result> {
    this.#underWay += 1;
    try {
      return await work();
    } finally {
      this.#underWay -= 1;
    }
  }

  close(): void {
    clearInterval(this.#looks);
  }
}
