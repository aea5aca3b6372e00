import { statSync } from 'node:fs';

/** Null where it can't be told. */
type FileState = string | null;

/** What an answer was read from beside its own books, each file or folder as it was before that. */
export type ReadFiles = ReadonlyMap<string, FileState>;

let followed: Map<string, FileState> | null = null;

/** Has what is read from here on in it, until this is called again: a thread answers one read after the other. */
export function followFiles(): ReadFiles {
  followed = new Map();
  return followed;
}

/** To be called before the file or folder is read: what is written meanwhile then counts as a change. */
export function noteFile(path: string): void {
  if (followed && !followed.has(path)) followed.set(path, fileState(path));
}

/** For what couldn't be read, which may pass without any change of the file. */
export function noteTrouble(path: string): void {
  followed?.set(path, null);
}

export function areUnchanged(files: ReadFiles): boolean {
  return [...files].every(([path, state]) => state !== null && state === fileState(path));
}

/** Changes with whatever is written. An empty journal is as good as none: whoever only reads leaves one behind. */
export function fileState(path: string): FileState {
  try {
    const found = statSync(path, { throwIfNoEntry: false });
    return found && (found.size || found.isDirectory()) ? `${found.size} ${found.mtimeMs}` : '';
  } catch {
    return null;
  }
}
