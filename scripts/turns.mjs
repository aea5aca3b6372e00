import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { discardSync } from '../packages/service/src/held-files.mjs';
import { isRunning } from '../packages/service/src/processes.mjs';

const folder = fileURLToPath(new URL('../.cache', import.meta.url));
const LOOK_AGAIN_MS = 200;
/** After a restart of the computer, another process may have the id of one that was stopped in the middle. */
const LONGEST_TURN_MS = 30 * 60_000;

/**
 * Two starts at once would spoil each other's packages and files: this one waits until no other is at the same work.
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
  // Also where a sentence ends the process.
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

/** Whoever holds it was stopped in the middle. @param {string} file */
function isLeft(file) {
  const begun = statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
  return Date.now() - begun > LONGEST_TURN_MS || !isRunning(holder(file));
}

/** This process where nobody says: the file was just made, or has just gone. @param {string} file */
function holder(file) {
  try {
    return Number(readFileSync(file, 'utf8')) || process.pid;
  } catch {
    return process.pid;
  }
}
