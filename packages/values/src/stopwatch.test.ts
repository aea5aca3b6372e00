/*
 * Moves two clocks by hand and expects the larger advance: with the wall clock put back by
 * 9,000,000 ms, the steady one's 60,000 count.
 */
import { expect, test } from 'vitest';
import { startStopwatch } from './stopwatch';

test.each([
  ['nothing happens', 60_000, 60_000, 60_000],
  ['the computer sleeps', 3_600_000, 5_000, 3_600_000],
  ['the clock is put back', -9_000_000, 60_000, 60_000],
])('time goes on while %s', (_, wall, steady, passed) => {
  const clocks = { wall: 1_000_000_000, steady: 500 };
  const elapsed = startStopwatch({ wall: () => clocks.wall, steady: () => clocks.steady });
  clocks.wall += wall;
  clocks.steady += steady;
  expect(elapsed()).toBe(passed);
});
