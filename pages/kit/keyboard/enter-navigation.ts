import { moveByArrow } from './arrow-moves';
import { hasModifier, isOpenKey, isPlainEnter, type KeyEvent } from './key-event';
import { DIALOG_SELECTOR, focusAndSelect, isReachable, POPUP_SELECTOR } from './page-elements';
import { CHOSEN_EVENT, mayStayEmpty, showSelectList } from './select-list';
import { chooseOption } from './select-typing';

// Enter checks a field and goes to the next one. Where there is only one choice it is taken, where there are
// several the list opens by itself.

/** Tells a lookup that Enter has reached it. */
export const OPEN_CHOICES_EVENT = 'zarvo:open-choices';

const ENTER_ORDER_SELECTOR =
  'input:not([type=hidden], [type=checkbox], [type=radio], [tabindex="-1"]), [type=checkbox][data-enter-advance], select, textarea, button, [role=combobox]:not(input)';

const ADVANCING_INPUT_SELECTOR =
  'input:not([type=submit], [type=button], [type=reset], [type=checkbox], [type=radio], [type=file])';

const armedSelects = new WeakSet<HTMLSelectElement>();

/** A field that is left by itself, once it has its value: Enter then goes on even where the user's own would not. */
let advancing: HTMLElement | null = null;

export function handleFormKeyDown(event: KeyEvent): void {
  const form = formOf(event);
  if (openPickerButton(event) || enterToNextField(event, form)) return;
  moveByArrow(event, form);
}

/** A form's key handler by which Enter in the last field goes to a target such as the button that saves. */
export function formKeyDownWithLast(lastTarget: () => HTMLElement | null): (event: KeyEvent) => void {
  return event => {
    const { target } = event;
    const form = formOf(event);
    const last =
      form &&
      isPlainEnter(event) &&
      target instanceof Element &&
      advancesOnEnter(target) &&
      !isUnchosenSelect(target) &&
      !nextField(form, target);
    if (!last) return handleFormKeyDown(event);
    event.preventDefault();
    const end = lastTarget();
    if (end) focusAndSelect(end);
  };
}

export function enterToNextField(event: KeyEvent, form: Element | null): boolean {
  const { target } = event;
  if (!isPlainEnter(event) || !form || !(target instanceof Element)) return false;
  const inDialog = target.closest(DIALOG_SELECTOR) !== null;
  if (target instanceof HTMLSelectElement && isUnchosenSelect(target) && form.contains(target) && !inDialog) {
    event.preventDefault();
    openSelectWithAdvance(target);
    return true;
  }
  if (!advancesOnEnter(target)) return false;

  event.preventDefault();
  if (target instanceof HTMLInputElement && !target.reportValidity()) return true;
  const next = nextField(form, target);
  if (next) focusField(next);
  return true;
}

/** Focuses a field as Enter does: its text selected, its only choice taken, its several choices shown. */
export function focusField(field: HTMLElement): void {
  focusAndSelect(field);
  if (field instanceof HTMLSelectElement) focusSelect(field);
  else if (field.matches('[role=combobox]')) field.dispatchEvent(new Event(OPEN_CHOICES_EVENT));
}

/** A select that has several choices and none chosen. */
function isUnchosenSelect(element: Element): boolean {
  return (
    element instanceof HTMLSelectElement &&
    element !== advancing &&
    !element.disabled &&
    element.value === '' &&
    !mayStayEmpty(element) &&
    realOptions(element).length > 1
  );
}

function focusSelect(select: HTMLSelectElement): void {
  const [only, second] = realOptions(select);
  if (select.disabled || !only || mayStayEmpty(select)) return;
  if (second) {
    if (!select.value) openSelectWithAdvance(select);
    return;
  }
  chooseOption(select, only);
  // The focus goes on once the choice is taken up, but before the user's next key, which belongs to the field after
  // this one.
  queueMicrotask(() => advance(select));
}

/** A choice made in the opened list goes on to the next field; one made by typing a letter doesn't. */
function openSelectWithAdvance(select: HTMLSelectElement): void {
  if (!armedSelects.has(select)) armSelect(select);
  showSelectList(select);
}

function armSelect(select: HTMLSelectElement): void {
  armedSelects.add(select);
  const controller = new AbortController();
  const { signal } = controller;
  const disarm = () => {
    controller.abort();
    armedSelects.delete(select);
  };
  select.addEventListener('blur', disarm, { signal });
  select.addEventListener(
    CHOSEN_EVENT,
    event => {
      disarm();
      if (event instanceof CustomEvent && event.detail) queueMicrotask(() => advance(select));
    },
    { signal },
  );
}

/** Goes on from a field that has just got its choice, even where the screen shows that only later. */
export function advance(field: HTMLElement): void {
  if (document.activeElement !== field) return;
  advancing = field;
  pressEnter(field);
  advancing = null;
}

/** Sends on from a field that has just got its value. */
export function pressEnter(field: HTMLElement): void {
  const options = { key: 'Enter', code: 'Enter', bubbles: true, cancelable: true, composed: true };
  field.dispatchEvent(new KeyboardEvent('keydown', options));
}

function openPickerButton(event: KeyEvent): boolean {
  const { target } = event;
  if (event.key !== 'F2' || !isOpenKey(event) || hasModifier(event)) return false;
  if (!(target instanceof HTMLButtonElement) || !target.matches('[role=combobox], [aria-haspopup=dialog]'))
    return false;
  event.preventDefault();
  target.click();
  return true;
}

/** Whether Enter has a field to go to from here. */
export function hasNextField(field: Element): boolean {
  const form = field.closest('form');
  return form !== null && nextField(form, field) !== undefined;
}

function formOf(event: KeyEvent): Element | null {
  return event.currentTarget instanceof Element ? event.currentTarget.closest('form') : null;
}

function nextField(form: Element, pressed: Element): HTMLElement | undefined {
  return [...form.querySelectorAll<HTMLElement>(ENTER_ORDER_SELECTOR)].find(
    element =>
      pressed.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING &&
      isReachable(element, 'data-enter-skip'),
  );
}

function advancesOnEnter(element: Element): boolean {
  if (element.closest(POPUP_SELECTOR)) return false;
  return element === advancing || element.matches(`${ADVANCING_INPUT_SELECTOR}, [data-enter-advance]`);
}

function realOptions(select: HTMLSelectElement): HTMLOptionElement[] {
  return [...select.options].filter(option => option.value !== '' && !option.disabled);
}
