import { statSync } from 'node:fs';
import { join } from 'node:path';
import { moveSync, removeSync } from '@zarvo/service/held-files';

const COMPANIONS = ['-wal', '-shm', '-journal'];

/** The file of accounts, companies, devices and the list of backups. */
export function recordsFile(folder: string): string {
  return join(folder, 'control.db');
}

/** The file with the pages of a company's backups. */
export function pagesFile(folder: string, store: string): string {
  return join(folder, 'pages', `${store}.db`);
}

/** The file that says how the e-invoice portal is reached, and as whom; there needn't be one. */
export function portalFile(folder: string): string {
  return join(folder, 'gst-portal.json');
}

/** Names the very file that lies at a path now; empty where there is none, or nothing in it. */
export function fileAt(path: string): string {
  const found = statSync(path, { bigint: true, throwIfNoEntry: false });
  return found?.size ? `${found.dev} ${found.ino}` : '';
}

/**
 * Puts a damaged file under another name, where the newest one stays: somebody may still get out of it what nothing
 * else has.
 */
export function putAside(file: string): void {
  if (!fileAt(file)) return;
  const aside = `${file}.damaged`;
  for (const companion of ['', ...COMPANIONS]) {
    removeSync(aside + companion);
    if (statSync(file + companion, { throwIfNoEntry: false })) moveSync(file + companion, aside + companion);
  }
}

export function isPutAside(name: string): boolean {
  return name.includes('.damaged');
}

/**
 * Puts a new file in the place of another. The journal of the old one goes first, since it would be taken for the new
 * one's.
 */
export function putInPlace(made: string, file: string): void {
  for (const companion of COMPANIONS) removeSync(file + companion);
  moveSync(made, file);
}

/** Names the place where a file is made before it is put in its own; whatever an earlier try has left there goes. */
export function beginFile(file: string): string {
  const made = `${file}.new`;
  for (const companion of ['', ...COMPANIONS]) removeSync(made + companion);
  return made;
}
