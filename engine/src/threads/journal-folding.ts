import type { BooksDatabase } from '@zarvo/service/database';

interface FoldingPatience {
  /** So long nobody may have saved anything. */
  pauseMs: number;
  /** Where no such pause comes, the next moment between two saves has to do. */
  longestMs: number;
}

/**
 * What is saved goes into the database's journal first. Left to itself, SQLite folds a full journal into the file
 * within some save, whose user then waits for both.
 */
export class JournalFolding {
  readonly #database: BooksDatabase;
  readonly #patience: FoldingPatience;
  #timer: NodeJS.Timeout | undefined;
  #waitingSince = 0;

  constructor(database: BooksDatabase, patience: FoldingPatience = { pauseMs: 150, longestMs: 5000 }) {
    this.#database = database;
    this.#patience = patience;
    database.pragma('wal_autocheckpoint = 0');
  }

  /** To be called after each save. */
  saved(): void {
    if (!this.#timer) this.#waitingSince = performance.now();
    clearTimeout(this.#timer);
    const { pauseMs, longestMs } = this.#patience;
    const leftMs = this.#waitingSince + longestMs - performance.now();
    this.#timer = setTimeout(() => this.#fold(), Math.max(0, Math.min(pauseMs, leftMs)));
  }

  #fold(): void {
    this.#timer = undefined;
    try {
      this.#database.pragma('wal_checkpoint(PASSIVE)');
    } catch (error) {
      // Nothing is lost: the journal stays, and the next pause tries again.
      console.error(error);
    }
  }
}
