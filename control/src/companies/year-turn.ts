import { execFile } from 'node:child_process';
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { discard } from '@zarvo/service/held-files';
import { oneLine } from '@zarvo/values/format';
import { messageOf } from '@zarvo/values/message-of';
import { isRecord } from '@zarvo/values/record';
import type { ControlRecords } from '../control';
import { companiesWithoutYear } from './due-years';

interface YearTurnOptions {
  control: ControlRecords;
  /** Makes a company's next year, and answers what there is to tell. */
  make(store: string, ended: AbortSignal): Promise<string>;
}

interface Failure {
  againAt: number;
  wasTooSlow: boolean;
}

const HOUR_MS = 3_600_000;
/** A year may take so long to make; a large shop's takes some 10 s. */
const LONGEST_MS = 10 * 60_000;

class TooSlow extends Error {}

/** Sees to it that every company in use has the year that has begun: one after the other, whatever becomes of one. */
export class YearTurn {
  readonly #options: YearTurnOptions;
  readonly #failures = new Map<string, Failure>();
  readonly #closing = new AbortController();
  #making: Promise<void> | null = null;

  constructor(options: YearTurnOptions) {
    this.#options = options;
  }

  /** Settles once all companies have had their turn, also where somebody else has begun the look a moment before. */
  look(): Promise<void> {
    this.#making ??= this.#makeAll().finally(() => {
      this.#making = null;
    });
    return this.#making;
  }

  async close(): Promise<void> {
    this.#closing.abort();
    await this.#making;
  }

  async #makeAll(): Promise<void> {
    for (const store of this.#due()) {
      if (this.#closing.signal.aborted) return;
      await this.#make(store);
    }
  }

  /** Finds the companies whose turn it is. Books that took too long wait until all others have their year. */
  #due(): string[] {
    const { control } = this.#options;
    const due = companiesWithoutYear(control).filter(
      store => (this.#failures.get(store)?.againAt ?? 0) <= control.now(),
    );
    const isSlow = (store: string) => this.#failures.get(store)?.wasTooSlow ?? false;
    return [...due.filter(store => !isSlow(store)), ...due.filter(isSlow)];
  }

  async #make(store: string): Promise<void> {
    const { control, make } = this.#options;
    try {
      console.error(await make(store, this.#closing.signal));
      this.#failures.delete(store);
    } catch (error) {
      if (this.#closing.signal.aborted) return;
      const wasTooSlow = error instanceof TooSlow;
      // What stands in the way, such as a damaged backup, is hardly gone a few minutes later.
      const waitMs = wasTooSlow ? 24 * HOUR_MS : HOUR_MS;
      this.#failures.set(store, { againAt: control.now() + waitMs, wasTooSlow });
      console.error(`The next year of company ${store} could not be made: ${oneLine(messageOf(error))}`);
    }
  }
}

interface ApartYear {
  dataFolder: string;
  store: string;
  ended?: AbortSignal;
  longestMs?: number;
}

/**
 * Makes a year in a process of its own, which nobody's call waits for, and which ends alone if the books are too much
 * for it.
 */
export async function makeYearApart(
  script: string,
  { dataFolder, store, ended, longestMs = LONGEST_MS }: ApartYear,
): Promise<string> {
  // A process that is killed leaves its files, so they go with this folder.
  const scratch = await mkdtemp(join(tmpdir(), 'zarvo-year-turn-'));
  try {
    const { stdout } = await promisify(execFile)(process.execPath, [script, '--store', store], {
      env: { ...process.env, ZARVO_CONTROL_DATA: dataFolder, TMPDIR: scratch, TEMP: scratch, TMP: scratch },
      windowsHide: true,
      timeout: longestMs,
      killSignal: 'SIGKILL',
      ...(ended && { signal: ended }),
    });
    return stdout.split('\n', 1).join();
  } catch (error) {
    if (!isRecord(error) || ended?.aborted) throw error;
    if (error.killed) throw new TooSlow(`it took longer than ${longestMs / 60_000} minutes.`);
    if (error.signal) throw new Error(`its process ended with ${error.signal}.`);
    // The command's own words are told, without the line that has started it.
    throw new Error(String(error.stderr).trim() || messageOf(error));
  } finally {
    await discard(scratch, { recursive: true });
  }
}
