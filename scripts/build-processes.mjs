import { spawnSync } from 'node:child_process';
import { copyFileSync, existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { makeBackend } from './make-backend.mjs';

const root = fileURLToPath(new URL('..', import.meta.url));

/** Every script that Node.js or a worker thread starts; a process's own name leads to its folder. */
const ENTRIES = {
  desktop: ['main'],
  engine: ['main', 'books-worker', 'report-worker', 'backup-worker'],
  control: ['main', 'next-year', 'credit'],
  reader: ['main'],
};

/** They are there only once somebody reads a photo. @type {string[]} */
export const READER_PACKAGES = Object.keys(
  JSON.parse(readFileSync(join(root, 'reader', 'package.json'), 'utf8')).dependencies,
);

/** Scripts that the desktop process puts into the pages of its window, each with `start` on a local `page`. */
const PAGE_SCRIPTS = ['host', 'view'].map(name => join(root, 'desktop/src/platform/page', `${name}.ts`));

/** Bundles the processes into `dist`, each beside its source maps; takes well under a second. */
export async function buildProcesses() {
  const entries = Object.entries(ENTRIES).flatMap(([room, names]) =>
    names.map(name => join(root, room, 'src', `${name}.ts`)).filter(existsSync),
  );
  if (!entries.length) return;
  await build({
    entryPoints: entries,
    outdir: join(root, 'dist'),
    outbase: root,
    entryNames: '[dir]/../[name]',
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    sourcemap: 'linked',
    external: ['better-sqlite3', ...READER_PACKAGES],
    loader: { '.woff2': 'base64' },
    // Under names that no bundled package has: it doesn't know of them.
    banner: {
      js: "import { createRequire as requireFrom } from 'node:module'; const require = requireFrom(import.meta.url);",
    },
    define: { ZARVO_VERSION: JSON.stringify(version()), ZARVO_COMMIT: JSON.stringify(commit()) },
    logLevel: 'warning',
  });
  // They are installed beside the built reader, as soon as somebody can wait for them.
  for (const file of ['package.json', 'package-lock.json']) {
    copyFileSync(join(root, 'reader', file), join(root, 'dist', 'reader', file));
  }
  makeBackend();
  await build({
    entryPoints: PAGE_SCRIPTS,
    outdir: join(root, 'dist/desktop/page'),
    bundle: true,
    format: 'iife',
    globalName: 'page',
    target: 'chrome120',
    logLevel: 'warning',
  });
}

/** @returns {string} */
function version() {
  return JSON.parse(readFileSync(join(root, 'package.json'), 'utf8')).version;
}

/** Empty where the sources came without their history. */
function commit() {
  const { stdout } = spawnSync('git', ['rev-parse', '--short', 'HEAD'], { cwd: root, encoding: 'utf8' });
  return stdout?.trim() ?? '';
}
