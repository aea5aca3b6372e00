import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { UpdateLog } from '../platform';
import { Installation } from './installation';
import { PackageUpdater } from './package-updater';
import { START_FILE } from './release.mjs';

/** What a package says of itself; a program that was built to be started in place has no such record. */
interface PackageRecord {
  version: string;
  updates?: { feed?: string; publicKey: string };
}

/** Opens the updater; null unless this is a package that was started as one, and somebody signs updates for it. */
export async function openUpdater(
  resources: string,
  environment: NodeJS.ProcessEnv,
  log: UpdateLog,
): Promise<PackageUpdater | null> {
  const record = await readFile(join(resources, 'package.json'), 'utf8').catch(() => null);
  if (record === null) return null;
  const { version, updates }: PackageRecord = JSON.parse(record);
  const feed = environment.ZARVO_UPDATE_FEED || updates?.feed;
  if (!feed || !updates) return null;
  const folder = dirname(resources);
  const isStartedAsPackage = environment.APPIMAGE === join(folder, START_FILE);
  if (process.platform === 'linux' && !isStartedAsPackage) return null;
  return new PackageUpdater({
    installation: new Installation(folder, version),
    feed,
    publicKey: updates.publicKey,
    log,
  });
}
