import { renameSync, rmSync } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { setTimeout as pause } from 'node:timers/promises';

// On Windows nobody can rename or delete a file that another program has open, and virus scanners, the search index and
// sync programs open every new one for a moment. Whoever moves or removes files does it by these, which try again. They
// stand on Node's own modules, since the scripts that build Zarvo need them, too.

const PATIENCE_MS = 10_000;
const PAUSE_MS = 20;
/** A folder isn't empty before the last file in it that somebody held has gone. */
const HELD = ['EPERM', 'EACCES', 'EBUSY', 'ENOTEMPTY'];

/**
 * `recursive` is for folders that are Zarvo's own, and takes all that is in them; without it a folder is refused.
 * @typedef {{ recursive?: boolean, patienceMs?: number }} Removal
 */

/** @param {string} from @param {string} to @param {{ patienceMs?: number }} [options] */
export function move(from, to, { patienceMs } = {}) {
  return onceFree(() => rename(from, to), patienceMs);
}

/** It need not be there. @param {string} path @param {Removal} [options] */
export function remove(path, { recursive = false, patienceMs } = {}) {
  return onceFree(() => rm(path, { recursive, force: true }), patienceMs);
}

/**
 * Cleans up after work, which is done or has failed whether or not this succeeds.
 * @param {string} path @param {Removal} [options]
 */
export function discard(path, options) {
  return remove(path, options).catch(error => reportLeft(path, error));
}

/** @param {string} from @param {string} to */
export function moveSync(from, to) {
  onceFreeSync(() => renameSync(from, to));
}

/** @param {string} path @param {Removal} [options] */
export function removeSync(path, { recursive = false, patienceMs } = {}) {
  onceFreeSync(() => rmSync(path, { recursive, force: true }), patienceMs);
}

/** @param {string} path @param {Removal} [options] */
export function discardSync(path, options) {
  try {
    removeSync(path, options);
  } catch (error) {
    reportLeft(path, error);
  }
}

/** @param {() => Promise<void>} work */
async function onceFree(work, patienceMs = PATIENCE_MS) {
  const giveUpAt = performance.now() + patienceMs;
  for (;;) {
    try {
      return await work();
    } catch (error) {
      if (!isHeld(error) || performance.now() >= giveUpAt) throw error;
    }
    await pause(PAUSE_MS);
  }
}

/** @param {() => void} work */
function onceFreeSync(work, patienceMs = PATIENCE_MS) {
  const giveUpAt = performance.now() + patienceMs;
  for (;;) {
    try {
      return work();
    } catch (error) {
      if (!isHeld(error) || performance.now() >= giveUpAt) throw error;
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS);
  }
}

/** @param {unknown} error */
function isHeld(error) {
  return error instanceof Error && 'code' in error && HELD.includes(String(error.code));
}

/** @param {string} path @param {unknown} error */
function reportLeft(path, error) {
  console.error(`${path} could not be removed:`, error);
}
