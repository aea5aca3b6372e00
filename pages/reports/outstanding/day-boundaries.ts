import { optionalNumber, type RawSearch } from '~/runtime/search/search-readers';

/** The last days of the first four ranges of ages; 0 leaves a range unused. */
export interface DayBoundaries {
  b1: number;
  b2: number;
  b3: number;
  b4: number;
}

export const dayBoundaryKeys = ['b1', 'b2', 'b3', 'b4'] as const;
export const MOST_DAYS = 999;

export function parseDayBoundaries(search: RawSearch): DayBoundaries {
  const read = (value: unknown, usual: number) => {
    const days = optionalNumber(value) ?? usual;
    return Number.isInteger(days) && days >= 0 && days <= MOST_DAYS ? days : usual;
  };
  return {
    b1: read(search.b1, 30),
    b2: read(search.b2, 60),
    b3: read(search.b3, 90),
    b4: read(search.b4, 120),
  };
}

export function boundaryList(boundaries: DayBoundaries): number[] {
  return dayBoundaryKeys.map(key => boundaries[key]);
}

/** Why ranges can't be made of these boundaries; null when they rise. */
export function boundariesProblem(boundaries: DayBoundaries): Error | null {
  const list = boundaryList(boundaries);
  const isRising = list.every((days, place) => days === 0 || days >= (list[place - 1] ?? 0));
  if (isRising) return null;
  return new Error('Each day boundary must be at least the one before it; zero leaves its range unused.');
}
