import { Refusal } from '@zarvo/service/refusal';

const MAX_TRIES = 10;
const WINDOW_MS = 15 * 60_000;
const MAX_REMEMBERED = 10_000;

/** Slows down whoever guesses passwords: so many tries an e-mail, then a wait. */
export class SignInTries {
  readonly #tries = new Map<string, { count: number; until: number }>();

  constructor(readonly now: () => number) {}

  /** Counts before the password is looked at, or many tries sent at once would all pass. */
  begin(email: string): void {
    const entry = this.#tries.get(email);
    const current = entry && entry.until > this.now() ? entry : { count: 0, until: this.now() + WINDOW_MS };
    if (current.count >= MAX_TRIES) {
      const minutes = Math.ceil((current.until - this.now()) / 60_000);
      throw new Refusal(429, `Too many wrong passwords. Try again in ${minutes} min.`);
    }
    current.count += 1;
    this.#remember(email, current);
  }

  succeeded(email: string): void {
    this.#tries.delete(email);
  }

  #remember(email: string, entry: { count: number; until: number }): void {
    this.#tries.delete(email);
    this.#tries.set(email, entry);
    const [oldest] = this.#tries.keys();
    if (this.#tries.size > MAX_REMEMBERED && oldest !== undefined) this.#tries.delete(oldest);
  }
}
