/** Dates are texts, YYYY-MM-DD, and compare as such; an empty one is no bound. */
export function clampDate(date: string, min: string, max: string): string {
  if (max && date > max) return max;
  return min && date < min ? min : date;
}
