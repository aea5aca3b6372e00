import { addMonths, clampDate, daysInMonth, splitDate } from './calendar-date';

/** The keys under which reports hold a year's months, April to March. */
export const financialYearMonths = [
  ...(['apr', 'may', 'jun', 'jul', 'aug', 'sep'] as const),
  ...(['oct', 'nov', 'dec', 'jan', 'feb', 'mar'] as const),
];

export type FinancialYearMonth = (typeof financialYearMonths)[number];

/** Of a day or a month, such as 2025-04. */
export function financialYearMonth(date: string): FinancialYearMonth {
  return financialYearMonths[(Number(date.slice(5, 7)) + 8) % 12] ?? 'apr';
}

/** A figure for each of them. */
export type Months = Record<FinancialYearMonth, number>;

export function noMonths(): Months {
  return { apr: 0, may: 0, jun: 0, jul: 0, aug: 0, sep: 0, oct: 0, nov: 0, dec: 0, jan: 0, feb: 0, mar: 0 };
}

const NAMES = [
  ...['January', 'February', 'March', 'April', 'May', 'June'],
  ...['July', 'August', 'September', 'October', 'November', 'December'],
];

/** Of a day or a month: 2025-04 is in April. */
export function monthName(date: string): string {
  const [, month] = splitDate(date);
  return NAMES[month - 1] ?? '';
}

/** The year from 1 April to 31 March that holds a date. */
export function financialYearOf(date: string): { start: string; end: string } {
  const year = Number(date.slice(0, 4)) - (date.slice(5, 7) < '04' ? 1 : 0);
  return { start: `${year}-04-01`, end: `${year + 1}-03-31` };
}

/** What is wrong with the dates of a new financial year; empty where nothing is. Reports have each month once. */
export function financialYearProblem({ start, end }: { start: string; end: string }): string {
  if (end <= start) return 'The financial year must end after it starts.';
  const nextStart = addMonths(start, 12);
  return nextStart && end >= nextStart ? 'A financial year has twelve months at most.' : '';
}

/** What a financial year is called, such as 2025-26. */
export function yearSpan(start: string, end: string): string {
  return `${start.slice(0, 4)}-${end.slice(2, 4)}`;
}

/** The days of a month, such as 2025-04, that lie in a period; an empty bound is none. */
export function monthPeriodWithin(month: string, from: string, to: string): { start: string; end: string } {
  const [year, number] = splitDate(month);
  return {
    start: clampDate(`${month}-01`, from, ''),
    end: clampDate(`${month}-${daysInMonth(year, number)}`, '', to),
  };
}
