import { statSync } from 'node:fs';
import { join } from 'node:path';
import { moveSync, removeSync } from '@zarvo/service/held-files';

const COMPANIONS = ['-wal', '-shm', '-journal'];

/** Accounts, companies, devices and the list of backups. */
export function recordsFile(folder: string): string {
  return join(folder, 'control.db');
}

/** The pages of a company's backups. */
export function pagesFile(folder: string, store: string): string {
  return join(folder, 'pages', `${store}.db`);
}

/** How the e-invoice portal is reached, and as whom; there needn't be one. */
export function portalFile(folder: string): string {
  return join(folder, 'gst-portal.json');
}

/** Which file lies there now; empty where there is none, or nothing in it. */
export function fileAt(path: string): string {
  const found = statSync(path, { bigint: true, throwIfNoEntry: false });
  return found?.size ? `${found.dev} ${found.ino}` : '';
}

/** Somebody may still get out of it what nothing else has, so the newest damaged file stays under another name. */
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

/** Puts a new file in its place. A journal that an old one has left would be taken for its own. */
export function putInPlace(made: string, file: string): void {
  for (const companion of COMPANIONS) removeSync(file + companion);
  moveSync(made, file);
}

/** Where a file is made before it is put in its place; whatever an earlier try has left there goes. */
export function beginFile(file: string): string {
  const made = `${file}.new`;
  for (const companion of ['', ...COMPANIONS]) removeSync(made + companion);
  return made;
}
