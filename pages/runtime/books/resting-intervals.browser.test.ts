/*
 * Runs an observed query under fake timers and counts its calls while the page is shown, hidden
 * and shown again. The provider is set before the observer subscribes, so that the observer's
 * interval is made through it.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { expect, onTestFinished, test, vi } from 'vitest';
import { restIntervalsWhileHidden } from './resting-intervals';

test('what is asked for every few seconds rests in a hidden page, and is asked for once it is shown', async () => {
  vi.useFakeTimers();
  restIntervalsWhileHidden();
  const show = (state: DocumentVisibilityState) => {
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  };
  const asked = vi.fn(async () => 1);
  // With the refetch on focus off, the fourth call comes from the interval's own timers.
  const query = { queryKey: ['status'], queryFn: asked, refetchInterval: 5_000, refetchOnWindowFocus: false };
  const stop = new QueryObserver(new QueryClient(), query).subscribe(() => undefined);
  onTestFinished(() => {
    stop();
    vi.useRealTimers();
    vi.restoreAllMocks();
  });
  // One call on subscribing, then one at 5,000 and one at 10,000 ms.
  await vi.advanceTimersByTimeAsync(10_001);
  expect(asked).toHaveBeenCalledTimes(3);

  const timers = vi.getTimerCount();
  show('hidden');
  expect(vi.getTimerCount()).toBe(timers - 1);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked).toHaveBeenCalledTimes(3);
  show('visible');
  // The missed call waits on a timer without delay, so the clock must move first.
  await vi.advanceTimersByTimeAsync(1);
  expect(asked).toHaveBeenCalledTimes(4);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked).toHaveBeenCalledTimes(6);
});
