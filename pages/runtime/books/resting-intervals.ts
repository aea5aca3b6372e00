import { type TimeoutProvider, timeoutManager } from '@tanstack/react-query';
import { whilePageVisible } from '../page-visible';

/** How each interval ends, by its id. */
const ends = new Map<number, () => void>();
let latest = 0;

const timers: TimeoutProvider<number> = {
  setTimeout: (run, afterMs) => window.setTimeout(run, afterMs),
  clearTimeout: id => window.clearTimeout(id),
  setInterval: (run, everyMs) => {
    let wasHidden = document.visibilityState !== 'visible';
    const end = whilePageVisible(() => {
      // Not at once: a question that begins sets its interval anew, and this one couldn't be cleared yet.
      const missed = wasHidden ? window.setTimeout(run) : undefined;
      const timer = window.setInterval(run, everyMs);
      return () => {
        wasHidden = true;
        window.clearTimeout(missed);
        window.clearInterval(timer);
      };
    });
    latest += 1;
    ends.set(latest, end);
    return latest;
  },
  clearInterval: (id = 0) => {
    ends.get(id)?.();
    ends.delete(id);
  },
};

/** What is asked for every few seconds rests in a hidden page, and is asked for once when the page is shown. */
export function restIntervalsWhileHidden(): void {
  timeoutManager.setTimeoutProvider(timers);
}
