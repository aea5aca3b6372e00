import { tabsBridge } from '../host/bridges';
import type { EntryDraftKeeper } from './draft-keeper';

/** Of every entry on the page. */
const openKeepers = new Set<EntryDraftKeeper>();

/** The desktop asks before it closes a tab with unsaved work; this tells it whether there is any. */
export function reportUnsavedWork(): void {
  const dirty = [...openKeepers].some(keeper => keeper.dirty);
  tabsBridge()
    ?.update({ dirty })
    .catch(() => undefined);
}

export function addOpenKeeper(keeper: EntryDraftKeeper): void {
  openKeepers.add(keeper);
  reportUnsavedWork();
}

export function removeOpenKeeper(keeper: EntryDraftKeeper): void {
  openKeepers.delete(keeper);
  reportUnsavedWork();
}
