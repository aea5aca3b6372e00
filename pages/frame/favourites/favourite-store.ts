import { useSyncExternalStore } from 'react';
import { ChangeListeners } from '~/runtime/change-listeners';
import { runtimeConfig } from '~/runtime/session/runtime-config';
import { readStoredText, writeStoredText } from '~/runtime/stored-text';
import { type HomeFavourite, parseFavourites, READERS_DEFAULTS } from './favourites';

// All windows of this computer share the favourites.

const KEY = 'zarvo.home-favourites';

const listeners = new ChangeListeners(followOtherWindows);
/** The text that the storage would not take. It holds for this page until a later save succeeds. */
let unsaved: string | null = null;
let read: { text: string | null; forReader: boolean; list: readonly HomeFavourite[] } | null = null;

function homeFavourites(): readonly HomeFavourite[] {
  const text = unsaved ?? readStoredText(KEY);
  const forReader = isReadersCopy();
  if (read?.text !== text || read.forReader !== forReader) {
    read = { text, forReader, list: parseFavourites(text, forReader ? READERS_DEFAULTS : undefined) };
  }
  return read.list;
}

/** A main device whose editing pauses for a while keeps its Home: the user may be in the middle of it. */
function isReadersCopy(): boolean {
  const { mode } = runtimeConfig();
  return mode === 'managed_readonly' || mode === 'snapshot_readonly';
}

export function saveHomeFavourites(list: readonly HomeFavourite[]): void {
  const text = JSON.stringify(list);
  unsaved = writeStoredText(KEY, text) ? null : text;
  listeners.tell();
}

export function useHomeFavourites(): readonly HomeFavourite[] {
  return useSyncExternalStore(listeners.subscribe, homeFavourites, homeFavourites);
}

function followOtherWindows(): () => void {
  const changedElsewhere = ({ key }: StorageEvent) => {
    if (key === KEY || key === null) listeners.tell();
  };
  window.addEventListener('storage', changedElsewhere);
  return () => window.removeEventListener('storage', changedElsewhere);
}
