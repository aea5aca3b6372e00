import { clampDate } from '@zarvo/values/calendar-date';

// Dates are texts, YYYY-MM-DD, and compare as such; an empty one is no bound.

export interface Period {
  start: string;
  end: string;
}

/** The period that a report opens with: from the start of the financial year to the day. */
export function clampPeriodToYear(day: string, yearStart: string, yearEnd: string): Period {
  const end = clampDate(day, yearStart, yearEnd);
  return { start: yearStart || end, end };
}

/** The period after one of its dates was changed: where start and end cross, the changed date holds for both. */
export function changePeriod({ start, end }: Period, change: Partial<Period>): Period {
  const next = { start, end, ...change };
  if (!next.start || !next.end || next.start <= next.end) return next;
  const day = change.start ?? next.end;
  return { start: day, end: day };
}
