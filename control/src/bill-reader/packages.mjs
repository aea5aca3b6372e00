import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  appendFileSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
} from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { discard, discardSync, move, remove } from '../../../packages/service/src/held-files.mjs';
import { isRunning, scriptCall } from '../../../packages/service/src/processes.mjs';

// The packages that read text on photos are larger than all others together. They are installed apart from them, into
// the folder of the built reader, when the window stands already.

/** The bytes that the packages take on the disk, for telling how far their installation is. */
const WHOLE_BYTES = 330e6;
const FILES = ['package.json', 'package-lock.json'];
const STAMP = '.zarvo-installed';
const BUILDING = 'installing';
const LOOK_AGAIN_MS = 500;
/** The file that names the processes that install, a line each. */
const WORKERS = 'workers';
const BEGUN_WITHIN_MS = 10_000;

/** @param {string} folder The built reader's. */
export function readerIsInstalled(folder) {
  const stamp = join(folder, 'node_modules', STAMP);
  return existsSync(stamp) && readFileSync(stamp, 'utf8') === state(folder);
}

/**
 * Installs beside the place and then moves it there whole, so that none is half there. Of several processes one does
 * the work and the others wait for it.
 * @param {string} folder
 */
export async function installReader(folder) {
  while (!readerIsInstalled(folder)) {
    if (beginInstallation(join(folder, BUILDING))) return install(folder);
    await pause(LOOK_AGAIN_MS);
  }
}

/** How much of the packages is installed, from 0 to 1. @param {string} folder */
export function installedPart(folder) {
  return Math.min(0.99, bytesIn(join(folder, BUILDING)) / WHOLE_BYTES);
}

/** Begins to install; false where another process does so already. @param {string} building */
function beginInstallation(building) {
  try {
    mkdirSync(building);
    noteWorker(building, process.pid);
    return true;
  } catch (error) {
    if (!existsSync(building)) throw error;
    if (isLeft(building)) discardSync(building, { recursive: true });
    return false;
  }
}

/** @param {string} building @param {number | undefined} id */
function noteWorker(building, id) {
  appendFileSync(join(building, WORKERS), `${id}\n`);
}

/**
 * Whether an installation was left half done: whoever stops Zarvo in the middle leaves npm at work, and later a
 * half-filled folder.
 * @param {string} building
 */
function isLeft(building) {
  try {
    const workers = readFileSync(join(building, WORKERS), 'utf8').split('\n').filter(Boolean);
    return !workers.some(id => isRunning(Number(id)));
  } catch {
    const begun = statSync(building, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
    return Date.now() - begun > BEGUN_WITHIN_MS;
  }
}

/** @param {string} folder */
async function install(folder) {
  const building = join(folder, BUILDING);
  try {
    for (const file of FILES) copyFileSync(join(folder, file), join(building, file));
    await runNpm(building);
    await writeFile(join(building, 'node_modules', STAMP), state(folder));
    await remove(join(folder, 'node_modules'), { recursive: true });
    await move(join(building, 'node_modules'), join(folder, 'node_modules'));
  } finally {
    await discard(building, { recursive: true });
  }
}

/** @param {string} folder */
function state(folder) {
  const lock = createHash('sha256').update(readFileSync(join(folder, 'package-lock.json')));
  return `${lock.digest('hex')} ${process.platform} ${process.arch}`;
}

/** @param {string} folder @returns {Promise<void>} */
function runNpm(folder) {
  const words = ['ci', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
  const { file, parameters, shell } = scriptCall('npm', words);
  const npm = spawn(file, parameters, { cwd: folder, stdio: ['ignore', 'ignore', 'inherit'], shell });
  if (npm.pid) noteWorker(folder, npm.pid);
  return new Promise((resolve, reject) => {
    npm.once('error', reject);
    npm.once('exit', code => {
      if (code === 0) resolve();
      else reject(new Error(`npm ended with ${code}.`));
    });
  });
}

/** Adds up the sizes in a folder whose files come and go while npm works. @param {string} folder @returns {number} */
function bytesIn(folder) {
  try {
    return readdirSync(folder, { withFileTypes: true }).reduce((sum, entry) => {
      const path = join(folder, entry.name);
      return sum + (entry.isDirectory() ? bytesIn(path) : statSync(path).size);
    }, 0);
  } catch {
    return 0;
  }
}
