import { useSyncExternalStore } from 'react';
import { ChangeListeners } from '../change-listeners';
import { onRuntimeChange } from '../session/active-session';
import { type BillPhoto, emptyPhotoBill, type PhotoBillState } from './photo-bill';
import { photoBillKey } from './photo-bill-database';
import { readPhotoBill, writePhotoBill } from './photo-bill-records';

// The photo bill of the open year: one for the whole page, kept so that it outlives the page.

const KEEP_AFTER_MS = 300;

interface Load {
  key: string;
  ended: Promise<void>;
  isOver: boolean;
}

let bill = emptyPhotoBill;
let load: Load | null = null;
/**
 * This page has changed the bill since it was written. Without a change it isn't written when the page is hidden:
 * another page may have gone on with it.
 */
let isUnwritten = false;
let keepTimer: ReturnType<typeof setTimeout> | undefined;
let writes = Promise.resolve();
/** The channel that tells for which year another page has written the bill. */
let otherPages: BroadcastChannel | null = null;
const listeners = new ChangeListeners();

export function photoBillState(): PhotoBillState {
  return bill;
}

export const subscribePhotoBill = listeners.subscribe;

export function usePhotoBill(): PhotoBillState {
  return useSyncExternalStore(subscribePhotoBill, photoBillState, () => emptyPhotoBill);
}

/** Whether the open year's photo bill is there. It is loaded for whoever asks. */
export function usePhotoBillReady(): boolean {
  return useSyncExternalStore(followOpenYear, isPhotoBillReady, () => false);
}

function followOpenYear(listener: () => void): () => void {
  const stops = [subscribePhotoBill(listener), onRuntimeChange(loadPhotoBill)];
  void loadPhotoBill();
  return () => {
    for (const stop of stops) stop();
  };
}

export function isPhotoBillReady(): boolean {
  return load?.isOver === true && load.key === photoBillKey();
}

function show(next: PhotoBillState): void {
  bill = next;
  listeners.tell();
}

/** Changes the bill. Where `change` returns the very same state, nothing happens. */
export function updatePhotoBill(change: (bill: PhotoBillState) => PhotoBillState): void {
  const next = change(bill);
  if (next === bill) return;
  isUnwritten = true;
  if (load?.isOver) planKeep();
  show(next);
}

export function resetPhotoBill(): void {
  releasePhotos(bill.photos);
  updatePhotoBill(() => emptyPhotoBill);
}

/** Frees the memory of photos; whoever takes one out of the bill calls this. */
export function releasePhotos(photos: readonly BillPhoto[]): void {
  for (const { url } of photos) URL.revokeObjectURL(url);
}

function planKeep(): void {
  clearTimeout(keepTimer);
  keepTimer = setTimeout(keepPhotoBill, KEEP_AFTER_MS);
}

/** Stores what has changed at once, and ends when all of it is on disk. */
export function keepPhotoBill(): Promise<void> {
  clearTimeout(keepTimer);
  if (!isUnwritten) return writes;
  isUnwritten = false;
  const key = load?.key ?? photoBillKey();
  const kept = bill;
  writes = writes.then(async () => {
    if (await writePhotoBill(key, kept)) otherPages?.postMessage(key);
  });
  return writes;
}

/** Takes up the bill of the open year, after putting that of another year away. */
export function loadPhotoBill(): Promise<void> {
  const key = photoBillKey();
  if (load?.key === key) return load.ended;
  if (load) putAway();
  else followPage();
  const begun: Load = { key, isOver: false, ended: Promise.resolve() };
  load = begun;
  begun.ended = read(begun);
  return begun.ended;
}

function putAway(): void {
  void keepPhotoBill();
  releasePhotos(bill.photos);
  show(emptyPhotoBill);
}

async function read(begun: Load): Promise<void> {
  const kept = await newestBill(begun);
  const isWanted = load === begun && bill === emptyPhotoBill && !isUnwritten;
  if (!isWanted) releasePhotos(kept.photos);
  if (load !== begun) return;
  begun.isOver = true;
  if (isUnwritten) planKeep();
  show(isWanted ? kept : bill);
}

/**
 * Follows what other pages do with the bill: two tabs show the same one, and what is saved in one must not come back
 * from the other.
 */
export async function followOtherPages(): Promise<void> {
  const shown = load;
  if (!shown?.isOver || isUnwritten) return;
  const kept = await newestBill(shown);
  if (load !== shown || isUnwritten) return releasePhotos(kept.photos);
  releasePhotos(bill.photos);
  show(kept);
}

async function newestBill({ key }: Load): Promise<PhotoBillState> {
  // What this page has just written may still be on its way to the disk.
  await writes;
  return (await readPhotoBill(key)) ?? emptyPhotoBill;
}

function followPage(): void {
  const keep = () => {
    if (load?.isOver) void keepPhotoBill();
  };
  window.addEventListener('pagehide', keep);
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') keep();
  });
  otherPages = new BroadcastChannel('zarvo-photo-bill');
  otherPages.addEventListener('message', ({ data }) => {
    if (data === load?.key) void followOtherPages();
  });
}
