import { apiBase } from '../books/api-base';
import { onRuntimeChange } from '../session/active-session';
import { addWork, removeWork } from '../unsaved-work';

interface OpenEntry {
  /** Something is typed that the books don't hold. */
  readonly dirty: boolean;
  /** The entry's books don't answer in this tab any more. */
  readonly isAway: boolean;
  /** It is on its way into the books, or there. */
  readonly isEnding: boolean;
  flush(): Promise<boolean>;
  /** Gives its draft to books that have lost it. */
  recover(): Promise<void>;
  /** Begins a fresh entry if this one goes on with the draft, which is in the books by now. */
  endSaved(draft: string): Promise<void>;
}

/** The entries on the page, and those that wait for their books to come back. */
const openEntries = new Set<OpenEntry>();

const MOST_LEFT = 20;

/** The last ones that were left unfinished, by their drafts: books that come from a backup may not have these yet. */
const leftEntries = new Map<string, OpenEntry>();

let recovering: Promise<unknown> = Promise.resolve();
let isFollowing = false;

export function addOpenEntry(entry: OpenEntry): void {
  if (!isFollowing) followBooks();
  openEntries.add(entry);
  addWork(entry);
}

export function removeOpenEntry(entry: OpenEntry): void {
  openEntries.delete(entry);
  removeWork(entry);
}

export function rememberLeftEntry(draft: string, entry: OpenEntry): void {
  leftEntries.delete(draft);
  leftEntries.set(draft, entry);
  const [oldest] = leftEntries.keys();
  if (leftEntries.size > MOST_LEFT && oldest) leftEntries.delete(oldest);
}

/** Somebody goes on with the draft, or has dropped it. */
export function forgetLeftEntry(draft: string): void {
  leftEntries.delete(draft);
}

/** Whether the draft is about to go, since this page is saving its entry. */
export function isEndingHere(draft: string): boolean {
  return leftEntries.get(draft)?.isEnding ?? false;
}

/** Whoever comes next on this page has typed none of them. */
export function forgetLeftEntries(): void {
  leftEntries.clear();
}

/** A save has ended whose entry was left meanwhile, and may have been opened again from its draft. */
export function endReopened(draft: string): void {
  for (const entry of openEntries) void entry.endSaved(draft);
}

/** The year's books may be others than before, which know nothing of what was typed last. */
export function recoverEntries(): void {
  const reachable = [...openEntries, ...leftEntries.values()].filter(entry => !entry.isAway);
  recovering = Promise.allSettled(reachable.map(entry => entry.recover()));
}

/**
 * Stores all open entries, before the page gets other books, and before a draft is read that one of them may be about
 * to write. False when some entry could not be stored.
 */
export async function storeOpenEntries(): Promise<boolean> {
  await recovering;
  const reachable = [...openEntries].filter(entry => !entry.isAway);
  const stored = await Promise.all(reachable.map(entry => entry.flush()));
  return stored.every(Boolean);
}

/** Another engine may have another main device's books, or a restored backup. */
function followBooks(): void {
  isFollowing = true;
  let known = apiBase();
  onRuntimeChange(() => {
    if (apiBase() === known) return;
    known = apiBase();
    recoverEntries();
  });
}
