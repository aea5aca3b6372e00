import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import {
  FOCUSABLE_SELECTOR,
  focusAndSelect,
  isLaidOut,
  mainContent,
  visibleElements,
} from '../keyboard/page-elements';
import { lastScreenFocus } from '../keyboard/screen-focus';

export type InitialFocus = RefObject<HTMLElement | null> | (() => HTMLElement | null);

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

/**
 * Focuses what an opened popup begins with. False keeps the platform from doing so a frame later, when the keys
 * typed meanwhile would have gone to what lies below.
 */
export function focusInPopup(wish: InitialFocus | undefined, openedBy: string): false {
  const popup = openPopups('[data-slot$=-content]').at(-1);
  const chosen = typeof wish === 'function' ? wish() : wish?.current;
  // A field focused by touch would call the keyboard over half the screen.
  const first = popup && openedBy !== 'touch' ? visibleElements(popup, FOCUSABLE_SELECTOR)[0] : null;
  if (!popup?.contains(document.activeElement)) (chosen ?? first ?? popup)?.focus({ preventScroll: true });
  return false;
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
  const dialog = openPopups('[data-slot=dialog-content]').at(-1);
  const last = lastScreenFocus();
  return dialog ?? (canTakeFocus(last) ? last : mainContent());
}

function openPopups(selector: string): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(`${selector}:not([data-closed])`)];
}

function canTakeFocus(element: Element | null): element is HTMLElement {
  if (!(element instanceof HTMLElement) || element === document.body) return false;
  return element.isConnected && !element.matches(':disabled') && isLaidOut(element);
}
