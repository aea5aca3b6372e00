import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { focusAndSelect, isLaidOut, mainContent } from '../keyboard/page-elements';

/** Where the focus goes when a popup closes: back (true), nowhere (false), or to an element. */
export type FinalFocus = boolean | RefObject<HTMLElement | null> | (() => HTMLElement | null);

/**
 * Stands first inside a popup and gives the focus back the moment it closes. The platform waits until the
 * popup has faded out, and the keys typed meanwhile would be lost.
 */
export function PopupFocus({ finalFocus = true }: { finalFocus?: FinalFocus | undefined }) {
  const marker = useRef<HTMLSpanElement>(null);
  const [openedFrom] = useState(() => document.activeElement);
  const wish = useRef(finalFocus);
  useLayoutEffect(() => {
    wish.current = finalFocus;
  });

  useLayoutEffect(() => {
    const popup = marker.current?.parentElement;
    if (!popup) return;
    let opener = openedFrom;
    let open = true;
    const close = () => {
      if (!open) return;
      open = false;
      giveFocusBack(wish.current, opener);
    };
    const observer = new MutationObserver(() => {
      if (popup.hasAttribute('data-closed')) return close();
      if (!open) opener = document.activeElement;
      open = true;
    });
    observer.observe(popup, { attributeFilter: ['data-closed'] });
    return () => {
      observer.disconnect();
      // A popup taken away while open: its elements are gone once React is done.
      queueMicrotask(close);
    };
  }, [openedFrom]);

  return <span ref={marker} hidden />;
}

function giveFocusBack(wish: FinalFocus, opener: Element | null): void {
  if (wish === false) return;
  const chosen = typeof wish === 'function' ? wish() : wish === true ? null : wish.current;
  const focused = document.activeElement;
  // Who has moved on meanwhile stays there, unless the popup names an element.
  const movedOn = focused && focused !== document.body && !focused.closest('[data-closed]');
  if (chosen) focusAndSelect(chosen);
  else if (!movedOn) (canTakeFocus(opener) ? opener : shownRegion())?.focus({ preventScroll: true });
}

/** Where keys belong while the opener can't have them: the dialog that it stands in, else the screen. */
function shownRegion(): HTMLElement | null {
  const dialogs = document.querySelectorAll<HTMLElement>('[data-slot=dialog-content]:not([data-closed])');
  return [...dialogs].at(-1) ?? mainContent();
}

function canTakeFocus(element: Element | null): element is HTMLElement {
  if (!(element instanceof HTMLElement) || element === document.body) return false;
  return element.isConnected && !element.matches(':disabled') && isLaidOut(element);
}
