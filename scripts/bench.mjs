import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { buildAll } from './build.mjs';
import { root, runs, setUp } from './setup.mjs';

// Runs every file in the rooms' `bench` folders, or those named on the command line: npm run bench books.

setUp();
await buildAll();
const { build } = await import('esbuild');
const { READER_PACKAGES } = await import('./build-processes.mjs');

const packages = readdirSync(join(root, 'packages')).map(name => join('packages', name));
const wanted = process.argv.slice(2);
const environment = { ...process.env, ZARVO_BROWSER_BIN: findBrowser() ?? '' };

for (const room of ['engine', 'control', 'reader', 'desktop', 'pages', ...packages, 'tests']) {
  const folder = join(root, room, 'bench');
  for (const file of existsSync(folder) ? readdirSync(folder) : []) {
    const name = file.replace(/\.ts$/, '');
    if (wanted.length && !wanted.includes(name)) continue;
    const outfile = join(root, 'dist', room, 'bench', `${name}.js`);
    await build({
      entryPoints: [join(folder, file)],
      outfile,
      bundle: true,
      platform: 'node',
      format: 'esm',
      target: 'node20',
      external: ['better-sqlite3', 'esbuild', 'playwright', 'vite', ...READER_PACKAGES],
      loader: { '.woff2': 'base64' },
      banner: {
        js: "import { createRequire as requireFrom } from 'node:module'; const require = requireFrom(import.meta.url);",
      },
      logLevel: 'warning',
    });
    console.log(`\n${join(room, 'bench', file)}`);
    if (!runs('node', [outfile], environment)) process.exit(1);
  }
}
