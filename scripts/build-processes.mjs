import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const root = fileURLToPath(new URL('..', import.meta.url));

/** Every script that Node.js or a worker thread starts; a process's own name leads to its folder. */
const ENTRIES = {
  desktop: ['main'],
  engine: ['main', 'books-worker', 'report-worker'],
  control: ['main'],
};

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
    external: ['better-sqlite3'],
    banner: {
      js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);",
    },
    logLevel: 'warning',
  });
}
