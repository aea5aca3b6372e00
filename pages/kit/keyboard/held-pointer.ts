import { startFieldEditing } from './field-editing';
import { DIALOG_SELECTOR, FOCUSABLE_SELECTOR, isDialogOpen, isTextField } from './page-elements';

/** A part of a press with the mouse or a finger that is to happen later. */
export interface HeldPointer {
  readonly event: MouseEvent;
  readonly target: Element;
  readonly types: readonly string[];
}

/** The events that a press is made of, in their order. */
export const POINTER_EVENTS = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'] as const;

/** On a disabled field the browser leaves out the mouse events of a press: these follow the two that it does send. */
const ON_DISABLED: Readonly<Record<string, readonly string[]>> = {
  pointerdown: ['pointerdown', 'mousedown'],
  pointerup: ['pointerup', 'mouseup', 'click'],
};

/**
 * The button or link that was pressed: it acts, and leads perhaps elsewhere. Null for anything else, which only gets
 * the focus.
 */
export function pressedButton({ target }: MouseEvent): Element | null {
  return target instanceof Element ? target.closest('button:not([role=combobox]), a[href]') : null;
}

/** Keeps the browser from moving the focus or acting now. A pointerdown that is refused would bring no mousedown. */
export function holdPointer(event: MouseEvent): HeldPointer | null {
  const { type, target } = event;
  if (!(target instanceof Element)) return null;
  event.stopImmediatePropagation();
  if (!type.startsWith('pointer')) event.preventDefault();
  const types = target.matches(':disabled') ? ON_DISABLED[type] : undefined;
  return { event, target, types: types ?? [type] };
}

/**
 * Does what has been held back, and what the browser would do with it. False where it can't be done any more: what was
 * pressed is gone, or lies behind a question.
 */
export function pressAgain({ event, target: pressed, types }: HeldPointer): boolean {
  const target = pressed.isConnected ? pressed : successorOf(pressed, event);
  if (!target || target.matches(':disabled')) return false;
  if (isDialogOpen() && !target.closest(DIALOG_SELECTOR)) return false;
  for (const type of types) {
    const Kind = /^(pointer|click)/.test(type) ? PointerEvent : MouseEvent;
    if (target.dispatchEvent(new Kind(type, event))) actAsBrowser(type, target);
  }
  return true;
}

function actAsBrowser(type: string, target: Element): void {
  if (type === 'mousedown') target.closest<HTMLElement>(FOCUSABLE_SELECTOR)?.focus({ preventScroll: true });
  // A press on a text begins to edit it, instead of selecting it to be replaced.
  if (type === 'mouseup' && isTextField(target)) startFieldEditing(target);
}

/** The element that stands where the pressed one stood: the next entry has the same field in the same place. */
function successorOf({ tagName, id, ariaLabel }: Element, { clientX, clientY }: MouseEvent): Element | null {
  const found = document.elementFromPoint(clientX, clientY);
  const isSame = found?.tagName === tagName && found.id === id && found.ariaLabel === ariaLabel;
  return isSame ? found : null;
}
