import { copyFileSync, existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { BOOKS_COMMANDS, SERVICE_COMMANDS } from '../packages/native-contract/src/service-commands.mjs';
import { discardSync } from '../packages/service/src/held-files.mjs';
import { commit, version } from './build-name.mjs';
import { makeBackend } from './make-backend.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));
const DIST = join(root, 'dist');
const DESKTOP = join(DIST, 'desktop');

/** Every script that Node.js or a worker thread starts; a process's own name leads to its folder. */
const ENTRIES = {
  engine: ['main', 'books-worker', 'report-worker', 'backup-worker', 'last-year-worker', ...BOOKS_COMMANDS],
  control: ['main', ...SERVICE_COMMANDS],
  reader: ['main'],
};

/** The reader's packages, which are there only once somebody reads a photo. @type {string[]} */
export const READER_PACKAGES = Object.keys(
  JSON.parse(readFileSync(join(root, 'reader', 'package.json'), 'utf8')).dependencies,
);

/** @type {import('esbuild').BuildOptions} */
const PROCESS = {
  bundle: true,
  platform: 'node',
  format: 'esm',
  target: 'node20',
  sourcemap: 'linked',
  external: ['better-sqlite3', ...READER_PACKAGES],
  loader: { '.woff2': 'base64' },
  // The import has a name that no bundled package uses, since the bundler doesn't know of this line.
  banner: {
    js: "import { createRequire as requireFrom } from 'node:module'; const require = requireFrom(import.meta.url);",
  },
  define: {
    ZARVO_VERSION: JSON.stringify(version()),
    ZARVO_COMMIT: JSON.stringify(commit()),
    // The pages' build takes the same receiver.
    ZARVO_USAGE_RECEIVER: JSON.stringify(process.env.VITE_USAGE_RECEIVER ?? ''),
  },
  logLevel: 'warning',
};

/** Scripts that the desktop process puts into the pages of its window, each with `start` on a local `page`. */
const PAGE_SCRIPTS = ['host', 'view'].map(name => join(root, 'desktop/src/platform/page', `${name}.ts`));

/** Bundles the processes into `dist`, each beside its source maps; takes well under a second. */
export async function buildProcesses() {
  const entries = Object.entries(ENTRIES).flatMap(([room, names]) =>
    names.map(name => join(root, room, 'src', `${name}.ts`)).filter(existsSync),
  );
  await Promise.all([
    build({ ...PROCESS, entryPoints: entries, outbase: root, outdir: DIST, entryNames: '[dir]/../[name]' }),
    buildDesktop(),
  ]);
  copyServiceThreads(join(DIST, 'control'));
  // These files tell which packages to install beside the built reader, as soon as somebody can wait for them.
  for (const file of ['package.json', 'package-lock.json']) {
    copyFileSync(join(root, 'reader', file), join(DIST, 'reader', file));
  }
  makeBackend();
  await build({
    entryPoints: PAGE_SCRIPTS,
    outdir: join(DESKTOP, 'page'),
    bundle: true,
    format: 'iife',
    globalName: 'page',
    target: 'chrome120',
    logLevel: 'warning',
  });
}

/**
 * The control service starts its threads from files beside the bundle that it is in.
 * @param {string} folder
 */
export function copyServiceThreads(folder) {
  for (const worker of ['pages-worker.mjs', 'journal-worker.mjs', 'room-worker.mjs']) {
    copyFileSync(join(root, 'control', 'src', worker), join(folder, worker));
  }
}

/** Bundles the desktop process in parts: the window is on its way before the rest of the program has been read. */
async function buildDesktop() {
  const { metafile } = await build({
    ...PROCESS,
    entryPoints: ['main', 'service-command'].map(name => join(root, 'desktop', 'src', `${name}.ts`)),
    outdir: DESKTOP,
    splitting: true,
    chunkNames: '[name]-[hash]',
    metafile: true,
  });
  const written = new Set(Object.keys(metafile.outputs).map(file => basename(file)));
  for (const name of readdirSync(DESKTOP)) {
    if (/\.js(\.map)?$/.test(name) && !written.has(name)) discardSync(join(DESKTOP, name));
  }
}
