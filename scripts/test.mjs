import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { buildAll } from './build.mjs';
import { root, runs, setUpPages } from './setup.mjs';

// Checks everything that a change must pass, the quick answers first.

setUpPages();
// Tests that need no database go on while a fresh clone compiles it, for most of a minute and on one core.
const setUp = once(
  spawn(process.execPath, [join(root, 'scripts', 'setup.mjs')], { stdio: 'inherit' }),
  'exit',
);
await buildAll();

const only = ['--passWithNoTests', ...process.argv.slice(2)];
const withoutDatabase = [
  ['npm', 'run', '--silent', 'types'],
  ['npm', 'run', '--silent', 'lint'],
  ['npm', 'run', '--silent', 'directions'],
  ['node', 'scripts/check-first-load.mjs'],
  ['npx', 'vitest', 'run', '--project=browser', ...only],
];
// These tests don't run beside those of pages: the ones that wait for a busy computer would fail for no fault of
// theirs.
const withDatabase = ['npx', 'vitest', 'run', '--project=node', '--project=road', ...only];

/** @param {string[]} step */
const passes = ([command = '', ...parameters]) => runs(command, parameters);
const passed = withoutDatabase.every(passes);
const [code] = await setUp;
if (!passed || code !== 0 || !passes(withDatabase)) process.exitCode = 1;
