import { isOpenKey } from './key-event';
import { keysAhead } from './keys-ahead';

/**
 * Presses Enter itself where Shift is still held from a capital letter. The browser would send the form, and an entry
 * would be saved half typed. Listens on the window, before the fields hear the key.
 */
export function pressShiftedEnter(event: KeyboardEvent): void {
  const { key, code, shiftKey, altKey, ctrlKey, metaKey, target, timeStamp } = event;
  if (key !== 'Enter' || !shiftKey || altKey || ctrlKey || metaKey || !isOpenKey(event)) return;
  if (!(target instanceof Element) || !target.matches('[data-filled-in] :is(input, select)')) return;
  if (keysAhead.comesAgain(event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (!event.repeat) keysAhead.press({ key, code, shiftKey: false, altKey, ctrlKey, metaKey, timeStamp });
}
