import { dirname } from 'node:path';
import { build } from 'esbuild';
import { copyServiceThreads, READER_PACKAGES } from './build-processes.mjs';

/**
 * Makes one script that Node.js runs of a file for developers, which may use what tests use.
 * @param {string} file @param {string} outfile
 */
export async function bundleTool(file, outfile) {
  await build({
    entryPoints: [file],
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
  copyServiceThreads(dirname(outfile));
}
