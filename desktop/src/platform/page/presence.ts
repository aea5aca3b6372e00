import type { SharedMessage } from './messages';

const POINTER_PAUSE_MS = 100;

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
  /** What has lost the keys in this page, until something else gets them or the user does anything here. */
  let left: readonly EventTarget[] = [];
  let place = left;
  const capture = { capture: true };
  // The field is noted before the page hears of its loss and takes it away. Its frame may lose the keys much later,
  // such as to a new tab that is still opening.
  document.addEventListener(
    'blur',
    event => {
      left = event.composedPath();
    },
    capture,
  );
  const forget = () => {
    left = [];
  };
  for (const type of ['focus', 'keydown', 'pointerdown']) document.addEventListener(type, forget, capture);
  window.addEventListener('blur', () => {
    place = left;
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
