import { isAbsolute } from 'node:path';
import { messageOf } from '@zarvo/values/message-of';
import { trustedControlURL } from './host/control-origin';
import { userDataFolder } from './platform/folders';

export interface Settings {
  userData: string;
  /** Origin of the server that the pages come from while they are being worked on. */
  pageServer: string | null;
  /** Origin of the control service; without one, this process runs the project's own. */
  controlUrl: string | null;
  /** The first look for updates comes after this; tests can't wait as long as users do. */
  firstUpdateCheckMs?: number;
}

/** What the environment says about this run. A setting that can't be meant stops the start. */
export function readSettings(environment: NodeJS.ProcessEnv = process.env): Settings {
  const { ZARVO_USER_DATA_DIR: userData, ZARVO_UI_DEV_URL: pages, ZARVO_CONTROL_URL: control } = environment;
  const { ZARVO_FIRST_UPDATE_CHECK_MS: firstUpdateCheck } = environment;
  if (userData && !isAbsolute(userData)) throw new Error('ZARVO_USER_DATA_DIR must be an absolute path');
  return {
    userData: userData || userDataFolder(environment),
    pageServer: pages ? pageServer(pages) : null,
    controlUrl: control ? controlService(control) : null,
    ...(firstUpdateCheck && { firstUpdateCheckMs: Number(firstUpdateCheck) }),
  };
}

function controlService(address: string): string {
  try {
    return trustedControlURL(address);
  } catch (error) {
    // Whoever has set it wrong reads only this, in a box in place of the window.
    throw new Error(
      `ZARVO_CONTROL_URL must be an address such as https://zarvo.example: ${messageOf(error)}`,
    );
  }
}

function pageServer(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : null;
  const isLoopback = url?.protocol === 'http:' && ['localhost', '127.0.0.1'].includes(url.hostname);
  if (!isLoopback || url.username || url.password) throw new Error('Development UI must use loopback HTTP');
  return url.origin;
}
