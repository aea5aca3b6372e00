import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { FOCUSABLE_SELECTOR, focusAndSelect, mainContent, visibleElements } from '../keyboard/page-elements';
import { type FocusPlace, focusedPlace, returnFocus } from '../keyboard/screen-focus';

export type InitialFocus = RefObject<HTMLElement | null> | (() => HTMLElement | null);

/**
 * Where the focus goes when a popup closes: back to the element that had it (true), whatever ended the popup. Only a
 * choice that leads elsewhere names an element, or leaves the focus to the screen that it opens (false).
 */
export type FinalFocus = boolean | RefObject<HTMLElement | null> | (() => HTMLElement | null);

/**
 * Stands first inside a popup and gives the focus back the moment it closes. The platform waits until the
 * popup has faded out, and the keys typed meanwhile would be lost.
 */
export function PopupFocus({ finalFocus = true }: { finalFocus?: FinalFocus | undefined }) {
  const marker = useRef<HTMLSpanElement>(null);
  const [openedFrom] = useState(focusedPlace);
  const wish = useRef(finalFocus);
  useLayoutEffect(() => {
    wish.current = finalFocus;
  });

  useLayoutEffect(() => {
    const popup = marker.current?.parentElement;
    if (!popup) return;
    let place = openedFrom;
    let open = true;
    const close = () => {
      if (!open) return;
      open = false;
      giveFocusBack(wish.current, place);
    };
    const observer = new MutationObserver(() => {
      if (popup.hasAttribute('data-closed')) return close();
      // A popup that is opened again while it fades out may have the focus already: the place noted before still holds.
      if (!open && !popup.contains(document.activeElement)) place = focusedPlace();
      open = true;
    });
    observer.observe(popup, { attributeFilter: ['data-closed'] });
    return () => {
      observer.disconnect();
      // The popup may be taken away while it is open: its elements are gone once React is done.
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
  const popup = [...document.querySelectorAll<HTMLElement>('[data-slot$=-content]:not([data-closed])')].at(
    -1,
  );
  const chosen = typeof wish === 'function' ? wish() : wish?.current;
  // A field focused by touch would call the keyboard over half the screen.
  const first = popup && openedBy !== 'touch' ? visibleElements(popup, FOCUSABLE_SELECTOR)[0] : null;
  if (!popup?.contains(document.activeElement)) (chosen ?? first ?? popup)?.focus({ preventScroll: true });
  return false;
}

function giveFocusBack(wish: FinalFocus, place: FocusPlace): void {
  if (wish === false) return;
  const chosen = typeof wish === 'function' ? wish() : wish === true ? null : wish.current;
  const focused = document.activeElement;
  // Whoever has moved the focus meanwhile keeps it there, unless the popup names an element.
  const movedOn = focused && focused !== document.body && !focused.closest('[data-closed]');
  if (chosen) focusAndSelect(chosen);
  else if (!movedOn && !returnFocus(place)) mainContent()?.focus({ preventScroll: true });
}
