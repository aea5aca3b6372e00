import type { SharedMessage } from './messages';

const POINTER_PAUSE_MS = 100;

/** A field loses the keys just before its frame does. */
const SAME_MOMENT_MS = 100;

export function reportFocus(post: (message: SharedMessage) => void): void {
  window.addEventListener('focus', () => post({ kind: 'focus', on: true }));
  window.addEventListener('blur', () => post({ kind: 'focus', on: false }));
}

/**
 * A frame that loses the keys to another one forgets which field had them. They are for that field again when they come
 * back, after a dialog of the window or in another tab.
 */
export function keepFocus(): void {
  let left: FocusEvent | null = null;
  let field: EventTarget | null = null;
  document.addEventListener('focusout', event => {
    left = event;
  });
  window.addEventListener('blur', event => {
    field = left && event.timeStamp - left.timeStamp < SAME_MOMENT_MS ? left.target : null;
  });
  window.addEventListener('focus', () => {
    const isForgotten = document.activeElement === document.body;
    if (isForgotten && field instanceof HTMLElement) field.focus({ preventScroll: true });
  });
}

/** Reports how far down the pointer is, ten times a second at most, while somebody wants to know. */
export function pointerWatch(post: (message: SharedMessage) => void): (on: boolean) => void {
  let latest: number | null = null;
  let isWaiting = false;
  const report = (y: number | null): void => {
    latest = y;
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(() => {
      isWaiting = false;
      post({ kind: 'pointer', y: latest });
    }, POINTER_PAUSE_MS);
  };
  let watching = false;
  window.addEventListener('pointermove', event => watching && report(event.clientY));
  document.addEventListener('pointerleave', () => watching && report(null));
  return on => {
    watching = on;
  };
}
