import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, open, readdir, readFile, writeFile } from 'node:fs/promises';
import { EOL } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { EngineProgram } from '@zarvo/native-runtime/engine-program';
import { discard, move, remove } from '@zarvo/service/held-files';
import { CURRENT_FILE, PACKAGE_FOLDER, START_FILE, TAR } from './release.mjs';

const UNPACK_TIMEOUT_MS = 10 * 60_000;
/**
 * How long a new version may take to show that it runs: a virus scanner may still be reading its files, from an old
 * hard disk. Nobody waits for an update.
 */
const FIRST_RUN_TIMEOUT_MS = 5 * 60_000;
const UNPACKING = 'unpacking';
const VERSION = /^\d+\.\d+\.\d+$/;

/** A package on this computer: a folder for each version, and a file that names the one to start. */
export class Installation {
  readonly folder: string;
  readonly running: string;

  constructor(folder: string, running: string) {
    this.folder = folder;
    this.running = running;
  }

  has(version: string): boolean {
    return existsSync(join(this.folder, version));
  }

  /** Puts a version beside the running one, whole or not at all. */
  async add(version: string, archive: string): Promise<void> {
    const unpacking = join(this.folder, UNPACKING);
    await remove(unpacking, { recursive: true });
    await mkdir(unpacking);
    try {
      await promisify(execFile)(TAR, ['-xf', archive, '--no-same-owner', '-C', UNPACKING], {
        cwd: this.folder,
        timeout: UNPACK_TIMEOUT_MS,
        windowsHide: true,
      });
      const whole = join(unpacking, PACKAGE_FOLDER);
      const program = join(whole, version);
      // The version must run here first: whoever is switched to one that can't has no way back.
      const engine = new EngineProgram(program, {}, { buildInfoTimeoutMs: FIRST_RUN_TIMEOUT_MS });
      if (!(await engine.build())) {
        throw new Error(`Zarvo ${version} does not run on this computer`);
      }
      await writeOut(whole);
      await this.#removeOlder();
      await move(program, join(this.folder, version));
      // What starts the package is replaced, too: it starts any version, and gets better with new ones.
      for (const name of await readdir(whole)) {
        if (name !== CURRENT_FILE) await move(join(whole, name), join(this.folder, name));
      }
    } finally {
      await discard(unpacking, { recursive: true });
    }
  }

  /** Has the next start take this version, unless somebody has put in a newer one by hand. */
  async switchTo(version: string): Promise<void> {
    const file = join(this.folder, CURRENT_FILE);
    if (!isNewer(version, (await readFile(file, 'utf8')).trim())) return;
    const temporary = `${file}.tmp`;
    await writeFile(temporary, version + EOL, { flush: true });
    await move(temporary, file);
  }

  /** Starts the application beside this process, which is about to end. */
  async open(): Promise<void> {
    const application = spawn(join(this.folder, START_FILE), { detached: true, stdio: 'ignore' });
    await once(application, 'spawn');
    application.unref();
  }

  /** Removes the versions before the running one. They have stayed until now, in case somebody needed to go back. */
  async #removeOlder(): Promise<void> {
    for (const name of await readdir(this.folder)) {
      if (!VERSION.test(name) || !isNewer(this.running, name)) continue;
      await discard(join(this.folder, name), { recursive: true });
    }
  }
}

export function isNewer(version: string, other: string): boolean {
  return version.localeCompare(other, 'en', { numeric: true }) > 0;
}

/** Writes a folder out to the disk: a power cut after the switch must not find half of the new version there. */
async function writeOut(folder: string): Promise<void> {
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = await open(join(entry.parentPath, entry.name), 'r+');
    await file.sync().finally(() => file.close());
  }
}
