import { statSync } from 'node:fs';
import { Worker } from 'node:worker_threads';
import type { BooksDatabase } from '@zarvo/service/database';
import { JOURNAL_WORKER } from '../worker-files';

const LONG_JOURNAL_BYTES = 4 * 1024 * 1024;
/** Should the thread ever fail, the database folds its journal by itself after so many pages. */
const LONGEST_JOURNAL_PAGES = 16_384;

/** Has long journals folded into their databases by a thread of its own: left to SQLite, that is part of some change. */
export class JournalFolding {
  readonly #underWay = new Set<string>();
  #thread: Worker | null = null;

  begin(database: BooksDatabase): void {
    database.pragma(`wal_autocheckpoint = ${LONGEST_JOURNAL_PAGES}`);
    // After it was folded, a journal is cut to nothing, so that its size tells how much it has.
    database.pragma('journal_size_limit = 0');
  }

  /** Folds the journal where it has grown long; to be called after each change. */
  changed({ name }: BooksDatabase): void {
    if (this.#underWay.has(name)) return;
    const journal = statSync(`${name}-wal`, { throwIfNoEntry: false });
    if (!journal || journal.size < LONG_JOURNAL_BYTES) return;
    this.#underWay.add(name);
    this.#findThread().postMessage(name);
  }

  close(): void {
    void this.#thread?.terminate();
    this.#thread = null;
  }

  #findThread(): Worker {
    if (this.#thread) return this.#thread;
    const thread = new Worker(JOURNAL_WORKER);
    thread.unref();
    thread.on('message', (name: string) => this.#underWay.delete(name));
    thread.on('error', error => {
      console.error(error);
      this.#thread = null;
      this.#underWay.clear();
    });
    this.#thread = thread;
    return thread;
  }
}
