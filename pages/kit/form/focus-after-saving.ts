import { useLayoutEffect, useRef } from 'react';
import { focusAndSelect } from '../keyboard/page-elements';

/** Disabled fields lose the focus; it goes on as soon as they can take it again. */
export function useFocusAfterSaving(saving: boolean) {
  const next = useRef<(() => Element | null) | null>(null);
  useLayoutEffect(() => {
    if (saving || !next.current) return;
    const target = next.current();
    next.current = null;
    const focused = document.activeElement;
    const movedOn = focused && focused !== document.body && !focused.closest('form');
    if (!movedOn && target instanceof HTMLElement && target.isConnected) focusAndSelect(target);
  });
  return (find: () => Element | null) => {
    next.current = find;
  };
}
