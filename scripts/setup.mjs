import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, statfsSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { scriptCall } from '../packages/service/src/processes.mjs';
import { takeTurn } from './turns.mjs';

// A fresh clone holds no packages yet, so everything here stands on Node's own modules.

export const root = fileURLToPath(new URL('..', import.meta.url));

/** Brings a fresh clone to where it can be built and run; does nothing when all is there. */
export function setUp() {
  setUpPages();
  prepareDatabase();
}

/** Sets up what pages need: everything but the database, which has to be compiled on most computers. */
export function setUpPages() {
  installPackages();
  prepareBrowser();
}

/** Sets up all that a process without a window needs. */
export function setUpPackages() {
  installPackages();
  prepareDatabase();
}

/**
 * Does work that these packages and this Node.js need once: the database addon is built for one kind of it.
 * @param {string} name @param {() => void} work
 */
function once(name, work) {
  const stamp = join(root, 'node_modules', name);
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const state = `${lock} ${process.versions.modules} ${process.arch}`;
  const isDone = () => existsSync(stamp) && readFileSync(stamp, 'utf8') === state;
  unlessDone(isDone, () => {
    work();
    writeFileSync(stamp, state);
  });
}

/**
 * Does work unless it is done. Of several starts at once, one does it, and the others find it done.
 * @param {() => unknown} isDone @param {() => void} work
 */
function unlessDone(isDone, work) {
  if (isDone()) return;
  const endTurn = takeTurn('setup');
  try {
    if (!isDone()) work();
  } finally {
    endTurn();
  }
}

/** Ends with a sentence that says what to do, without a stack trace. @param {string} sentence @returns {never} */
export function giveUp(sentence) {
  console.error(sentence);
  process.exit(1);
}

/**
 * What to do about work that the disk or the network has ended. Programs that run out of room name anything but that.
 * @param {[folder: string, megabytes: number][]} needs
 */
export function wayOut(...needs) {
  for (const [folder, megabytes] of needs) {
    // A service's user may have no folder of his own.
    if (!existsSync(folder)) continue;
    const left = megabytesLeft(folder);
    if (left >= megabytes) continue;
    return `The disk with ${folder} has ${left} MB left, and this takes ${megabytes} MB there. Make room on it, then start again.`;
  }
  return 'Check the network, then start again.';
}

/** @param {string} folder */
function megabytesLeft(folder) {
  const { bavail, bsize } = statfsSync(folder);
  return Math.floor((bavail * bsize) / 2 ** 20);
}

/** @param {string} command @param {string[]} parameters @param {NodeJS.ProcessEnv} [environment] */
export function runs(command, parameters, environment = process.env) {
  const { file, parameters: given, shell } = scriptCall(command, parameters);
  return spawnSync(file, given, { cwd: root, stdio: 'inherit', env: environment, shell }).status === 0;
}

/**
 * Refuses a Node.js that is too old. The packer asks for these versions, and an older one would install it without its
 * native part. Version 20 is for Linux alone: elsewhere the database comes ready-made from 22 on, and hardly anybody
 * could compile it.
 */
function requireNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  const mayBe20 = process.platform === 'linux';
  if (major > 22 || (major === 22 && minor >= 12) || (mayBe20 && major === 20 && minor >= 19)) return;
  const others = mayBe20 ? ', or 20.19 or later of version 20,' : '';
  giveUp(
    `Zarvo needs Node.js 22.12 or later${others} and this is ${process.versions.node}. Install a newer one from nodejs.org, then start again.`,
  );
}

function installPackages() {
  requireNode();
  once('.zarvo-installed', fetchPackages);
}

/** What fresh packages take in this folder, and npm's downloads of them in the user's own. */
const FRESH_MEGABYTES = [400, 180];
const CHANGED_MEGABYTES = [20, 20];

function fetchPackages() {
  const packages = join(root, 'node_modules');
  const isFirst = !existsSync(join(packages, '.package-lock.json'));
  console.log('Installing the packages…');
  const parameters = ['--no-save', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
  const isDone = runs('npm', ['install', ...parameters]);
  // On a full disk npm may leave files out and say that all is well. No later start would notice that.
  const isFull = megabytesLeft(root) < 5;
  if (isDone && !isFull) return;
  if (isFull) rmSync(packages, { recursive: true, force: true });
  const [here = 0, downloads = 0] = isFirst || isFull ? FRESH_MEGABYTES : CHANGED_MEGABYTES;
  giveUp(`The packages could not be installed. ${wayOut([root, here], [homedir(), downloads])}`);
}

/**
 * Installs the packer anew where it lacks its native part, as npm leaves it with a Node.js that is too old, also after
 * an update of that.
 */
export function mendPacker() {
  unlessDone(() => opens("import('rolldown')"), fetchPackages);
}

function prepareDatabase() {
  once('.zarvo-database', () => {
    if (databaseOpens()) return;
    console.log('Getting the database ready (this can take a minute)…');
    if (rebuildDatabase()) return;
    const lacksTools = () => process.platform === 'linux' && !TOOLS.every(isInstalled);
    if (lacksTools()) {
      if (!installFromSystem(TOOLS) && lacksTools()) {
        giveUp(`The database could not be built. Install ${TOOLS.join(', ')}, then start again.`);
      }
      if (rebuildDatabase()) return;
    }
    giveUp(`The database could not be fetched. ${wayOut([root, 50], [homedir(), 50])}`);
  });
}

/** What compiles the database where it can't be had ready-made. */
const TOOLS = ['python3', 'make', 'g++'];

/** @param {string} tool */
function isInstalled(tool) {
  return spawnSync(tool, ['--version'], { stdio: 'ignore' }).status === 0;
}

function rebuildDatabase() {
  return runs('npm', ['rebuild', 'better-sqlite3', '--loglevel=error']) && databaseOpens();
}

/** Whether a database opens: the addon must fit this very Node.js, and nothing else proves it. */
function databaseOpens() {
  return opens("new (require('better-sqlite3'))(':memory:').close()");
}

/**
 * Runs a script in a process of its own: one that has failed to open a package can't open it later.
 * @param {string} script
 */
function opens(script) {
  return spawnSync(process.execPath, ['-e', script], { cwd: root, stdio: 'ignore' }).status === 0;
}

function prepareBrowser() {
  unlessDone(findBrowser, () => {
    if (installFromSystem(['chromium']) && findBrowser()) return;
    giveUp(
      'Zarvo shows its window in Chromium, Chrome or Edge. Install one of them, or name it in ZARVO_BROWSER_BIN.',
    );
  });
}

/** Installs Debian's packages, where there are the rights to do so. @param {string[]} names */
function installFromSystem(names) {
  const mayInstall =
    process.platform === 'linux' && process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
  if (!mayInstall) return false;
  console.log(`Installing ${names.join(', ')} from the system's packages…`);
  const environment = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  return (
    runs('apt-get', ['update', '-qq'], environment) &&
    runs('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...names], environment)
  );
}

if (process.argv[1] === fileURLToPath(import.meta.url)) setUp();
