import type { MenuPad } from '~/runtime/menu/menu-pad';
import { isComposing, isOpenKey, type KeyEvent } from '../keyboard/key-event';

/** What a key does inside an open pad or in the sub-menu of one of its entries. */
type MenuKeyAction =
  | { kind: 'move' | 'open'; index: number }
  | { kind: 'pad'; key: string }
  | { kind: 'step-pad'; step: 1 | -1 }
  | { kind: 'back' | 'close' };

interface MenuState {
  /** A sub-menu is open, and the keys are those of its actions. */
  submenu?: boolean;
  /** The active entry has a sub-menu. */
  hasSubmenu?: boolean;
}

/** The place of the pad that Alt and a digit open; -1 for any other press. */
export function altDigitPadIndex(event: KeyEvent, pads: readonly MenuPad[]): number {
  const digit = altDigit(event);
  return digit && digit !== '0' ? pads.findIndex(pad => pad.key === digit) : -1;
}

export function isDayStatusKey(event: KeyEvent): boolean {
  return altDigit(event) === '0';
}

function altDigit(event: KeyEvent): string | undefined {
  const alone = event.altKey && !event.ctrlKey && !event.metaKey && !event.shiftKey;
  return alone && !event.repeat && isOpenKey(event) ? digitOf(event) : undefined;
}

/** The digit on the key itself: with Alt held it may write something else. */
function digitOf({ code }: KeyEvent): string | undefined {
  return /^(?:Digit|Numpad)(\d)$/.exec(code)?.[1];
}

export function menuPadKeyAction(
  event: KeyEvent,
  entryKeys: readonly string[],
  active: number,
  { submenu = false, hasSubmenu = false }: MenuState = {},
): MenuKeyAction | null {
  const { key, shiftKey } = event;
  if (isComposing(event) || event.ctrlKey || event.metaKey) return null;
  if (event.altKey) {
    const digit = shiftKey ? undefined : digitOf(event);
    return digit ? { kind: 'pad', key: digit } : null;
  }
  const count = entryKeys.length;
  switch (key) {
    case 'ArrowDown':
      return count ? { kind: 'move', index: (active + 1) % count } : null;
    case 'ArrowUp':
      return count ? { kind: 'move', index: (Math.max(0, active) + count - 1) % count } : null;
    case 'Home':
    case 'PageUp':
      return { kind: 'move', index: 0 };
    case 'End':
    case 'PageDown':
      return { kind: 'move', index: Math.max(0, count - 1) };
    case 'Enter':
    case ' ':
      return entryKeys[active] === undefined ? null : { kind: 'open', index: active };
    case 'ArrowRight':
      return hasSubmenu && !submenu ? { kind: 'open', index: active } : { kind: 'step-pad', step: 1 };
    case 'ArrowLeft':
      return submenu ? { kind: 'back' } : { kind: 'step-pad', step: -1 };
    case 'Escape':
      return { kind: submenu ? 'back' : 'close' };
    case 'Tab':
      return { kind: 'close' };
  }
  if ([...key].length !== 1 || (shiftKey && !/^[A-Z]$/.test(key))) return null;
  const index = entryKeys.indexOf(key.toUpperCase());
  if (index >= 0) return { kind: 'open', index };
  return !submenu && /^\d$/.test(key) ? { kind: 'pad', key } : null;
}
