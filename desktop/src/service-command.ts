import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { BOOKS_COMMANDS, SERVICE_COMMANDS } from '@zarvo/native-contract/service-commands';
import { messageOf } from '@zarvo/values/message-of';
import { readSettings } from './settings';

// `zarvo next-year`: an installed Zarvo passes on what follows its name to the account service's commands, for the
// accounts that lie on this computer, or to the engine's, for the books.

try {
  await run(process.argv[2] ?? '');
} catch (error) {
  console.error(messageOf(error));
  process.exitCode = 1;
}

async function run(name: string): Promise<void> {
  const { userData, controlUrl } = readSettings();
  if (BOOKS_COMMANDS.includes(name)) {
    process.env.ZARVO_BOOKS = join(userData, 'managed', 'data');
    return runScript('engine', name);
  }
  if (!SERVICE_COMMANDS.includes(name)) {
    const known = [...SERVICE_COMMANDS, ...BOOKS_COMMANDS].join(', ');
    throw new Error(`Zarvo has no command “${name}”. It has: ${known}.`);
  }
  if (controlUrl) {
    throw new Error(`The accounts of this computer are kept by ${controlUrl}. Give the command there.`);
  }
  process.env.ZARVO_CONTROL_DATA ||= ownAccounts(userData);
  await runScript('control', name);
}

async function runScript(room: 'control' | 'engine', name: string): Promise<void> {
  await import(new URL(`../${room}/${name}.js`, import.meta.url).href);
}

/** Finds the folder of this computer's accounts, where Zarvo has kept them since it was first opened. */
function ownAccounts(userData: string): string {
  const accounts = join(userData, 'control');
  if (existsSync(accounts)) return accounts;
  throw new Error(
    'Zarvo has no accounts on this computer yet. Open it and create your company, then give this command again.',
  );
}
