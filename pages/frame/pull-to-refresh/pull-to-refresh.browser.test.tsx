/*
 * Checks the pull that refreshes a screen, first the sum that turns a finger's way into the
 * mark's, then the gesture in the whole application. Touches are made by hand and sent to an
 * element, and the requests that the application sends show whether a refresh took place.
 */
import { afterEach, expect, test, vi } from 'vitest';
import '~/app/page.css';
import { holdPhone } from '~/testing/hold-phone';
import { closeApp, openApp } from '~/testing/open-app';
import { pullDistance } from './pull-distance';

afterEach(closeApp);

// Halves the way up to 72, then adds a third of the rest: 204 gives 102, so 72 + 30 / 3 = 82. For
// 500 the sum would pass 131 and is held at 112.
test.each([
  [-20, 0],
  [142, 71],
  [144, 72],
  [204, 82],
  [500, 112],
])('a finger %i px further down brings the mark down by %i', (finger, mark) => {
  expect(pullDistance(finger)).toBe(mark);
});

/** Draws a finger over the screen by so many pixels, and lets go. */
function draw(on: Element, ways: readonly [aside: number, down: number][]): void {
  const touch = (type: string, [aside, down]: readonly [number, number]) => {
    const finger = new Touch({ identifier: 1, target: on, clientX: 100 + aside, clientY: 200 + down });
    // A lifted finger is no longer among the touches, just among the changed ones.
    const touches = type === 'touchend' ? [] : [finger];
    on.dispatchEvent(new TouchEvent(type, { bubbles: true, touches, changedTouches: [finger] }));
  };
  touch('touchstart', [0, 0]);
  for (const way of ways) touch('touchmove', way);
  touch('touchend', [0, 0]);
}

test('in the phone application a long pull asks for the shown answers anew, and nothing else does', async () => {
  await holdPhone();
  // Must stand before the application opens, so that it starts as the phone's own.
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true });
  const { screen, asked } = await openApp();
  const mark = () => document.querySelector('[aria-label="Pull to refresh"], [aria-label="Refreshing"]');
  // Once the mark is drawn, the pull can be tried.
  await expect.poll(mark).not.toBeNull();
  const main = screen.getByRole('main').element();
  const reads = () => asked.filter(({ path }) => path === '/api/collections/company_info/records').length;
  await expect.poll(reads).toBe(1);

  const list = main.appendChild(document.createElement('div'));
  list.style.cssText = 'height: 50px; overflow: auto';
  list.innerHTML = '<p style="height: 500px">';
  // A list that is scrolled down takes the finger for itself, so the long pull in it must not
  // refresh.
  list.scrollTop = 10;
  draw(list.firstElementChild as Element, [[0, 300]]);
  // 142 pixels bring the mark to 71, one short of the threshold.
  draw(main, [[0, 142]]);
  // The first move decides: going more aside than down, or upwards in the next one, gives the
  // finger up, and the 300 pixels after it count for nothing.
  draw(main, [
    [-50, 20],
    [0, 300],
  ]);
  draw(main, [
    [0, -5],
    [0, 300],
  ]);
  const before = performance.now();
  // Begins straight down by 12, past the smallest pull; going aside later no longer matters. 144
  // pixels reach the threshold of 72 exactly.
  draw(main, [
    [0, 12],
    [100, 144],
  ]);
  await expect.element(screen.getByRole('img', { name: 'Refreshing' })).toBeVisible();
  await expect.poll(() => mark()?.getAttribute('aria-label')).toBe('Pull to refresh');
  expect(performance.now() - before).toBeGreaterThanOrEqual(600);
  // One more read than at the start: of the five pulls, just the last one asked again.
  await expect.poll(reads).toBe(2);
});
