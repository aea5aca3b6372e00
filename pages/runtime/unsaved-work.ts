import { ChangeListeners } from './change-listeners';
import { tabsBridge } from './host/bridges';

interface Work {
  /** Something is typed that the books don't hold. */
  readonly dirty: boolean;
  /** No draft has it, and perhaps not the books either: it is gone with its screen. */
  readonly isOnScreenOnly?: true;
}

/** The entries and edits on the page. */
const open = new Set<Work>();
const listeners = new ChangeListeners();
export const onWorkChanged = listeners.subscribe;
let reporting = false;

/**
 * Tells the desktop whether there is unsaved work, since it asks before it closes a tab with any. It is told once of
 * all that changes together: a cell that is kept is no longer typed, but its row is changed.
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
  listeners.tell();
  reportUnsavedWork();
}

/** Whether something is typed on the page that would be lost if its screens started over. */
export function hasWorkOnScreenOnly(): boolean {
  return [...open].some(({ isOnScreenOnly }) => isOnScreenOnly);
}

export function removeWork(work: Work): void {
  open.delete(work);
  listeners.tell();
  reportUnsavedWork();
}
