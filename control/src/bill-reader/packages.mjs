import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

// The packages that read text on photos are larger than all others together. They are installed apart from them, into
// the folder of the built reader, when the window stands already.

/** What they take on the disk, for telling how far the installation is. */
const WHOLE_BYTES = 330e6;
const FILES = ['package.json', 'package-lock.json'];
const STAMP = '.zarvo-installed';

/** @param {string} folder The built reader's. */
export function readerIsInstalled(folder) {
  const stamp = join(folder, 'node_modules', STAMP);
  return existsSync(stamp) && readFileSync(stamp, 'utf8') === state(folder);
}

/** Installs beside the place and then moves it there whole: whatever dies, and whoever else installs, none is half there. @param {string} folder */
export async function installReader(folder) {
  if (readerIsInstalled(folder)) return;
  const building = buildingFolder(folder);
  await rm(building, { recursive: true, force: true });
  mkdirSync(building, { recursive: true });
  for (const file of FILES) copyFileSync(join(folder, file), join(building, file));
  try {
    await runNpm(building);
    await writeFile(join(building, 'node_modules', STAMP), state(folder));
    await rm(join(folder, 'node_modules'), { recursive: true, force: true });
    await rename(join(building, 'node_modules'), join(folder, 'node_modules'));
  } catch (error) {
    if (!readerIsInstalled(folder)) throw error;
  } finally {
    await rm(building, { recursive: true, force: true });
  }
}

/** How much of it is there, from 0 to 1. @param {string} folder */
export function installedPart(folder) {
  return Math.min(0.99, bytesIn(buildingFolder(folder)) / WHOLE_BYTES);
}

/** @param {string} folder */
function buildingFolder(folder) {
  return join(folder, `installing-${process.pid}`);
}

/** @param {string} folder */
function state(folder) {
  const lock = createHash('sha256').update(readFileSync(join(folder, 'package-lock.json')));
  return `${lock.digest('hex')} ${process.platform} ${process.arch}`;
}

/** @param {string} folder @returns {Promise<void>} */
function runNpm(folder) {
  const parameters = ['ci', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
  const npm = spawn('npm', parameters, {
    cwd: folder,
    stdio: ['ignore', 'ignore', 'inherit'],
    shell: process.platform === 'win32',
  });
  return new Promise((resolve, reject) => {
    npm.once('error', reject);
    npm.once('exit', code => {
      if (code === 0) resolve();
      else reject(new Error(`npm ended with ${code}.`));
    });
  });
}

/** Files come and go while it's installed. @param {string} folder @returns {number} */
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
