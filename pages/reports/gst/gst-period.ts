import { addDays, addMonths, clampDate, daysInMonth, splitDate } from '@zarvo/values/calendar-date';
import { changePeriod, type Period } from '~/kit/report/period';
import { useFilledPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import type { PeriodSearch } from '~/runtime/search/period-search';
import { workingDate } from '~/runtime/working-date';

// The periods of GST returns. These are made for months, so a period that begins on any day goes one month on.

/** The last day of the month that begins on the date. */
export function oneMonthEnd(date: string): string {
  return addDays(addMonths(date, 1) ?? date, -1);
}

/** The calendar month that holds the date, as far as it lies in the year; an empty date is no bound. */
export function gstMonthPeriod(date: string, fyStart: string, fyEnd: string): Period {
  const first = `${clampDate(date, fyStart, fyEnd).slice(0, 7)}-01`;
  return { start: clampDate(first, fyStart, ''), end: clampDate(oneMonthEnd(first), '', fyEnd) };
}

/** The period after one date was changed. A new From moves To one month on, but not out of the year. */
export function changeGstPeriod(period: Period & { fyEnd: string }, change: Partial<Period>): Period {
  const { start } = change;
  if (!start) return changePeriod(period, change);
  return { start, end: clampDate(clampDate(oneMonthEnd(start), '', period.fyEnd), start, '') };
}

/** The month that the period is, if it is a whole one: only whole calendar months are filed. */
export function wholeMonthOf(start: string, end: string): { month: string; year: string } | null {
  const [year, month] = splitDate(start);
  const [yearText = '', monthText = ''] = start.split('-');
  const isWhole = start.endsWith('-01') && end === `${start.slice(0, 8)}${daysInMonth(year, month)}`;
  return isWhole ? { month: monthText, year: yearText } : null;
}

/** The period in the address; where a date is missing, the month of the working date. */
export function useGstPeriod(search: PeriodSearch, patch: SearchPatch<PeriodSearch>) {
  return useFilledPeriod(search, patch, year => gstMonthPeriod(workingDate(), year.start, year.end));
}
