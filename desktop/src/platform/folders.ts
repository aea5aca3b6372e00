import { accessSync, constants, existsSync, mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/**
 * The folder in which an application of this system keeps its own files. Windows copies the roaming ones over an
 * office's network at each sign-in: that is no place for books, but those that lie there stay.
 */
export function userDataFolder(
  environment: NodeJS.ProcessEnv = process.env,
  system: NodeJS.Platform = process.platform,
): string {
  if (system === 'win32') {
    const { APPDATA: roaming, LOCALAPPDATA: local = join(homedir(), 'AppData', 'Local') } = environment;
    const earlier = roaming && join(roaming, 'Zarvo');
    return earlier && existsSync(earlier) ? earlier : join(local, 'Zarvo');
  }
  if (system === 'darwin') return join(homedir(), 'Library', 'Application Support', 'Zarvo');
  return join(environment.XDG_CONFIG_HOME || join(homedir(), '.config'), 'Zarvo');
}

/**
 * Makes a folder for its owner alone, or says that it can't be used. It does so in one go, since each turn of waiting
 * would count at a start.
 */
export function makeFolder(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    accessSync(folder, constants.W_OK);
  } catch {
    throw new Error(`The folder ${folder} cannot be written`);
  }
}
