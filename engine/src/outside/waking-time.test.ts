/*
 * A counter driven by a hand-set clock must leave out a long gap.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { countWakingTime } from './waking-time';

test('an hour of sleep counts as a moment', () => {
  vi.useFakeTimers({ toFake: ['setInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  let now = 0;
  const time = countWakingTime(() => now);
  const wake = (seconds: number) => {
    for (let second = 0; second < seconds; second += 1) {
      now += 1000;
      vi.advanceTimersByTime(1000);
    }
  };
  wake(20);
  expect(time()).toBe(20_000);
  // The clock jumps without a tick, so the next one adds 2 s at most: 20 + 2 + 9 = 31 s.
  now += 3_600_000;
  wake(10);
  expect(time()).toBeLessThanOrEqual(33_000);
  expect(time()).toBeGreaterThanOrEqual(30_000);
});
