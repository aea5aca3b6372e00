import { type HeldPress, type KeyPress, matchesJob } from '~/runtime/keyboard/key-press';
import { type JobId, jobIds, jobTable } from '~/runtime/keyboard/shortcut-table';
import type { HeldPointer } from './held-pointer';

/** Beside what writes. The browser keeps its own keys. */
const WAITING_KEYS = /^(Enter|Tab|Escape|Backspace|Delete|Home|End|Arrow\w+|F([2-4]|[7-9]|10))$/;
/** The window has these keys, as it has those of its tabs. No page could press them again. */
const OF_WINDOW: ReadonlySet<JobId> = new Set(['navBack', 'navForward']);

/** Whether a key writes, goes through fields, or ends an entry. */
export function isTypedKey({ key, repeat }: KeyboardEvent): boolean {
  return [...key].length === 1 || (WAITING_KEYS.test(key) && !repeat);
}

/** Whether the key opens a menu from any screen. */
export function isMenuKey({ code, altKey, shiftKey, ctrlKey, metaKey }: KeyPress): boolean {
  return altKey && !shiftKey && !ctrlKey && !metaKey && /^(Digit|Numpad)\d$/.test(code);
}

/** Whether the page has a job for the key, which it can run later, too. */
export function isShortcut(press: KeyPress): boolean {
  if (press.key === 'Escape') return false;
  const isPressed = (job: JobId) =>
    jobTable[job].group !== 'tabs' && !OF_WINDOW.has(job) && matchesJob(press, job);
  return isMenuKey(press) || jobIds.some(isPressed);
}

/** What was typed for the next entry: letters or figures, only Enter or Tab, only the menu's keys, or nothing. */
export type TypedAhead = 'text' | 'moves' | 'menu' | 'nothing';

export function typedAmong(held: readonly (HeldPress | HeldPointer)[]): TypedAhead {
  const keys = held.flatMap(one =>
    'key' in one && !one.altKey && !one.ctrlKey && !one.metaKey ? [one.key] : [],
  );
  if (keys.some(key => /^[\p{L}\p{N}]$/u.test(key))) return 'text';
  return keys.some(key => key === 'Enter' || key === 'Tab') ? 'moves' : 'nothing';
}

/** What is kept of a key that is pressed later. */
export function heldPress(event: KeyboardEvent): HeldPress {
  const { key, code, altKey, shiftKey, ctrlKey, metaKey, timeStamp } = event;
  return { key, code, altKey, shiftKey, ctrlKey, metaKey, timeStamp };
}

export function letterTypedNow(key: string): HeldPress {
  const { timeStamp } = new Event('keydown');
  return { key, code: '', altKey: false, shiftKey: false, ctrlKey: false, metaKey: false, timeStamp };
}
