import { BOOKS_COMMANDS, SERVICE_COMMANDS } from '../packages/native-contract/src/service-commands.mjs';
import { setUpPackages } from './setup.mjs';

// The control service by itself, for a server: no window, no browser. With the name of a command, that one.

setUpPackages();
if (process.env.ZARVO_ONLINE_PORT) {
  // The online edition serves the pages, too.
  const { buildAll } = await import('./build.mjs');
  await buildAll();
} else {
  const { buildProcesses } = await import('./build-processes.mjs');
  await buildProcesses();
}
process.setSourceMapsEnabled(true);
const [, , command = ''] = process.argv;
const service = SERVICE_COMMANDS.includes(command) ? command : 'main';
// The desktop process knows where the books lie.
const script = BOOKS_COMMANDS.includes(command) ? 'desktop/service-command' : `control/${service}`;
// A computed address: the built file isn't there yet when types are checked.
await import(new URL(`../dist/${script}.js`, import.meta.url).href);
