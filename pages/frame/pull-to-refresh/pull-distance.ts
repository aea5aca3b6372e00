/** How far the mark must come down for a refresh when the finger lets go. Further down it follows more slowly. */
export const PULL_THRESHOLD = 72;
const MOST = 112;

/** How far the mark comes down for a finger's way, both in pixels. */
export function pullDistance(fingerDown: number): number {
  const way = Math.max(0, fingerDown) / 2;
  return way <= PULL_THRESHOLD ? way : Math.min(MOST, PULL_THRESHOLD + (way - PULL_THRESHOLD) / 3);
}
