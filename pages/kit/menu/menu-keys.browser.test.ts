/*
 * Turns strings such as "Alt+Shift+1" into keydown events and checks what they lead to. One table
 * reads Alt with a digit against the pads built from an empty list, the other reads keys inside a
 * pad of three entries whose last one is active.
 */
import { expect, test } from 'vitest';
import { buildMenuPads } from '~/runtime/menu/build-menu-pads';
import { altDigitPadIndex, isDayStatusKey, menuPadKeyAction } from './menu-keys';

/** "Alt+Shift+1" as an event. */
function press(keys: string): KeyboardEvent {
  // The last piece is the key, and the modifiers are looked up with their plus: "Alt+0" gives key
  // "0" and code "Digit0", while "b" is its own code.
  const key = keys.split('+').at(-1) ?? '';
  return new KeyboardEvent('keydown', {
    key,
    code: /^\d$/.test(key) ? `Digit${key}` : key,
    altKey: keys.includes('Alt+'),
    shiftKey: keys.includes('Shift+'),
    ctrlKey: keys.includes('Ctrl+'),
    repeat: keys.includes('Held+'),
  });
}

// Without reports.
const pads = buildMenuPads([]);

test.each([
  ['Alt+1', 0],
  ['Alt+8', 3],
  ['Alt+9', -1],
  ['Alt+0', -1],
  ['Alt+Shift+1', -1],
  ['Held+Alt+1', -1],
  ['1', -1],
])('%s opens pad %d', (keys, index) => {
  expect(altDigitPadIndex(press(keys), pads)).toBe(index);
  expect(isDayStatusKey(press(keys))).toBe(keys === 'Alt+0');
});

// Moves wrap around from index 2: down gives (2 + 1) % 3 = 0, up gives (2 + 3 - 1) % 3 = 1.
test.each([
  ['b', {}, { kind: 'open', index: 1 }],
  ['Shift+B', {}, { kind: 'open', index: 1 }],
  ['5', {}, { kind: 'pad', key: '5' }],
  ['5', { submenu: true }, null],
  ['Alt+0', {}, { kind: 'pad', key: '0' }],
  ['Ctrl+b', {}, null],
  ['ArrowDown', {}, { kind: 'move', index: 0 }],
  ['ArrowUp', {}, { kind: 'move', index: 1 }],
  ['ArrowRight', { hasSubmenu: true }, { kind: 'open', index: 2 }],
  ['ArrowRight', {}, { kind: 'step-pad', step: 1 }],
  ['ArrowLeft', { submenu: true }, { kind: 'back' }],
  ['Escape', {}, { kind: 'close' }],
  ['z', {}, null],
])('on the last of three entries %s (%j) does %j', (keys, state, action) => {
  expect(menuPadKeyAction(press(keys), ['A', 'B', 'C'], 2, state)).toEqual(action);
});
