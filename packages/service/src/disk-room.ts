import { statfsSync } from 'node:fs';

const MEGABYTE = 1024 * 1024;
/** With only some kilobytes left, a database that maps its journal's index into memory takes its process down. */
const LEAST_BYTES = MEGABYTE;

let dataFolder: string | null = null;

/** What this thread works with lies there: whatever fails on that disk may do so because it is full. */
export function noteDataFolder(folder: string): void {
  dataFolder = folder;
}

export function isDataDiskFull(): boolean {
  return dataFolder !== null && !hasRoom(dataFolder);
}

export function hasRoom(folder: string, bytes = LEAST_BYTES): boolean {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize >= bytes;
  } catch {
    // Whoever goes on finds out what is wrong with that folder.
    return true;
  }
}
