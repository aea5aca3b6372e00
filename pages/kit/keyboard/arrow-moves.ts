import { isEditingField } from './field-editing';
import { hasModifier, isOpenKey, type KeyEvent } from './key-event';
import { focusAndSelect, isDateLikeInput, isReachable, isTextField, POPUP_SELECTOR } from './page-elements';

const ARROW_FIELD_SELECTOR =
  'input:not([type=hidden], [type=radio], [tabindex="-1"]), select, textarea, [role=combobox]:not(input)';

/** Fields whose edges lie this near each other count as one row. */
const ROW_TOLERANCE_PX = 8;
const OVERLAP_PX = 4;

/** Up and Down go to the nearest field of the next row, Left and Right to the neighbour in page order. */
export function moveByArrow(event: KeyEvent, form: Element | null): boolean {
  const { key, target } = event;
  const step = { ArrowUp: -1, ArrowDown: 1, ArrowLeft: -1, ArrowRight: 1 }[key];
  if (!step || !form || hasModifier(event) || !isOpenKey(event)) return false;
  if (!(target instanceof HTMLElement) || !form.contains(target) || !isArrowField(target)) return false;
  const sideways = key === 'ArrowLeft' || key === 'ArrowRight';
  if (sideways ? !canLeaveSideways(target, step) : !canLeaveVertically(target)) return false;

  const fields = [...form.querySelectorAll<HTMLElement>(ARROW_FIELD_SELECTOR)];
  const canEnter = (field: HTMLElement) => isReachable(field, 'data-nav-skip');
  const place = fields.indexOf(target);
  const next = sideways
    ? (step > 0 ? fields.slice(place + 1) : fields.slice(0, place).reverse()).find(canEnter)
    : nextFieldVertically(fields.filter(canEnter), target, step);
  // At the edge of the form there is no next field, and the browser would change a date or a choice by the arrow
  // instead.
  if (next || isDateLikeInput(target) || target instanceof HTMLSelectElement) event.preventDefault();
  if (next) focusAndSelect(next);
  return Boolean(next);
}

function isArrowField(element: Element): boolean {
  return (
    element.matches(ARROW_FIELD_SELECTOR) &&
    element.getAttribute('aria-expanded') !== 'true' &&
    !element.closest(POPUP_SELECTOR)
  );
}

function canLeaveVertically(field: Element): boolean {
  return !(field instanceof HTMLTextAreaElement || (isDateLikeInput(field) && isEditingField(field)));
}

function canLeaveSideways(field: Element, step: number): boolean {
  if (isDateLikeInput(field)) return !isEditingField(field);
  if (field.matches('select, input[type=checkbox]')) return true;
  if (!(field instanceof HTMLInputElement) || !isTextField(field)) return false;
  if (!isEditingField(field)) return true;
  const { selectionStart, selectionEnd, value } = field;
  return selectionStart === selectionEnd && selectionStart === (step < 0 ? 0 : value.length);
}

/** Rows of columns beside each other don't line up: a column is left only at its end. */
function nextFieldVertically(fields: readonly HTMLElement[], current: Element, step: number) {
  const column = current.closest('[data-field-columns] > *')?.getBoundingClientRect();
  const inColumn = fields.filter(field => {
    const { left, right } = field.getBoundingClientRect();
    return column && left < column.right && right > column.left;
  });
  return nearestFieldVertically(inColumn, current, step) ?? nearestFieldVertically(fields, current, step);
}

function nearestFieldVertically(fields: readonly HTMLElement[], current: Element, step: number) {
  const from = current.getBoundingClientRect();
  const down = step > 0;
  const beyond = fields
    .filter(field => field !== current)
    .map(field => ({ field, box: field.getBoundingClientRect() }))
    .filter(({ box }) => (down ? box.top >= from.bottom - OVERLAP_PX : box.bottom <= from.top + OVERLAP_PX));
  // How far a field's near edge lies from here, compared with that of others.
  const distance = (box: DOMRect) => (down ? box.top : -box.bottom);
  const nearest = Math.min(...beyond.map(({ box }) => distance(box)));
  const offCentre = (box: DOMRect) => Math.abs(box.left + box.right - from.left - from.right);
  const row = beyond.filter(({ box }) => distance(box) <= nearest + ROW_TOLERANCE_PX);
  return row.sort((a, b) => offCentre(a.box) - offCentre(b.box))[0]?.field;
}
