import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { Control } from './control';
import { companiesWithoutYear } from './due-years';

interface YearTurnOptions {
  control: Control;
  /** Makes the years that are due; answers what there is to tell. */
  make(): Promise<string>;
}

/** What stands in the way, such as a damaged backup, is hardly gone a few minutes later. */
const AFTER_FAILURE_MS = 3_600_000;

/** Sees to it that every company in use has the year that has begun. */
export class YearTurn {
  readonly #options: YearTurnOptions;
  #isMaking = false;
  #waitsUntil = 0;

  constructor(options: YearTurnOptions) {
    this.#options = options;
  }

  async look(): Promise<void> {
    const { control, make } = this.#options;
    if (this.#isMaking || control.now() < this.#waitsUntil) return;
    if (!companiesWithoutYear(control).length) return;
    this.#isMaking = true;
    // Unless it says otherwise by ending well.
    this.#waitsUntil = control.now() + AFTER_FAILURE_MS;
    try {
      console.error(await make());
      if (!companiesWithoutYear(control).length) this.#waitsUntil = 0;
    } finally {
      this.#isMaking = false;
    }
  }
}

/** In a process of its own: a large shop's year takes a while, and nobody's call waits for it. */
export async function makeYearsApart(script: string, dataFolder: string): Promise<string> {
  const { stdout } = await promisify(execFile)(process.execPath, [script, '--due'], {
    env: { ...process.env, ZARVO_CONTROL_DATA: dataFolder },
    windowsHide: true,
  });
  return stdout.trim();
}
