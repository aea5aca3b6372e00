import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { commit, version } from './build-name.mjs';
import { keepLastPages } from './page-files.mjs';
import { mendPacker, root } from './setup.mjs';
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
const stamp = join(root, 'dist', '.built');

/** Builds processes and pages into `dist`, unless nothing has changed since the last time. */
export async function buildAll() {
  if (isBuilt(sourceState())) return;
  const endTurn = takeTurn('build');
  try {
    const state = sourceState();
    if (isBuilt(state)) return;
    await build();
    mkdirSync(join(root, 'dist'), { recursive: true });
    writeFileSync(stamp, state);
  } finally {
    endTurn();
  }
}

/** @param {string} state */
function isBuilt(state) {
  return existsSync(stamp) && readFileSync(stamp, 'utf8') === state;
}

async function build() {
  console.log('Building…');
  mendPacker();
  const [{ buildProcesses }, vite] = await Promise.all([import('./build-processes.mjs'), import('vite')]);
  const { NODE_ENV } = process.env;
  // A test runner's own setting would have React built for development, many times as slow as users get it.
  process.env.NODE_ENV = 'production';
  const [pages] = await Promise.all([
    vite.build({ configFile: join(root, 'pages', 'vite.config.ts'), logLevel: 'warn' }),
    buildProcesses(),
  ]);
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

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildAll();
