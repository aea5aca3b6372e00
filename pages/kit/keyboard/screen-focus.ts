import { FOCUSABLE_SELECTOR, isLaidOut, mainContent } from './page-elements';

/**
 * An element, then all around it that can take the focus. The field of a cell goes once it is left, and the list around
 * it stays.
 */
export type FocusPlace = readonly HTMLElement[];

let onScreen: FocusPlace = [];

/** Notes where on the screen the focus is; menus and dialogs stand beside it and take the focus for a while. */
export function noteScreenFocus({ target }: FocusEvent): void {
  if (target instanceof HTMLElement && mainContent()?.contains(target)) onScreen = placeOf(target);
}

/** The place of the focus, for whatever takes the focus for a while. */
export function focusedPlace(): FocusPlace {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && focused !== document.body ? placeOf(focused) : [];
}

/**
 * Gives the focus back to the place where it was. Where nothing is left of that, it goes to the dialog that is still
 * open, else to where the user was on the screen. False when that is gone too.
 */
export function returnFocus(place: FocusPlace): boolean {
  const dialogs = document.querySelectorAll<HTMLElement>('[data-slot=dialog-content]:not([data-closed])');
  const below = dialogs.length ? [...dialogs].slice(-1) : onScreen;
  const target = [...place, ...below].find(canTakeFocus);
  target?.focus({ preventScroll: true });
  return target !== undefined;
}

function placeOf(element: HTMLElement): FocusPlace {
  const place = [element];
  // A cell may go when its line gets another item or account. The line's first cell names that, and stays.
  const firstCell = element.closest('[data-line]')?.querySelector<HTMLElement>('input, select');
  if (firstCell) place.push(firstCell);
  let around = element.parentElement?.closest<HTMLElement>(FOCUSABLE_SELECTOR);
  while (around) {
    place.push(around);
    around = around.parentElement?.closest<HTMLElement>(FOCUSABLE_SELECTOR);
  }
  return place;
}

function canTakeFocus(element: HTMLElement): boolean {
  return (
    element.isConnected &&
    !element.matches(':disabled') &&
    !element.closest('[data-closed]') &&
    isLaidOut(element)
  );
}
