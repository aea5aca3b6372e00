import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { installReader } from '../control/src/bill-reader/packages.mjs';
import { findBrowser } from '../desktop/src/platform/find-browser.mjs';
import { buildAll } from './build.mjs';
import { root, setUp } from './setup.mjs';

// Runs every file in the rooms' `bench` folders, or those named on the command line: npm run bench books. One that fails
// holds up no other.

setUp();
await buildAll();
const { bundleTool } = await import('./bundle-tool.mjs');

const packages = readdirSync(join(root, 'packages')).map(name => join('packages', name));
const wanted = process.argv.slice(2);
const environment = { ...process.env, ZARVO_BROWSER_BIN: findBrowser() ?? '' };
/** @type {{ bench: string, seconds: number, passed: boolean }[]} */
const outcomes = [];

for (const room of ['engine', 'control', 'reader', 'desktop', 'pages', ...packages, 'tests']) {
  const folder = join(root, room, 'bench');
  for (const file of existsSync(folder) ? readdirSync(folder) : []) {
    const name = file.replace(/\.ts$/, '');
    if (wanted.length && !wanted.includes(name)) continue;
    const outfile = join(root, 'dist', room, 'bench', `${name}.js`);
    await bundleTool(join(folder, file), outfile);
    if (room === 'reader') await installReader(join(root, 'dist', room));
    const bench = join(room, 'bench', file);
    console.log(`\n${bench}`);
    const begun = performance.now();
    const passed = await passes(outfile);
    if (!passed) console.error(`${bench} failed.`);
    outcomes.push({ bench, seconds: Math.round((performance.now() - begun) / 1000), passed });
  }
}

const longest = Math.max(...outcomes.map(({ bench }) => bench.length));
console.log('\nAll benches');
for (const { bench, seconds, passed } of outcomes) {
  console.log(`${bench.padEnd(longest)}${`${seconds} s`.padStart(8)}  ${passed ? 'measured' : 'failed'}`);
}
if (!outcomes.every(({ passed }) => passed)) process.exitCode = 1;

/**
 * A bench leads a group of processes, so that what a failed one leaves behind, such as a window, ends with it.
 * @param {string} outfile
 */
async function passes(outfile) {
  const isGroup = process.platform !== 'win32';
  const bench = spawn(process.execPath, [outfile], {
    cwd: root,
    stdio: 'inherit',
    env: environment,
    detached: isGroup,
  });
  const endAll = () => {
    try {
      if (isGroup && bench.pid) process.kill(-bench.pid, 'SIGTERM');
    } catch {
      // None of the group's processes is left.
    }
  };
  const stop = () => {
    endAll();
    process.exit(1);
  };
  process.once('SIGINT', stop);
  const [code] = await once(bench, 'exit');
  process.off('SIGINT', stop);
  endAll();
  return code === 0;
}
