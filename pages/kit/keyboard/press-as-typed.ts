import type { HeldPress } from '~/runtime/keyboard/key-press';
import { focusedElement } from './focus-context';
import { FOCUSABLE_SELECTOR, isTextField, visibleElements } from './page-elements';
import { dispatchPress } from './screen-keys';
import { chooseByLetter, chooseByStep } from './select-typing';

/** Presses a key in the focused field as if it had been typed there. */
export function pressAsTyped({ key, code, altKey, shiftKey, ctrlKey, metaKey, timeStamp }: HeldPress): void {
  const isHandled = dispatchPress({ key, code, altKey, shiftKey, ctrlKey, metaKey, timeStamp });
  if (isHandled) return;
  // From here on follows what the browser would do with a typed key.
  if (key === 'Tab') {
    focusNext(shiftKey);
    return;
  }
  // The press may have opened the field that it writes into.
  const field = focusedElement();
  const isLetter = [...key].length === 1 && !altKey && !ctrlKey && !metaKey;
  if (!(field instanceof HTMLElement)) return;
  if (key === 'Enter' && field.matches('button, a[href]')) field.click();
  else if (field instanceof HTMLSelectElement) {
    if (isLetter) chooseByLetter(field, key);
    else chooseByStep(field, key);
  } else if (!isTextField(field) && !(field instanceof HTMLInputElement)) return;
  else if (isLetter) document.execCommand('insertText', false, key);
  else if (key === 'Backspace') document.execCommand('delete');
  else if (key === 'Delete') document.execCommand('forwardDelete');
}

/** Goes on from where the focus is, also where that is the page itself. */
function focusNext(isBackward: boolean): void {
  const from = document.activeElement ?? document.body;
  const fields = visibleElements(document.body, FOCUSABLE_SELECTOR).filter(({ tabIndex }) => tabIndex >= 0);
  const side = isBackward ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  const isBeyond = (field: HTMLElement) => (from.compareDocumentPosition(field) & side) !== 0;
  const next = isBackward ? fields.findLast(isBeyond) : fields.find(isBeyond);
  next?.focus();
}
