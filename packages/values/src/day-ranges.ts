/** Some days since a bill: those after `after`, up to `to`. */
export interface DayRange {
  /** Of its boundary among those given; the open range at the end comes after them. */
  place: number;
  after: number;
  to: number;
}

/**
 * The ranges that these boundaries make, youngest first. One that isn't above all before it, such as 0, makes none,
 * and what is older than the highest stands in a last range without end: no day is left out, and none counts twice.
 */
export function dayRanges(boundaries: readonly number[]): DayRange[] {
  const ranges: DayRange[] = [];
  let highest = 0;
  for (const [place, to] of [...boundaries, Number.POSITIVE_INFINITY].entries()) {
    if (to <= highest) continue;
    ranges.push({ place, after: highest, to });
    highest = to;
  }
  return ranges;
}

export function placeOfDays(ranges: readonly DayRange[], days: number): number {
  return ranges.find(({ to }) => days <= to)?.place ?? 0;
}
