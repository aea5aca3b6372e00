/*
 * Follows the caret style of two real fields through a rest, a waking key and the stop, with the
 * wait cut to 100 ms.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { restCaret } from './resting-caret';

afterEach(() => {
  document.body.replaceChildren();
});

test('the caret stands still once nobody has typed for a while, and blinks again at the next key', async () => {
  const [name, place] = [document.createElement('input'), document.createElement('input')];
  document.body.append(name, place);
  name.focus();
  const stop = restCaret(100);
  const caretOf = (field: HTMLElement) => getComputedStyle(field).getPropertyValue('caret-animation');
  expect(caretOf(name)).toBe('auto');
  await vi.waitFor(() => expect(caretOf(name)).toBe('manual'));

  // Tab's keydown already clears the style on the field being left; the focusin then restarts the
  // wait for the second.
  await userEvent.tab();
  expect(caretOf(name)).toBe('auto');
  await vi.waitFor(() => expect(caretOf(place)).toBe('manual'));
  // Stopped while the field rests, so the inline style must go too.
  stop();
  expect(caretOf(place)).toBe('auto');
});
