/*
 * Checks how theme and text size get from the device's storage to the document root, at the start
 * of a page and after later choices, and how key presses and key hints are told apart. The stores
 * live as long as the module and hold a choice that could not be saved, so each test has to put
 * back the storage, the stores and the root.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { bootAppearance } from './boot';
import { isHardwareKeyPress, withoutKeyHint, withoutKeys } from './input-mode';
import { compactScale, recommendedTextSize, setTextSize, TEXT_SIZES, useTextSize } from './text-size';
import { resolveTheme, setTheme, storedTheme, useTheme } from './theme';

const root = document.documentElement;

beforeEach(() => {
  localStorage.clear();
});

afterEach(() => {
  // The spies go first, so that the two resets can write again. A successful write also drops the
  // unsaved choice in the store, which clearing the storage alone would leave in force.
  vi.restoreAllMocks();
  setTheme('auto');
  setTextSize('normal');
  localStorage.clear();
});

// An unknown name counts as no choice and falls back to "auto". The first three rows expect light,
// so the browser must not report a dark system.
test.each([
  [null, 'light', false],
  ['auto', 'light', false],
  ['no theme', 'light', false],
  ['turquoise', 'turquoise', true],
])('a page that starts with the theme %s wears %s', (stored, theme, dark) => {
  if (stored) localStorage.setItem('zarvo-theme', stored);
  bootAppearance();
  expect(root.dataset.theme).toBe(theme);
  expect([root.classList.contains('dark'), root.classList.contains('light')]).toEqual([dark, !dark]);
  expect(root.style.colorScheme).toBe(dark ? 'dark' : 'light');
});

test('a page starts with its text size, and with its colours even where the storage is closed', () => {
  localStorage.setItem('zarvo-text-size', 'extra-large');
  bootAppearance();
  expect(root.style.fontSize).toBe('187.5%');
  vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
    throw new DOMException('Access denied');
  });
  bootAppearance();
  // Boot swallows the error of a failing step, which would leave 187.5% standing. The empty size
  // shows that the closed storage was read as no choice and "normal" was applied.
  expect([root.dataset.theme, root.style.fontSize]).toEqual(['light', '']);
});

test('a choice made in another window reaches this one', async () => {
  const theme = await renderHook(() => useTheme());
  const size = await renderHook(() => useTextSize());
  const choose = (key: string, value: string) => {
    localStorage.setItem(key, value);
    // Browsers send this event only to the other windows, so the test sends it itself. The value
    // must be stored before, because the store reads it again on the event.
    window.dispatchEvent(new StorageEvent('storage', { key }));
  };
  await theme.act(() => choose('zarvo-theme', 'green'));
  await size.act(() => choose('zarvo-text-size', 'huge-2'));
  expect([theme.result.current, root.dataset.theme]).toEqual(['green', 'green']);
  expect([size.result.current, root.style.fontSize]).toEqual(['huge-2', '262.5%']);
});

test('a choice that can not be kept still holds for this page', () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full');
  });
  setTheme('sky');
  // The failed write leaves "sky" in the store's memory, which is read before the storage.
  expect([storedTheme(), root.dataset.theme]).toEqual(['sky', 'sky']);
});

test('rows grow more slowly than the text', () => {
  const scales = TEXT_SIZES.map(({ id }) => {
    setTextSize(id);
    return Number(compactScale().toFixed(3));
  });
  // Up to Huge the mean of 1 and the text's scale decides, as in (1 + 1.5) / 2 = 1.25. At 2.25
  // both formulas give 1.625, and above it 13/18 of the scale is larger: 3 gives 2.167.
  expect(scales).toEqual([1, 1.125, 1.25, 1.438, 1.625, 1.896, 2.167, 2.708, 3.25]);
});

// The target is 225 * width / 1920 percent. A width of 960 gives 112.5, just between 100 and 125,
// and the earlier size wins a tie; 1366 gives about 160, nearest to 150.
test.each([
  [960, 'normal'],
  [1366, 'larger'],
  [1600, 'extra-large'],
  [1920, 'huge'],
  [2560, 'huge-3'],
  [3840, 'huge-5'],
])('a screen %d pixels wide suits the size %s', (width, size) => {
  expect(recommendedTextSize(width)).toBe(size);
});

test('the system decides only where the user leaves it the choice', () => {
  expect([resolveTheme('auto', true), resolveTheme('white', true)]).toEqual(['dark', 'white']);
});

const press = (key: string, fields: Partial<Parameters<typeof isHardwareKeyPress>[0]> = {}) => ({
  isTrusted: true,
  isComposing: false,
  keyCode: 0,
  key,
  code: 'KeyA',
  ctrlKey: false,
  altKey: false,
  metaKey: false,
  ...fields,
});

// The third column is whether the device is an Apple touch device. There a plain letter proves
// nothing, but a function key, a modifier or an arrow does; elsewhere the press must carry a real
// key code name.
test.each([
  ['a letter', press('a'), false, true],
  ['a letter on a tablet', press('a'), true, false],
  ['an arrow on a tablet', press('ArrowUp'), true, true],
  ['Ctrl and a letter on a tablet', press('s', { ctrlKey: true }), true, true],
  ['a function key without a name', press('F4', { code: '' }), true, true],
  ['a letter of an on-screen keyboard', press('a', { code: 'Unidentified' }), false, false],
  ['text under composition', press('a', { isComposing: true }), false, false],
  ['a press without a key', press('Unidentified', { keyCode: 229 }), false, false],
  ['a press made by a script', press('F4', { isTrusted: false }), false, false],
])('%s proves a keyboard', (_, event, appleTouch, proves) => {
  expect(isHardwareKeyPress(event, appleTouch)).toBe(proves);
});

// Only a bracket at the end of the label is looked at, and it goes only if it names a key:
// "Formula" begins with F but has no digit after it.
test.each([
  ['Save (F2)', 'Save'],
  ['Open (Ctrl+O) ', 'Open'],
  ['Open (⌘O)', 'Open'],
  ['Rate (Formula)', 'Rate (Formula)'],
  ['Batch (F2) list', 'Batch (F2) list'],
])('"%s" is "%s" where there are no keys', (label, plain) => {
  expect(withoutKeyHint(label)).toBe(plain);
});

// The space before a bracket goes with it, so the comma and the full stop close up to the word.
test('a sentence names no keys and no menu codes where nobody has them', () => {
  const sentence = 'Mark (F2) the bills (all of them) in Drafts (1 Z), or save (Ctrl+S).';
  expect(withoutKeys(sentence)).toBe('Mark the bills (all of them) in Drafts, or save.');
});
