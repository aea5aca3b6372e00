import { tabsBridge } from '../host/bridges';

interface OpenEntry {
  /** Something is typed that the books don't hold. */
  readonly dirty: boolean;
  /** Its books don't answer in this tab any more. */
  readonly isAway: boolean;
  flush(): Promise<boolean>;
}

/** Those on the page, and those that wait for their books to come back. */
const openEntries = new Set<OpenEntry>();

/** The desktop asks before it closes a tab with unsaved work; this tells it whether there is any. */
export function reportUnsavedWork(): void {
  const dirty = [...openEntries].some(entry => entry.dirty);
  tabsBridge()
    ?.update({ dirty })
    .catch(() => undefined);
}

export function addOpenEntry(entry: OpenEntry): void {
  openEntries.add(entry);
  reportUnsavedWork();
}

export function removeOpenEntry(entry: OpenEntry): void {
  openEntries.delete(entry);
  reportUnsavedWork();
}

/**
 * Before the page gets other books, and before a draft is read that one of its entries may be about to write. False
 * when some entry could not be stored.
 */
export async function storeOpenEntries(): Promise<boolean> {
  const reachable = [...openEntries].filter(entry => !entry.isAway);
  const stored = await Promise.all(reachable.map(entry => entry.flush()));
  return stored.every(Boolean);
}
