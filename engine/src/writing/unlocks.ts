/*
 * Keeps a token for each unlock with the moment it ends, which `renew` pushes on to 900 seconds
 * from now.
 */
import { randomBytes } from 'node:crypto';
import { PinTries } from '@zarvo/service/pin-tries';
import { timeLeftMs } from '@zarvo/values/time-left';

export const UNLOCK_IDLE_SECONDS = 900;

/** The windows in which the admin PIN was typed; they are known to this process alone, and end with it. */
export class Unlocks {
  readonly tries = new PinTries();
  readonly #until = new Map<string, number>();

  open(now: Date): string {
    // Tokens that ran out are swept here, so the map doesn't grow with each unlock.
    for (const [token, until] of this.#until) if (until <= now.getTime()) this.#until.delete(token);
    const token = randomBytes(24).toString('base64url');
    this.#until.set(token, now.getTime() + UNLOCK_IDLE_SECONDS * 1000);
    return token;
  }

  secondsLeft(token: string, now: Date): number {
    const leftMs = timeLeftMs(this.#until.get(token) ?? 0, now.getTime(), UNLOCK_IDLE_SECONDS * 1000);
    // Rounded up, so that a last part of a second still counts as unlocked.
    return Math.max(0, Math.ceil(leftMs / 1000));
  }

  renew(token: string, now: Date): void {
    // A token that ran out can't be revived; it takes a new `open`.
    if (this.secondsLeft(token, now) > 0) this.#until.set(token, now.getTime() + UNLOCK_IDLE_SECONDS * 1000);
  }

  end(token: string): void {
    this.#until.delete(token);
  }

  endAll(): void {
    this.#until.clear();
  }
}
