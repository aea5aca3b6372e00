import { useSyncExternalStore } from 'react';
import { ChangeListeners } from '../change-listeners';
import {
  coarsePointer,
  isAppleTouchDevice,
  keyboardSeen,
  markTouchMode,
  rememberKeyboard,
} from './touch-device';

const PHONE_LAYOUT_QUERY = '(pointer: coarse) and (max-width: 47.99rem)';

const NAMED_KEYS = new Set(
  (
    'Enter Tab Escape Backspace Delete Insert Home End PageUp PageDown ' +
    'ArrowUp ArrowDown ArrowLeft ArrowRight Shift Control Alt Meta CapsLock'
  ).split(' '),
);
const KEYS_NO_SCREEN_KEYBOARD_HAS =
  /^(F\d{1,2}|Escape|Insert|Delete|Home|End|PageUp|PageDown|Arrow(Up|Down|Left|Right))$/;

type KeyEvent = Pick<
  KeyboardEvent,
  'isTrusted' | 'isComposing' | 'keyCode' | 'key' | 'code' | 'ctrlKey' | 'altKey' | 'metaKey'
>;

/** Whether a press proves that a hardware keyboard is in use: on-screen keyboards send key events too. */
export function isHardwareKeyPress(event: KeyEvent, appleTouch = isAppleTouchDevice()): boolean {
  if (!event.isTrusted || event.isComposing || event.keyCode === 229) return false;
  const functionKey = /^F\d{1,2}$/.test(event.key);
  if (!functionKey && [...event.key].length !== 1 && !NAMED_KEYS.has(event.key)) return false;
  if (functionKey || event.ctrlKey || event.altKey || event.metaKey) return true;
  if (appleTouch) return KEYS_NO_SCREEN_KEYBOARD_HAS.test(event.key);
  return event.code !== '' && event.code !== 'Unidentified';
}

const listeners = new ChangeListeners();
let watched = false;
let touch = false;

function rootInTouchMode(): boolean {
  return typeof document !== 'undefined' && document.documentElement.dataset.input === 'touch';
}

export function isTouchMode(): boolean {
  return watched ? touch : rootInTouchMode();
}

function setTouchMode(next: boolean): void {
  if (next === touch) return;
  touch = next;
  markTouchMode(touch);
  listeners.tell();
}

/** A finger starts touch mode, a press on a hardware keyboard ends it for the rest of the session. */
export function startInputModeWatch(): void {
  if (watched || typeof window === 'undefined' || typeof matchMedia !== 'function') return;
  touch = rootInTouchMode();
  watched = true;
  const pointer = coarsePointer();
  setTouchMode(pointer.matches && !keyboardSeen());
  window.addEventListener(
    'keydown',
    event => {
      if (!touch || !isHardwareKeyPress(event)) return;
      rememberKeyboard(true);
      setTouchMode(false);
    },
    { capture: true },
  );
  pointer.addEventListener('change', () => {
    if (pointer.matches) rememberKeyboard(false);
    setTouchMode(pointer.matches);
  });
}

export function useTouchMode(): boolean {
  return useSyncExternalStore(listeners.subscribe, isTouchMode, () => false);
}

let phoneLayout: MediaQueryList | null = null;

function phoneLayoutQuery(): MediaQueryList {
  phoneLayout ??= matchMedia(PHONE_LAYOUT_QUERY);
  return phoneLayout;
}

function watchPhoneLayout(listener: () => void): () => void {
  phoneLayoutQuery().addEventListener('change', listener);
  return () => phoneLayoutQuery().removeEventListener('change', listener);
}

export function isPhoneLayout(): boolean {
  return typeof matchMedia === 'function' && phoneLayoutQuery().matches;
}

export function usePhoneLayout(): boolean {
  return useSyncExternalStore(watchPhoneLayout, isPhoneLayout, () => false);
}

/** What a sentence calls the device that it is read on. */
export function thisDevice(): string {
  return isPhoneLayout() ? 'this phone' : 'this computer';
}

/** A sentence without the keys and menu codes that it tells in brackets. */
export function withoutKeys(sentence: string): string {
  return sentence.replace(/\s*\(((F\d{1,2}|Enter|Esc|Alt|Ctrl)\b|[⌘⌥]|\d [A-Z]\b)[^()]*\)/g, '');
}

/** "Save (F2)" is "Save" where there are no keys to press. */
export function withoutKeyHint(label: string): string {
  return label.replace(/\s*\([^()]*\)\s*$/, hint => withoutKeys(hint).trimEnd());
}
