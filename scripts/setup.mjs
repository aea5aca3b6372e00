import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';

// A fresh clone holds no packages yet, so everything here stands on Node's own modules.

export const root = fileURLToPath(new URL('..', import.meta.url));

/** Brings a fresh clone to where it can be built and run; does nothing when all is there. */
export function setUp() {
  setUpPages();
  prepareDatabase();
}

/** What pages need: everything but the database, which has to be compiled on most computers. */
export function setUpPages() {
  installPackages();
  prepareBrowser();
}

/** All that a process without a window needs. */
export function setUpPackages() {
  installPackages();
  prepareDatabase();
}

/**
 * Does what these packages and this Node.js need once: the database addon is built for one kind of it.
 * @param {string} name @param {() => void} work
 */
function once(name, work) {
  const stamp = join(root, 'node_modules', name);
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex');
  const state = `${lock} ${process.versions.modules} ${process.arch}`;
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === state) return;
  work();
  writeFileSync(stamp, state);
}

/** Ends with a sentence that says what to do, without a stack trace. @param {string} sentence @returns {never} */
export function giveUp(sentence) {
  console.error(sentence);
  process.exit(1);
}

/** @param {string} command @param {string[]} parameters @param {NodeJS.ProcessEnv} [environment] */
export function runs(command, parameters, environment = process.env) {
  const windows = process.platform === 'win32';
  return (
    spawnSync(command, parameters, { cwd: root, stdio: 'inherit', env: environment, shell: windows })
      .status === 0
  );
}

/** From these on, the database comes ready-made for Windows and macOS, where hardly anybody could compile it. */
const OLDEST_NODE = process.platform === 'linux' ? 20 : 22;

function requireNode() {
  if (Number.parseInt(process.versions.node, 10) >= OLDEST_NODE) return;
  giveUp(
    `Zarvo needs Node.js ${OLDEST_NODE} or later here, and this is ${process.versions.node}. Install a newer one from nodejs.org, then start again.`,
  );
}

function installPackages() {
  requireNode();
  once('.zarvo-installed', () => {
    console.log('Installing the packages…');
    const parameters = ['--no-save', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
    if (!runs('npm', ['install', ...parameters])) {
      giveUp('The packages could not be installed. Check the network, then start again.');
    }
  });
}

function prepareDatabase() {
  once('.zarvo-database', () => {
    if (databaseOpens()) return;
    console.log('Getting the database ready (this can take a minute)…');
    if (rebuildDatabase()) return;
    if (process.platform !== 'linux') {
      giveUp('The database could not be fetched. Check the network, then start again.');
    }
    const tools = ['python3', 'make', 'g++'];
    if (!installFromSystem(tools) || !rebuildDatabase()) {
      giveUp(`The database could not be built. Install ${tools.join(', ')}, then start again.`);
    }
  });
}

function rebuildDatabase() {
  return runs('npm', ['rebuild', 'better-sqlite3', '--loglevel=error']) && databaseOpens();
}

/** The addon must fit this very Node.js, so only opening a database proves it. */
function databaseOpens() {
  const script = "new (require('better-sqlite3'))(':memory:').close()";
  return spawnSync(process.execPath, ['-e', script], { cwd: root, stdio: 'ignore' }).status === 0;
}

function prepareBrowser() {
  if (findBrowser()) return;
  if (installFromSystem(['chromium']) && findBrowser()) return;
  giveUp(
    'Zarvo shows its window in Chromium, Chrome or Edge. Install one of them, or name it in ZARVO_BROWSER_BIN.',
  );
}

/** Debian's packages, where there are the rights to install them. @param {string[]} names */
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
