import { useLayoutEffect, useRef } from 'react';
import { focusedElement } from '../keyboard/focus-context';
import { DIALOG_SELECTOR, focusAndSelect, mainContent } from '../keyboard/page-elements';

/** Disabled fields lose the focus; it goes on as soon as they can take it again. */
export function useFocusAfterSaving(saving: boolean) {
  const next = useRef<(() => Element | null) | null>(null);
  useLayoutEffect(() => {
    if (saving || !next.current) return;
    const target = next.current();
    next.current = null;
    if (target instanceof HTMLElement && target.isConnected && !hasMovedOn(target)) focusAndSelect(target);
  });
  return (find: () => Element | null) => {
    next.current = find;
  };
}

/**
 * Gives the focus back to fields that lose it while they alone are disabled, because they are saved or editing is
 * paused; not where it has gone elsewhere.
 */
export function useFocusKept(disabled: boolean, giveBack = focusAndSelect): void {
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (disabled) {
      before.current = focusedElement();
      return;
    }
    const field = before.current;
    before.current = null;
    const focused = focusedElement();
    // A dialog that closed meanwhile found no field, and left the focus to the screen as a whole.
    const isNowhere = focused === null || focused === mainContent();
    if (field instanceof HTMLElement && isNowhere) giveBack(field);
  }, [disabled, giveBack]);
}

/**
 * Whether the focus is elsewhere for good. A dialog that closed meanwhile, such as the one that asks for the PIN, found
 * nothing to give it to; one that was itself saved has given it to the screen.
 */
function hasMovedOn(target: Element): boolean {
  const focused = focusedElement();
  if (!focused || focused.matches(DIALOG_SELECTOR) || focused.closest('[data-closed]')) return false;
  return !focused.closest('form') || focused.closest(DIALOG_SELECTOR) !== target.closest(DIALOG_SELECTOR);
}
