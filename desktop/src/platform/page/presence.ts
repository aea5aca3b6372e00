import type { SharedMessage } from './messages';

const POINTER_PAUSE_MS = 100;

/** Two events so close together are one: a field loses the keys just before its frame does. */
const SAME_MOMENT_MS = 100;

export function reportFocus(post: (message: SharedMessage) => void): void {
  window.addEventListener('focus', () => post({ kind: 'focus', on: true }));
  window.addEventListener('blur', () => post({ kind: 'focus', on: false }));
}

/**
 * Gives the keys back to what had them, when they come back to a frame after a dialog of the window or from another
 * tab: the browser forgets what had them. The field of a cell goes once it is left, and then the list around it gets
 * the keys.
 */
export function keepFocus(): void {
  let left = { at: Number.NEGATIVE_INFINITY, place: [] as EventTarget[] };
  let place: readonly EventTarget[] = [];
  // The field is noted before the page hears of its loss and takes it away.
  const note = (event: FocusEvent) => {
    left = { at: event.timeStamp, place: event.composedPath() };
  };
  document.addEventListener('blur', note, { capture: true });
  window.addEventListener('blur', event => {
    place = event.timeStamp - left.at < SAME_MOMENT_MS ? left.place : [];
  });
  window.addEventListener('focus', () => {
    for (const element of place) {
      if (document.activeElement !== document.body) return;
      if (element instanceof HTMLElement) element.focus({ preventScroll: true });
    }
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
