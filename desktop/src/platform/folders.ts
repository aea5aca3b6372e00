import { accessSync, constants, mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where each system wants an application to keep its own files. */
export function userDataFolder(
  environment: NodeJS.ProcessEnv = process.env,
  system: NodeJS.Platform = process.platform,
): string {
  if (system === 'win32') return join(environment.APPDATA ?? join(homedir(), 'AppData', 'Roaming'), 'Zarvo');
  if (system === 'darwin') return join(homedir(), 'Library', 'Application Support', 'Zarvo');
  return join(environment.XDG_CONFIG_HOME || join(homedir(), '.config'), 'Zarvo');
}

/** Makes a folder for its owner alone, or says that it can't be used. At a start, each turn of waiting would count. */
export function makeFolder(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    accessSync(folder, constants.W_OK);
  } catch {
    throw new Error(`The folder ${folder} cannot be written`);
  }
}
