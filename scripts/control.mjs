import { spawnSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { BOOKS_COMMANDS, SERVICE_COMMANDS } from '../packages/native-contract/src/service-commands.mjs';
import { setUpPackages } from './setup.mjs';

// Starts the control service by itself, for a server: no window, no browser. With the name of a command, it runs that
// one.

const name = process.argv[2] ?? 'main';
const commands = [...SERVICE_COMMANDS, ...BOOKS_COMMANDS];
if (name !== 'main' && !commands.includes(name)) {
  console.error(`There is no command “${name}”. There are: ${commands.join(', ')}.`);
  process.exit(1);
}

setUpPackages();
// The online edition serves the pages, too.
const parts = process.env.ZARVO_ONLINE_PORT ? [] : ['processes'];
// The build gets a process of its own, whose memory the service doesn't keep for as long as it runs.
const { status } = spawnSync(
  process.execPath,
  [fileURLToPath(new URL('build.mjs', import.meta.url)), ...parts],
  {
    stdio: ['ignore', 'inherit', 'inherit'],
  },
);
if (status !== 0) process.exit(1);
process.setSourceMapsEnabled(true);
// The desktop process's script knows where a shop's own computer keeps its books and its accounts.
const isForOwnComputer =
  BOOKS_COMMANDS.includes(name) || (name !== 'main' && !process.env.ZARVO_CONTROL_DATA);
const script = isForOwnComputer ? 'desktop/service-command' : `control/${name}`;
// The address is computed, since the built file isn't there yet when types are checked.
await import(new URL(`../dist/${script}.js`, import.meta.url).href);
