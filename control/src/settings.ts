import { isAbsolute } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';

interface ControlSettings {
  dataFolder: string;
  host: string;
  port: number;
  pageOrigins: string[];
  /** For a service that another process started for itself. */
  endsWithParent: boolean;
}

/** Reads the process's settings; a wrong one stops the start with its sentence. */
export function readSettings(environment: NodeJS.ProcessEnv): ControlSettings {
  const {
    ZARVO_CONTROL_DATA: dataFolder = '',
    ZARVO_CONTROL_HOST: host = '127.0.0.1',
    ZARVO_CONTROL_PORT: port = '0',
    ZARVO_PAGE_ORIGINS: origins = PAGE_ORIGIN,
    ZARVO_CONTROL_ENDS_WITH_PARENT: endsWithParent = '',
  } = environment;
  if (!isAbsolute(dataFolder)) {
    throw new Error('ZARVO_CONTROL_DATA must name the folder for accounts and backups by its absolute path.');
  }
  if (!/^\d{1,5}$/.test(port) || Number(port) > 65_535) {
    throw new Error('ZARVO_CONTROL_PORT must be a port number; 0 takes any free one.');
  }
  return {
    dataFolder,
    host,
    port: Number(port),
    pageOrigins: origins.split(',').map(readOrigin),
    endsWithParent: endsWithParent === '1',
  };
}

function readOrigin(text: string): string {
  const origin = text.trim();
  if (URL.canParse(origin) && new URL(origin).origin === origin) return origin;
  throw new Error('ZARVO_PAGE_ORIGINS must list origins such as https://shop.example, separated by commas.');
}
