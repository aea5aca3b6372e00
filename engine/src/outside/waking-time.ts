const TICK_MS = 1000;

/**
 * Counts the time in which this process could work. Nobody has missed the control service while the computer slept, and
 * on some systems every clock goes on meanwhile.
 */
export function countWakingTime(now: () => number = () => performance.now()): () => number {
  let counted = 0;
  let countedAt = now();
  const count = () => {
    const at = now();
    counted += Math.min(at - countedAt, 2 * TICK_MS);
    countedAt = at;
    return counted;
  };
  setInterval(count, TICK_MS).unref();
  return count;
}

let wakingTime: (() => number) | undefined;

/** Tells for how many waking milliseconds it has run. */
export function startWakingStopwatch(): () => number {
  wakingTime ??= countWakingTime();
  const time = wakingTime;
  const start = time();
  return () => time() - start;
}
