import { matchesJob } from '~/runtime/keyboard/key-press';
import { isEditingField } from './field-editing';
import { focusedElement, readFocusContext } from './focus-context';
import { defaultWhen } from './focus-rules';
import { hasModifier, isOpenKey } from './key-event';
import { keysAhead } from './keys-ahead';
import {
  EDITABLE_SELECTOR,
  FOCUSABLE_SELECTOR,
  filterFields,
  focusAndSelect,
  isDateLikeInput,
  isPopupOpen,
  isTextField,
  LIST_SELECTOR,
  listRegions,
  mainContent,
  SHUT_SELECTOR,
  visibleElements,
} from './page-elements';
import { screenKeyList } from './screen-key-registry';

/** The form field that Escape has let go of, for as long as the focus is nowhere else. */
let left: HTMLElement | null = null;
let isReturning = false;

/** Whether the focus comes back to a field as if it had never left. */
export function isReturningToField(): boolean {
  return isReturning;
}

/**
 * Listens on the document. A window that comes to the front again focuses the screen's region anew: that forgets
 * nothing.
 */
export function forgetLeftField({ target }: FocusEvent): void {
  if (target !== mainContent()) left = null;
}

/** Listens on the window, after the field keys: goes to the filters and the list, and lets go of a field. */
export function handleRegionKey(event: KeyboardEvent): boolean {
  if (!isOpenKey(event)) return false;
  const field = goesOnWriting(event) ? fieldMeant(event) : null;
  if (field) return returnToField(field, event);
  const goesToFilters = matchesJob(event, 'focusFilters');
  const goesToList = matchesJob(event, 'focusList');
  const leaves = event.key === 'Escape' && !event.repeat && !hasModifier(event) && !screenGoesBack();
  if (!goesToFilters && !goesToList && !leaves) return false;

  const main = mainContent();
  if (!main || isPopupOpen()) return false;
  const acted = goesToFilters
    ? focusFilters(main)
    : goesToList
      ? focusNextList(main)
      : leaveField(main, event);
  if (acted) event.preventDefault();
  return acted;
}

/** Whether Escape may let go of the element. */
function isLeaveFieldKeyTarget(target: unknown): boolean {
  if (!(target instanceof Element) || !target.closest(EDITABLE_SELECTOR)) return true;
  if (target.matches('select, button, input:is([type=checkbox], [type=radio])')) return true;
  if (target instanceof HTMLTextAreaElement) return false;
  return (isDateLikeInput(target) || isTextField(target)) && !isEditingField(target);
}

/**
 * Whether "back" is the screen's own key now, as its legend says. This holds whether the screen or this listener hears
 * the key first.
 */
function screenGoesBack(): boolean {
  const back = screenKeyList().find(({ job }) => job === 'back');
  if (!back?.bound || back.enabled === false) return false;
  return (back.when ?? defaultWhen('back', true))(readFocusContext());
}

function focusFilters(main: HTMLElement): boolean {
  const fields = filterFields(main);
  const field = fields.find(element => element.hasAttribute('data-autofocus')) ?? fields[0];
  if (field) focusAndSelect(field);
  return Boolean(field);
}

function focusNextList(main: HTMLElement): boolean {
  const lists = listRegions(main);
  const current = lists.findIndex(list => list.contains(document.activeElement));
  const list = lists[(current + 1) % lists.length];
  if (!list) return false;
  const stop = list.hasAttribute('tabindex') ? list : list.querySelector<HTMLElement>(FOCUSABLE_SELECTOR);
  stop?.focus();
  return true;
}

function leaveField(main: HTMLElement, event: KeyboardEvent): boolean {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || focused === document.body || focused === main) return false;
  if (!isLeaveFieldKeyTarget(event.target)) return false;
  if (main.contains(focused)) main.focus({ preventScroll: true });
  if (document.activeElement === focused) focused.blur();
  left = focused.matches(EDITABLE_SELECTOR) && focused.closest('[data-filled-in]') ? focused : null;
  return true;
}

function goesOnWriting(event: KeyboardEvent): boolean {
  const { key, altKey, ctrlKey, metaKey, repeat } = event;
  if (key === 'Enter') return !hasModifier(event) && !repeat;
  return /^[\p{L}\p{N}]$/u.test(key) && !altKey && !ctrlKey && !metaKey;
}

/**
 * The field that somebody means who types on after one Escape too many, or who has gone back one step too far, onto a
 * button or link over the first field. All that he types would be lost without a sign, and his Enter would press it.
 */
function fieldMeant({ key }: KeyboardEvent): HTMLElement | null {
  const focused = focusedElement();
  if (!focused) return left;
  const form = focused.closest('[data-filled-in]');
  if (!form || key === 'Enter' || focused.closest(`${EDITABLE_SELECTOR}, ${LIST_SELECTOR}`)) return null;
  const [first] = visibleElements(form, `:is(${EDITABLE_SELECTOR}):not(:disabled)`);
  const isOver = first && focused.compareDocumentPosition(first) & Node.DOCUMENT_POSITION_FOLLOWING;
  return isOver ? first : null;
}

function returnToField(field: HTMLElement, event: KeyboardEvent): boolean {
  if (isPopupOpen() || !field.isConnected || field.matches(SHUT_SELECTOR)) return false;
  event.preventDefault();
  isReturning = true;
  focusAndSelect(field);
  isReturning = false;
  keysAhead.press(event);
  return true;
}
