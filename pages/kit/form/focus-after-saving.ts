import { useLayoutEffect, useRef } from 'react';
import { focusedElement } from '../keyboard/focus-context';
import { DIALOG_SELECTOR, focusAndSelect } from '../keyboard/page-elements';

/** Disabled fields lose the focus; it goes on as soon as they can take it again. */
export function useFocusAfterSaving(saving: boolean) {
  const next = useRef<(() => Element | null) | null>(null);
  useLayoutEffect(() => {
    if (saving || !next.current) return;
    const target = next.current();
    next.current = null;
    if (!hasMovedOn() && target instanceof HTMLElement && target.isConnected) focusAndSelect(target);
  });
  return (find: () => Element | null) => {
    next.current = find;
  };
}

/**
 * Where fields are disabled by themselves, while they are saved or editing is paused: the focus comes back, unless it
 * has gone elsewhere.
 */
export function useFocusKept(disabled: boolean): void {
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (disabled) {
      before.current = focusedElement();
      return;
    }
    const field = before.current;
    before.current = null;
    if (field instanceof HTMLElement && !focusedElement()) focusAndSelect(field);
  }, [disabled]);
}

/** A dialog that closed meanwhile, such as the one that asks for the PIN, found nothing to give the focus to. */
function hasMovedOn(): boolean {
  const focused = focusedElement();
  return focused !== null && !focused.matches(DIALOG_SELECTOR) && !focused.closest('form, [data-closed]');
}
