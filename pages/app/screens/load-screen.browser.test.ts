/*
 * Checks which sentence `loadScreen` gives when a screen's code fails to arrive, with `fetch`
 * replaced to play a dead line or a server that still answers.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { loadScreen } from './load-screen';

// Without this the replaced `fetch` of one case would still be in place for whatever runs next.
afterEach(() => void vi.unstubAllGlobals());

/**
 * The message carries an address on purpose: it's the kind of text that `loadScreen` must swap for
 * a plain sentence.
 */
const lost = () =>
  Promise.reject(new Error('Unable to preload CSS for http://127.0.0.1:4173/assets/lookup.css'));

// A rejected `fetch` makes the probe in `loadScreen` answer false, which leads to the no-internet
// sentence. An empty `Response` makes it answer true, so only the screen itself is reported as
// lost.
test.each([
  ['the line is cut', () => Promise.reject(new TypeError('Failed to fetch')), 'No internet. Try again.'],
  ['only its file got lost', async () => new Response(), 'This screen could not be loaded. Try again.'],
])('a screen that does not come says why without an address: %s', async (_, served, sentence) => {
  vi.stubGlobal('fetch', served);
  await expect(loadScreen(lost)).rejects.toThrow(sentence);
  // A load that succeeds gives its value back untouched, even straight after a failed one, because
  // `loadScreen` keeps nothing between calls.
  expect(await loadScreen(async () => 'screen')).toBe('screen');
});
