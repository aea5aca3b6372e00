import { type RawSearch, searchDate } from './search-readers';

/** The period of a report; without a date, its screen fills in its own. */
export interface PeriodSearch {
  start_date: string | undefined;
  end_date: string | undefined;
}

export function parsePeriodSearch(search: RawSearch): PeriodSearch {
  return { start_date: searchDate(search.start_date), end_date: searchDate(search.end_date) };
}
