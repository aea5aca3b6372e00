import type { KeyboardEvent as ReactKeyboardEvent } from 'react';

/** A key press as a component or as a listener of the page gets it. */
export type KeyEvent = KeyboardEvent | ReactKeyboardEvent;

function nativeKey(event: KeyEvent): KeyboardEvent {
  return 'nativeEvent' in event ? event.nativeEvent : event;
}

/** Whether nobody has acted on the press yet, and it isn't part of a text that an input method composes. */
export function isOpenKey(event: KeyEvent): boolean {
  return !nativeKey(event).defaultPrevented && !isComposing(event);
}

export function isComposing(event: KeyEvent): boolean {
  const native = nativeKey(event);
  return native.isComposing || native.keyCode === 229;
}

export function isPlainEnter(event: KeyEvent): boolean {
  return event.key === 'Enter' && !hasModifier(event) && isOpenKey(event);
}

export function hasModifier({ altKey, ctrlKey, metaKey, shiftKey }: KeyEvent): boolean {
  return altKey || ctrlKey || metaKey || shiftKey;
}
