import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { commit, version } from './build-name.mjs';
import { keepLastPages } from './page-files.mjs';
import { giveUp, mendPacker, root, wayOut } from './setup.mjs';
import { takeTurn } from './turns.mjs';

const SOURCES = [
  'packages',
  'desktop',
  'engine',
  'control',
  'reader',
  'pages',
  'scripts',
  'package-lock.json',
];

/** What `dist` consists of. A service without the online edition needs no pages. */
const PARTS = { processes: buildProcesses, pages: buildPages };

/** @typedef {keyof typeof PARTS} Part */

/** Builds processes and pages into `dist`, unless nothing has changed since the last time. */
export function buildAll() {
  return buildParts(['processes', 'pages']);
}

/** @param {Part[]} parts */
async function buildParts(parts) {
  const missing = () => {
    const state = sourceState();
    return { state, parts: parts.filter(part => !isBuilt(part, state)) };
  };
  if (missing().parts.length === 0) return;
  const endTurn = takeTurn('build');
  try {
    const { state, parts } = missing();
    if (parts.length === 0) return;
    console.log('Building…');
    await Promise.all(parts.map(part => PARTS[part]())).catch(giveUpWithoutRoom);
    for (const part of parts) writeFileSync(stampOf(part), state);
  } finally {
    endTurn();
  }
}

/** @param {unknown} error @returns {never} */
function giveUpWithoutRoom(error) {
  if (!/ENOSPC|no space left/i.test(String(error))) throw error;
  giveUp(`Zarvo could not be built. ${wayOut([root, 40])}`);
}

/** Where it stands from which sources a part was built. @param {Part} part */
function stampOf(part) {
  return join(root, 'dist', `.built-${part}`);
}

/** @param {Part} part @param {string} state */
function isBuilt(part, state) {
  const stamp = stampOf(part);
  return existsSync(stamp) && readFileSync(stamp, 'utf8') === state;
}

async function buildProcesses() {
  const processes = await import('./build-processes.mjs');
  await processes.buildProcesses();
}

async function buildPages() {
  mendPacker();
  const vite = await import('vite');
  const { NODE_ENV } = process.env;
  // A test runner's own setting would have React built for development, many times as slow as users get it.
  process.env.NODE_ENV = 'production';
  const pages = await vite.build({ configFile: join(root, 'pages', 'vite.config.ts'), logLevel: 'warn' });
  if (!('output' in pages)) throw new Error('The pages were not built once.');
  keepLastPages(
    join(root, 'dist'),
    pages.output.map(file => file.fileName),
  );
  // The setting goes again, since tests that this process starts need React's other build.
  if (NODE_ENV === undefined) delete process.env.NODE_ENV;
  else process.env.NODE_ENV = NODE_ENV;
}

/** A changed test needs no new build. */
const UNBUILT = /^(node_modules|dist)$|\.test\.tsx?$/;

/** What the build calls itself, and names, sizes and times of all sources: a few milliseconds for some thousand files. */
function sourceState() {
  const digest = createHash('sha256').update(
    `${process.execPath} ${process.version} ${version()} ${commit()}`,
  );
  for (const source of SOURCES) addToDigest(digest, join(root, source));
  return digest.digest('hex');
}

/** @param {import('node:crypto').Hash} digest @param {string} path */
function addToDigest(digest, path) {
  const status = statSync(path);
  if (!status.isDirectory()) {
    digest.update(`${path} ${status.size} ${status.mtimeMs}\n`);
    return;
  }
  for (const name of readdirSync(path).sort()) {
    if (!UNBUILT.test(name)) addToDigest(digest, join(path, name));
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  await (process.argv[2] === 'processes' ? buildParts(['processes']) : buildAll());
}
