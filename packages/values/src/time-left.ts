/**
 * How many milliseconds are left of what lasts `longestMs` at most, below zero since it is over. Whatever would last
 * longer was given before this clock was put back, perhaps by days, and nobody waits so long for its end.
 */
export function timeLeftMs(until: number, now: number, longestMs: number): number {
  const left = until - now;
  return left > longestMs ? 0 : left;
}
