import { type RefObject, useEffect, useSyncExternalStore } from 'react';
import { ChangeListeners } from '~/runtime/change-listeners';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { closeOpenList } from '../keyboard/open-list';
import { mainContent } from '../keyboard/page-elements';
import { canHandleScreenKey } from '../keyboard/screen-keys';
import { HEADER_RESIZE_EVENT } from '../screen/list-height';

// One grid at a time takes the whole window: everything above it disappears, what follows it stays.

const HIDDEN_ATTRIBUTE = 'data-full-screen-hidden';
/** The attribute of what stands above a grid and belongs to it. */
export const STAYS_IN_FULL_SCREEN = { 'data-full-screen-stays': '' };

const grids = new Set<HTMLElement>();
const listeners = new ChangeListeners();
let shown: HTMLElement | null = null;
let isPassedOn = false;

/** Lets the grid go full screen by its key; tells whether a grid is. */
export function useFullScreen(element: RefObject<HTMLElement | null>): boolean {
  useEffect(() => {
    const grid = element.current;
    if (!grid) return;
    if (!grids.size) {
      window.addEventListener('keydown', toggleByKey);
      window.addEventListener('keydown', leaveForFilters, { capture: true });
    }
    grids.add(grid);
    if (isPassedOn) {
      isPassedOn = false;
      enterFullScreen(grid);
    }
    return () => {
      grids.delete(grid);
      if (shown === grid) exitFullScreen();
      if (grids.size) return;
      window.removeEventListener('keydown', toggleByKey);
      window.removeEventListener('keydown', leaveForFilters, { capture: true });
    };
  }, [element]);
  return useSyncExternalStore(
    listeners.subscribe,
    () => shown !== null,
    () => false,
  );
}

/** A list that is drawn as another element keeps the window: the next grid to come takes it over. */
export function passFullScreenOn(): void {
  isPassedOn = shown !== null;
}

function enterFullScreen(grid: HTMLElement): void {
  const main = mainContent();
  if (!main?.contains(grid)) return;
  document.documentElement.setAttribute('data-full-screen', '');
  for (let part: Element | null = grid; part && part !== main; part = part.parentElement) {
    for (let above = part.previousElementSibling; above; above = above.previousElementSibling) {
      if (!above.hasAttribute('data-full-screen-stays')) above.setAttribute(HIDDEN_ATTRIBUTE, '');
    }
  }
  if (!grid.contains(document.activeElement)) focusStop(grid)?.focus({ preventScroll: true });
  window.scrollTo(0, 0);
  announce(grid);
}

function exitFullScreen(): void {
  document.documentElement.removeAttribute('data-full-screen');
  for (const hidden of document.querySelectorAll(`[${HIDDEN_ATTRIBUTE}]`))
    hidden.removeAttribute(HIDDEN_ATTRIBUTE);
  announce(null);
}

function focusStop(grid: HTMLElement): HTMLElement | null {
  return grid.matches('[role$=grid]') ? grid : grid.querySelector<HTMLElement>('[role$=grid]');
}

function announce(grid: HTMLElement | null): void {
  shown = grid;
  listeners.tell();
  window.dispatchEvent(new Event(HEADER_RESIZE_EVENT));
}

function toggleByKey(event: KeyboardEvent): void {
  if (!matchesJob(event, 'fullScreen') || !canHandleScreenKey(event)) return;
  event.preventDefault();
  closeOpenList();
  if (shown) {
    exitFullScreen();
    return;
  }
  const inPageOrder = [...grids].sort((a, b) =>
    a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
  );
  const grid = inPageOrder.find(candidate => candidate.contains(document.activeElement)) ?? inPageOrder[0];
  if (grid) enterFullScreen(grid);
}

/** Brings the filters back into the page before the handler of their key looks for them. */
function leaveForFilters(event: KeyboardEvent): void {
  if (shown && matchesJob(event, 'focusFilters')) exitFullScreen();
}
