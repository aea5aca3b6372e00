import { Refusal } from '@zarvo/service/refusal';

/** How much each look counts in the average: a single long step counts for little. */
const WEIGHT = 0.05;
/**
 * How late the service may be on the average of some seconds. A question that waits so long is still answered well
 * within its lease.
 */
const LIMITS = { mostLateMs: 250, lookEveryMs: 100 };
/** So few backups at once can't be what holds a service up: the whole computer is busy. */
const ALWAYS_TAKEN = 4;
const SAID_EVERY_MS = 10 * 60_000;

/** Leases come first: a service that falls behind with its answers takes no new backups until it has caught up. */
export class BackupLoad {
  #lateMs = 0;
  #underWay = 0;
  #saidAt = Number.NEGATIVE_INFINITY;
  readonly #mostLateMs: number;
  readonly #lookEveryMs: number;
  /** Only while something is backed up: a shop's own service would wake its processor all day. */
  #looks: NodeJS.Timeout | undefined;

  constructor({ mostLateMs, lookEveryMs } = LIMITS) {
    this.#mostLateMs = mostLateMs;
    this.#lookEveryMs = lookEveryMs;
  }

  /**
   * Refuses a new backup while the service is behind. Devices try again after a minute, and then less and less often.
   */
  admit(): void {
    if (this.#underWay < ALWAYS_TAKEN || this.#lateMs < this.#mostLateMs) return;
    if (performance.now() - this.#saidAt >= SAID_EVERY_MS) {
      this.#saidAt = performance.now();
      console.error('This service is asked more than it can answer in time, and puts backups off.');
    }
    throw new Refusal(503, "Zarvo's service has too much to do just now. Zarvo backs up again by itself.");
  }

  async during<Result>(work: () => Promise<Result>): Promise<Result> {
    if (this.#underWay === 0) this.#watch();
    this.#underWay += 1;
    try {
      return await work();
    } finally {
      this.#underWay -= 1;
      if (this.#underWay === 0) this.close();
    }
  }

  close(): void {
    clearInterval(this.#looks);
  }

  #watch(): void {
    this.#lateMs = 0;
    let expected = performance.now() + this.#lookEveryMs;
    this.#looks = setInterval(() => {
      const now = performance.now();
      this.#lateMs += (Math.max(0, now - expected) - this.#lateMs) * WEIGHT;
      expected = now + this.#lookEveryMs;
    }, this.#lookEveryMs);
    this.#looks.unref();
  }
}
