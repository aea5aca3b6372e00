import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { discardSync } from '../packages/service/src/held-files.mjs';
import { isRunning } from '../packages/service/src/processes.mjs';

const folder = fileURLToPath(new URL('../.cache', import.meta.url));
const LOOK_AGAIN_MS = 200;
/**
 * The longest that a turn counts: after a restart of the computer, another process may have the id of one that was
 * stopped in the middle.
 */
const LONGEST_TURN_MS = 30 * 60_000;

/**
 * Waits until no other process is at the same work: two starts at once would spoil each other's packages and files.
 * @param {string} work
 * @returns {() => void} Ends the turn.
 */
export function takeTurn(work) {
  const file = join(folder, `${work}.turn`);
  mkdirSync(folder, { recursive: true });
  for (let isTold = false; !takes(file); isTold = true) {
    if (isLeft(file)) {
      discardSync(file);
      continue;
    }
    if (!isTold) console.log('Another start is at it already; waiting for that one…');
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, LOOK_AGAIN_MS);
  }
  // The turn also ends where a sentence ends the process.
  const end = () => discardSync(file);
  process.once('exit', end);
  return () => {
    process.off('exit', end);
    end();
  };
}

/** @param {string} file */
function takes(file) {
  try {
    writeFileSync(file, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if (error instanceof Error && 'code' in error && error.code === 'EEXIST') return false;
    throw error;
  }
}

/** Whether the process that held the turn was stopped in the middle. @param {string} file */
function isLeft(file) {
  const begun = statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
  return Date.now() - begun > LONGEST_TURN_MS || !isRunning(holder(file));
}

/**
 * The id of the process that holds a turn. Where the file doesn't say, it was just made or has just gone, and this
 * process's own id stands for it.
 * @param {string} file
 */
function holder(file) {
  try {
    return Number(readFileSync(file, 'utf8')) || process.pid;
  } catch {
    return process.pid;
  }
}
