/*
 * Tests the three settings screens that need no books, each rendered alone inside a main element.
 * The arrow keys must take effect on the document at once, and each screen is also checked for
 * accessibility faults.
 */
import type { ComponentType } from 'react';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { setTextSize } from '~/runtime/appearance/text-size';
import { setTheme } from '~/runtime/appearance/theme';
import { accessibilityFaults } from '~/testing/accessibility';
import { Screen as Colours } from './colours/screen';
import { Screen as Keyboard } from './keyboard/screen';
import { Screen as TextSize } from './text-size/screen';

const root = document.documentElement;

/**
 * The focus is set after rendering, because the arrow keys in the tests need a radio that already
 * has it.
 */
async function open(Screen: ComponentType) {
  const screen = await render(
    <main id="main-content" tabIndex={-1}>
      <Screen />
    </main>,
  );
  focusMainStart();
  return screen;
}

// Theme and size are set on the document's root, which outlives a test. The text size test counts
// on starting from normal, one step above Large.
afterEach(() => {
  setTheme('light');
  setTextSize('normal');
});

test('colours change as the arrows go through them', async () => {
  setTheme('light');
  const screen = await open(Colours);
  await expect.element(screen.getByRole('radio', { name: 'Ledger paper' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  expect(root.dataset.theme).toBe('dark');
  expect(await accessibilityFaults()).toEqual([]);
});

test('so does the text size', async () => {
  const screen = await open(TextSize);
  await userEvent.keyboard('{ArrowDown}');
  expect(root.style.fontSize).toBe('125%');
  await expect.element(screen.getByRole('radio', { name: /^Large 125%/ })).toBeChecked();
  expect(await accessibilityFaults()).toEqual([]);
});

test('the keyboard page shows every job with the keys of both systems', async () => {
  const screen = await open(Keyboard);
  const row = (name: RegExp) => screen.getByRole('row', { name });
  // Text content runs the cells together without a space: the job, then the Windows keys, then the
  // Mac keys.
  await expect.element(row(/^Save/)).toHaveTextContent('SaveF3 · Ctrl+S · Ctrl+EnterF3 · ⌘S · ⌘↩');
  await expect.element(row(/^Go to tab/)).toHaveTextContent('Ctrl+1–8 · Ctrl+9⌘1–8 · ⌘9');
  expect(await accessibilityFaults()).toEqual([]);
});
