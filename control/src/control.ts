import type { BooksDatabase } from '@zarvo/service/database';
import type { SerialQueue } from '@zarvo/service/serial-queue';
import type { SignInTries } from './sign-in-tries';

/** What every call works with. */
export interface Control {
  database: BooksDatabase;
  /** Milliseconds since 1970. */
  now(): number;
  leaseMs: number;
  /** For files that live as long as one call; emptied at each start. */
  scratch: string;
  signInTries: SignInTries;
  signUps: SerialQueue;
}

/** The present time, or one so much later. */
export function timeText(control: Control, laterMs = 0): string {
  return new Date(control.now() + laterMs).toISOString();
}

/** All of it or nothing; nobody else changes anything meanwhile. */
export function inOneStep<Result>(control: Control, change: () => Result): Result {
  return control.database.transaction(change).immediate();
}
