import { isAbsolute, relative, resolve } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';

interface ControlSettings {
  dataFolder: string;
  /** Where accounts, companies and devices are copied to, outside that folder. */
  recordsCopy: string;
  host: string;
  port: number;
  pageOrigins: string[];
  /** Whether another process started this service for itself, and it ends with that one. */
  endsWithParent: boolean;
  /** The online edition; null where it's off. */
  online: { port: number; origin?: string; mostOpen: number } | null;
  /** What a shop pays for having a bill read; 0 where it's free. */
  billReadPaise: number;
}

/** Reads the process's settings; a wrong one stops the start with its sentence. */
export function readSettings(environment: NodeJS.ProcessEnv): ControlSettings {
  const {
    ZARVO_CONTROL_DATA: dataFolder = '',
    ZARVO_CONTROL_COPY: recordsCopy = `${resolve(dataFolder)}-accounts.db`,
    ZARVO_CONTROL_HOST: host = '127.0.0.1',
    ZARVO_CONTROL_PORT: port = '0',
    ZARVO_PAGE_ORIGINS: origins = PAGE_ORIGIN,
    ZARVO_CONTROL_ENDS_WITH_PARENT: endsWithParent = '',
    ZARVO_ONLINE_PORT: onlinePort = '',
    ZARVO_ONLINE_ORIGIN: onlineOrigin = '',
    ZARVO_ONLINE_READERS: onlineReaders = '4',
    ZARVO_BILL_READ_PAISE: billReadPaise = '0',
  } = environment;
  if (!isAbsolute(dataFolder)) {
    throw new Error('ZARVO_CONTROL_DATA must name the folder for accounts and backups by its absolute path.');
  }
  if (!isAbsolute(recordsCopy) || isInside(dataFolder, recordsCopy)) {
    throw new Error('ZARVO_CONTROL_COPY must name a file outside that folder by its absolute path.');
  }
  if (!isPort(port)) throw new Error('ZARVO_CONTROL_PORT must be a port number; 0 takes any free one.');
  if (onlinePort && !(isPort(onlinePort) && Number(onlinePort) > 0)) {
    throw new Error('ZARVO_ONLINE_PORT must be a port number.');
  }
  if (!/^[1-9]\d{0,2}$/.test(onlineReaders)) {
    throw new Error(
      'ZARVO_ONLINE_READERS must be a number from 1 to 999: how many backups are read at once.',
    );
  }
  if (!/^\d{0,7}$/.test(billReadPaise)) {
    throw new Error('ZARVO_BILL_READ_PAISE must be the price of a read in whole paise, such as 250.');
  }
  return {
    dataFolder,
    recordsCopy,
    host,
    port: Number(port),
    pageOrigins: origins.split(',').map(origin => readOrigin(origin, MANY_ORIGINS)),
    endsWithParent: endsWithParent === '1',
    online: onlinePort
      ? {
          port: Number(onlinePort),
          mostOpen: Number(onlineReaders),
          ...(onlineOrigin && { origin: readOrigin(onlineOrigin, ONE_ORIGIN) }),
        }
      : null,
    billReadPaise: Number(billReadPaise),
  };
}

function isInside(folder: string, file: string): boolean {
  const way = relative(folder, file);
  return !way.startsWith('..') && !isAbsolute(way);
}

function isPort(text: string): boolean {
  return /^\d{1,5}$/.test(text) && Number(text) <= 65_535;
}

const MANY_ORIGINS =
  'ZARVO_PAGE_ORIGINS must list origins such as https://shop.example, separated by commas.';
const ONE_ORIGIN = 'ZARVO_ONLINE_ORIGIN must be an origin such as https://books.example.';

function readOrigin(text: string, refusal: string): string {
  const origin = text.trim();
  if (URL.canParse(origin) && new URL(origin).origin === origin) return origin;
  throw new Error(refusal);
}
