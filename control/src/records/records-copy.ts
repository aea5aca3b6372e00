import { existsSync } from 'node:fs';
import { mkdir, open } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type BooksDatabase, row } from '@zarvo/service/database';
import { move, remove } from '@zarvo/service/held-files';
import { messageOf } from '@zarvo/values/message-of';
import Database from 'better-sqlite3';
import { bringForward, copiedTables } from '../schema';
import { carryRecords } from './carry-records';
import { fileAt } from './file-place';

export interface RecordsState {
  /** The id of the records, which they keep for as long as they live. */
  id: string;
  /** Rises with each change that the copy must have. */
  revision: number;
}

/** An answer waits so long for the copy to have its change, though not for a disk that hangs. */
const LONGEST_WAIT_MS = 5_000;
/** However many changes a large service has, the copy takes a fifth of its time at most. */
const REST_FACTOR = 4;

/** Of the wallets' entries only the newest are copied, since the balances stand in them. */
const COPIED_ROWS = {
  wallet_entries: 'number IN (SELECT max(number) FROM source.wallet_entries GROUP BY owner)',
};

/** A second file with accounts, companies, years and devices, for when the first one is damaged or gone. */
export class RecordsCopy {
  readonly #file: string;
  readonly #records: BooksDatabase;
  /** The revision that the copy has; below all others while it has none of these records. */
  #has: number;
  #restsUntil = 0;
  /** Why the copy couldn't be written last, so that it is told once, not with each change. */
  #problem = '';
  #writing: Promise<boolean> | null = null;

  constructor(file: string, records: BooksDatabase, copied: RecordsState | null) {
    this.#file = file;
    this.#records = records;
    this.#has = copied?.id === readState(records).id ? copied.revision : -1;
  }

  /** The revision of the records as they are now. */
  get revision(): number {
    return readState(this.#records).revision;
  }

  get isWhole(): boolean {
    return this.#has >= this.revision;
  }

  /** Settles once the copy has all changes up to this one. One that can't be written holds nobody up. */
  async reach(revision: number): Promise<void> {
    if (this.#has >= revision) return;
    await Promise.race([this.#writeUpTo(revision), pause(LONGEST_WAIT_MS, null, { ref: false })]);
  }

  /** Writes the copy anew where somebody has taken it away. */
  async renewIfLost(): Promise<void> {
    if (!existsSync(this.#file) || !fileAt(this.#file)) this.#has = -1;
    await this.reach(this.revision);
  }

  async #writeUpTo(revision: number): Promise<void> {
    while (this.#has < revision) {
      this.#writing ??= this.#write().finally(() => {
        this.#writing = null;
      });
      if (!(await this.#writing)) return;
    }
  }

  async #write(): Promise<boolean> {
    const restMs = this.#restsUntil - performance.now();
    if (restMs > 0) await pause(restMs);
    const startedAt = performance.now();
    const made = `${this.#file}.new`;
    try {
      const revision = await makeCopy(this.#records.name, made).finally(() => {
        const endedAt = performance.now();
        this.#restsUntil = endedAt + (endedAt - startedAt) * REST_FACTOR;
      });
      // A virus scanner may hold the new file for a while; waiting for it takes none of the service's own time.
      await move(made, this.#file);
      this.#has = revision;
      this.#problem = '';
      return true;
    } catch (error) {
      const problem = messageOf(error);
      if (problem !== this.#problem) {
        console.error(
          `There is no present copy of the accounts, since ${this.#file} can't be written (${problem}). Set ZARVO_CONTROL_COPY to a file that can.`,
        );
      }
      this.#problem = problem;
      return false;
    }
  }
}

export function readState(records: BooksDatabase): RecordsState {
  const state = row<RecordsState>(records, 'SELECT id, revision FROM records_state');
  if (!state) throw new Error('The records have lost their state.');
  return state;
}

/** Writes the copy and answers the revision that it has. */
async function makeCopy(records: string, file: string): Promise<number> {
  await mkdir(dirname(file), { recursive: true, mode: 0o700 });
  await remove(file);
  const handle = await open(file, 'wx', 0o600);
  try {
    const revision = await fillCopy(file, records);
    await handle.sync();
    return revision;
  } finally {
    await handle.close();
  }
}

async function fillCopy(made: string, records: string): Promise<number> {
  const copy = new Database(made);
  try {
    // The copy needs no journal: it is synced once, as a whole.
    copy.pragma('journal_mode = OFF');
    copy.pragma('synchronous = OFF');
    copy.transaction(() => {
      bringForward(copy);
      copy.exec('DELETE FROM records_state');
    })();
    const tables = [...copiedTables(copy), 'records_state'];
    await carryRecords(copy, { from: records, tables, only: COPIED_ROWS });
    return readState(copy).revision;
  } finally {
    copy.close();
  }
}
