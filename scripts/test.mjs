import { buildAll } from './build.mjs';
import { runs, setUp } from './setup.mjs';

// Everything that a change must pass, the quick answers first.

setUp();
await buildAll();

const steps = [
  ['npm', 'run', '--silent', 'types'],
  ['npm', 'run', '--silent', 'lint'],
  ['npm', 'run', '--silent', 'directions'],
  ['npx', 'vitest', 'run', ...process.argv.slice(2)],
];
for (const [command = '', ...parameters] of steps) {
  if (!runs(command, parameters)) process.exit(1);
}
