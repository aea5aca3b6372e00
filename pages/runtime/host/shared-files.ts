import type { SharedFileSet } from '@zarvo/native-contract/bridge';
import { fromBase64 } from '@zarvo/values/base64';
import { counted } from '@zarvo/values/format';
import { useSyncExternalStore } from 'react';
import { ChangeListeners } from '../change-listeners';
import { hostBridge } from './bridges';

export const SHARED_FILES_EVENT = 'zarvo-shared-files';

/** The host takes no file that is larger, and only so many at a time. */
const MOST_FILE_MIB = 20;
const MOST_FILES = 6;

interface SharedFilesState {
  shared: SharedFileSet | null;
  /** The store that the files are meant for; empty until one is chosen. */
  storeId: string;
}

const EMPTY: SharedFilesState = { shared: null, storeId: '' };

const listeners = new ChangeListeners();
let state = EMPTY;
let started = false;

export function getSharedFiles(): SharedFilesState {
  return state;
}

export function useSharedFiles(): SharedFilesState {
  return useSyncExternalStore(listeners.subscribe, getSharedFiles, () => EMPTY);
}

function replace(next: SharedFilesState): void {
  state = next;
  listeners.tell();
}

/** Takes in what other applications on the phone share; `warn` tells the user what was left out. */
export function startSharedFileIntake(warn: (sentence: string) => void): void {
  const host = hostBridge();
  if (started || !host?.sharedFiles) return;
  started = true;
  const take = (shared: SharedFileSet | null) => {
    if (!shared || shared.id === state.shared?.id) return;
    if (shared.files.length === 0) {
      warn(leftOutText(Math.max(1, shared.skipped)));
      forget(shared.id);
      return;
    }
    replace({ shared, storeId: '' });
    window.dispatchEvent(new Event(SHARED_FILES_EVENT));
  };
  host.onSharedFiles?.(take);
  host.sharedFiles().then(take, () => undefined);
}

export function leftOutText(count: number): string {
  const limits = `of up to ${MOST_FILE_MIB} MB, ${MOST_FILES} at a time`;
  const what = count === 1 ? 'file was' : 'files were';
  return `${count} ${what} left out: Zarvo takes PDFs and pictures (JPEG, PNG, WebP) ${limits}.`;
}

export function assignSharedFilesStore(storeId: string): void {
  replace({ ...state, storeId });
}

export function dropSharedFiles(id: string): void {
  if (state.shared?.id !== id) return;
  replace(EMPTY);
  forget(id);
}

/** Tells the host to forget files that it keeps. When that fails, they come again at the next start. */
function forget(id: string): void {
  hostBridge()
    ?.clearSharedFiles?.({ id })
    .catch(() => undefined);
}

export async function sharedFileAsFile(shared: SharedFileSet, index: number): Promise<File> {
  const read = hostBridge()?.readSharedFile;
  const file = shared.files[index];
  if (!read || !file) throw new Error('Shared files are not available here.');
  const bytes = fromBase64(await read({ id: shared.id, index }));
  return new File([bytes], file.name, { type: file.mimeType });
}

/** The name of a single file; of several, how many PDFs and pictures there are. */
export function describeSharedFiles(files: SharedFileSet['files']): string {
  const [first] = files;
  if (first && files.length === 1) return first.name;
  const documents = files.filter(file => file.mimeType === 'application/pdf').length;
  const pictures = files.length - documents;
  return [documents && counted(documents, 'PDF'), pictures && counted(pictures, 'picture')]
    .filter(Boolean)
    .join(' and ');
}

export function formatFileSize(bytes: number): string {
  if (bytes >= 1_000_000) return `${(bytes / 1_000_000).toFixed(1)} MB`;
  return `${Math.max(1, Math.round(bytes / 1_000))} KB`;
}
