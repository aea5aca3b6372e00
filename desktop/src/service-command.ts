import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { SERVICE_COMMANDS } from '@zarvo/native-contract/service-commands';
import { readSettings } from './settings';

// `zarvo next-year`: an installed Zarvo passes on what follows its name to the account service's commands, for the
// accounts that lie on this computer.

const folder = fileURLToPath(new URL('../control', import.meta.url));
const [name = ''] = process.argv.slice(2);

const { userData, controlUrl } = readSettings();
if (!SERVICE_COMMANDS.includes(name)) {
  console.error(`Zarvo has no command “${name}”. It has: ${SERVICE_COMMANDS.join(', ')}.`);
  process.exitCode = 1;
} else if (controlUrl) {
  console.error(`The accounts of this computer are kept by ${controlUrl}. Give the command there.`);
  process.exitCode = 1;
} else {
  process.env.ZARVO_CONTROL_DATA ??= join(userData, 'control');
  await import(pathToFileURL(join(folder, `${name}.js`)).href);
}
