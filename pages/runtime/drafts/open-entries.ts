import { addWork, removeWork } from '../unsaved-work';

interface OpenEntry {
  /** Something is typed that the books don't hold. */
  readonly dirty: boolean;
  /** The entry's books don't answer in this tab any more. */
  readonly isAway: boolean;
  flush(): Promise<boolean>;
}

/** The entries on the page, and those that wait for their books to come back. */
const openEntries = new Set<OpenEntry>();

export function addOpenEntry(entry: OpenEntry): void {
  openEntries.add(entry);
  addWork(entry);
}

export function removeOpenEntry(entry: OpenEntry): void {
  openEntries.delete(entry);
  removeWork(entry);
}

/**
 * Stores all open entries, before the page gets other books, and before a draft is read that one of them may be about
 * to write. False when some entry could not be stored.
 */
export async function storeOpenEntries(): Promise<boolean> {
  const reachable = [...openEntries].filter(entry => !entry.isAway);
  const stored = await Promise.all(reachable.map(entry => entry.flush()));
  return stored.every(Boolean);
}
