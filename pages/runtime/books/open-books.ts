import { type ActiveSession, activeSession } from '../session/active-session';
import { apiBase } from './api-base';

/** How the books of one year are reached. */
export interface BooksAccess {
  /** What stands before every path of these books. */
  base: string;
  session: ActiveSession | null;
}

/** The books that the page shows now. */
export function openBooks(): BooksAccess {
  return { base: apiBase(), session: activeSession() };
}

/**
 * Names the year, whatever engine or device answers for it. A copy that is only read takes no entries, and counts
 * apart.
 */
function yearOf({ base, session }: BooksAccess): string {
  if (!session) return base;
  const { storeId, ledgerId, mode } = session;
  return `${storeId}/${ledgerId}${mode === 'managed_readonly' ? '/copy' : ''}`;
}

/**
 * Holds on to the year that is open now. It is reached as the page reaches it, wherever it has moved to meanwhile;
 * while the page shows other books or none, it is reached as it was last.
 */
export class YearBooks {
  #access = openBooks();
  readonly #year = yearOf(this.#access);

  get isOpen(): boolean {
    return yearOf(openBooks()) === this.#year;
  }

  get access(): BooksAccess {
    if (this.isOpen) this.#access = openBooks();
    return this.#access;
  }
}
