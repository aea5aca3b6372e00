/** Dates are texts, YYYY-MM-DD, and compare as such; an empty one is no bound. */
export function clampDate(date: string, min: string, max: string): string {
  if (max && date > max) return max;
  return min && date < min ? min : date;
}

export function dayBefore(day: string): string {
  return new Date(Date.parse(day) - 86_400_000).toISOString().slice(0, 10);
}
