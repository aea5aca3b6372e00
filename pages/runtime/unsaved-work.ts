import { tabsBridge } from './host/bridges';

interface Work {
  /** Something is typed that the books don't hold. */
  readonly dirty: boolean;
}

/** Entries, and the edits of screens that keep none. */
const open = new Set<Work>();
let reporting = false;

/**
 * The desktop asks before it closes a tab with unsaved work; this tells it whether there is any. Once for all that
 * changes together: a cell that is kept is no longer typed, but its row is changed.
 */
export function reportUnsavedWork(): void {
  if (reporting) return;
  reporting = true;
  queueMicrotask(() => {
    reporting = false;
    const dirty = [...open].some(work => work.dirty);
    tabsBridge()
      ?.update({ dirty })
      .catch(() => undefined);
  });
}

export function addWork(work: Work): void {
  open.add(work);
  reportUnsavedWork();
}

export function removeWork(work: Work): void {
  open.delete(work);
  reportUnsavedWork();
}
