import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'esbuild';
import { buildProcesses } from './build-processes.mjs';
import { root, runs, setUp } from './setup.mjs';

// Runs every file in the `bench` folder of a process, or those named on the command line: npm run bench books.

setUp();
await buildProcesses();

const wanted = process.argv.slice(2);
for (const room of ['engine', 'control', 'desktop', 'pages']) {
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
      loader: { '.woff2': 'base64' },
      external: ['better-sqlite3', 'esbuild', 'playwright', 'vite'],
      banner: {
        js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);",
      },
      logLevel: 'warning',
    });
    if (!runs('node', [outfile])) process.exit(1);
  }
}
