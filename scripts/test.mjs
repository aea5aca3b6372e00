import { buildAll } from './build.mjs';
import { runs, setUp } from './setup.mjs';

// Everything that a change must pass, the quick answers first.

setUp();
await buildAll();

const only = ['--passWithNoTests', ...process.argv.slice(2)];
const steps = [
  ['npm', 'run', '--silent', 'types'],
  ['npm', 'run', '--silent', 'lint'],
  ['npm', 'run', '--silent', 'directions'],
  ['node', 'scripts/check-first-load.mjs'],
  // One after the other: pages that wait for a busy computer would fail for no fault of theirs.
  ['npx', 'vitest', 'run', '--project=node', '--project=road', ...only],
  ['npx', 'vitest', 'run', '--project=browser', ...only],
];
for (const [command = '', ...parameters] of steps) {
  if (!runs(command, parameters)) process.exit(1);
}
