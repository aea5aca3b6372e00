import { isOpenKey } from './key-event';
import { isDateLikeInput, isTextField, POPUP_SELECTOR, SHUT_SELECTOR } from './page-elements';
import { showSelectList } from './select-list';

// A field reached by the keyboard has its text selected and isn't being edited: typing replaces the text, arrows
// go to other fields. Typing, a click, Home or End start editing; Escape stops it.

/** Date-like inputs in edit mode. Most of them don't tell their selection, which tells it of other fields. */
const edited = new WeakSet<Element>();

export function isEditingField(element: Element | null): boolean {
  if (!element) return false;
  if (isDateLikeInput(element)) return edited.has(element);
  if (!isTextField(element) || element.value === '') return false;
  const { selectionStart, selectionEnd, value } = element;
  return selectionStart !== null && (selectionStart > 0 || (selectionEnd ?? 0) < value.length);
}

export function startFieldEditing(field: Element, caret?: 'start' | 'end'): void {
  if (isDateLikeInput(field)) {
    if (caret && isTextField(field)) moveCaret(field, caret);
    if (edited.has(field)) return;
    edited.add(field);
    field.addEventListener('blur', () => edited.delete(field), { once: true });
    return;
  }
  if (isTextField(field)) moveCaret(field, caret ?? 'end');
}

function stopFieldEditing(field: Element): void {
  edited.delete(field);
  if (isTextField(field)) field.select();
}

/** A press on a date field edits it even where it selects nothing. */
export function startDateFieldEditing(element: Element | null): void {
  if (element && isDateLikeInput(element) && acceptsFieldKeys(element)) startFieldEditing(element);
}

/** Listens on the document, after the field and its form had the press. */
export function handleFieldKey(event: KeyboardEvent): boolean {
  const { key, target } = event;
  if (!isOpenKey(event) || event.altKey || event.ctrlKey || event.metaKey) return false;
  if (!(target instanceof Element)) return false;
  if (target.matches('[type=number]') && (key === 'ArrowUp' || key === 'ArrowDown')) {
    // The browser would count a typed number up or down by its last decimal.
    event.preventDefault();
    return true;
  }
  if (!acceptsFieldKeys(target)) return false;
  if (target instanceof HTMLSelectElement) {
    if (key !== 'F2' || event.shiftKey) return false;
    event.preventDefault();
    showSelectList(target);
    return true;
  }
  if (target instanceof HTMLTextAreaElement) return false;
  if (!isTextField(target) && !isDateLikeInput(target)) return false;
  if (/^\d$/.test(key) && isDateLikeInput(target)) startFieldEditing(target);
  if (event.shiftKey) return false;

  if (key === 'Escape') {
    if (!isEditingField(target)) return false;
    stopFieldEditing(target);
  } else if (key === 'Home' || key === 'End') {
    if (isDateLikeInput(target) && isEditingField(target)) return false;
    startFieldEditing(target, key === 'Home' ? 'start' : 'end');
    // Only the browser can move the caret of a number input: it gets the key.
    if (!isTextField(target)) return true;
  } else {
    return false;
  }
  event.preventDefault();
  return true;
}

function acceptsFieldKeys(element: Element): boolean {
  return !element.matches(SHUT_SELECTOR) && !element.closest(POPUP_SELECTOR);
}

function moveCaret(field: HTMLInputElement | HTMLTextAreaElement, caret: 'start' | 'end'): void {
  const place = caret === 'start' ? 0 : field.value.length;
  field.setSelectionRange(place, place);
}
