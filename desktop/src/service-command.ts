import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { SERVICE_COMMANDS } from '@zarvo/native-contract/service-commands';
import { messageOf } from '@zarvo/values/message-of';
import { readSettings } from './settings';

// `zarvo next-year`: an installed Zarvo passes on what follows its name to the account service's commands, for the
// accounts that lie on this computer.

try {
  await run(process.argv[2] ?? '');
} catch (error) {
  console.error(messageOf(error));
  process.exitCode = 1;
}

async function run(name: string): Promise<void> {
  const folder = fileURLToPath(new URL('../control', import.meta.url));
  if (!SERVICE_COMMANDS.includes(name)) {
    throw new Error(`Zarvo has no command “${name}”. It has: ${SERVICE_COMMANDS.join(', ')}.`);
  }
  const { userData, controlUrl } = readSettings();
  if (controlUrl) {
    throw new Error(`The accounts of this computer are kept by ${controlUrl}. Give the command there.`);
  }
  process.env.ZARVO_CONTROL_DATA ||= ownAccounts(userData);
  await import(pathToFileURL(join(folder, `${name}.js`)).href);
}

/** Where Zarvo keeps them since it was first opened. */
function ownAccounts(userData: string): string {
  const accounts = join(userData, 'control');
  if (existsSync(accounts)) return accounts;
  throw new Error(
    'Zarvo has no accounts on this computer yet. Open it and create your company, then give this command again.',
  );
}
