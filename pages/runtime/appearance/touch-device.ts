import { readStoredText, writeStoredText } from '../stored-text';

const KEYBOARD_SEEN_KEY = 'zarvo.keyboard-seen';
const VIEWPORT = 'width=device-width, initial-scale=1';

export function isAppleTouchDevice(): boolean {
  return (
    /iPhone|iPad|iPod/.test(navigator.userAgent) ||
    (navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1)
  );
}

/** Apple's touch browsers zoom into every focused field unless the scale is held. */
export function viewportContent(): string {
  return isAppleTouchDevice() ? `${VIEWPORT}, maximum-scale=1` : VIEWPORT;
}

/** The primary pointer is a finger. */
export function coarsePointer(): MediaQueryList {
  return matchMedia('(pointer: coarse)');
}

/** Whether a hardware keyboard has been used in this browsing session. */
export function keyboardSeen(): boolean {
  return readStoredText(KEYBOARD_SEEN_KEY, 'sessionStorage') === '1';
}

export function rememberKeyboard(seen: boolean): void {
  writeStoredText(KEYBOARD_SEEN_KEY, seen ? '1' : null, 'sessionStorage');
}

export function markTouchMode(touch: boolean): void {
  if (touch) document.documentElement.dataset.input = 'touch';
  else delete document.documentElement.dataset.input;
}
