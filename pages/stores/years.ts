import type { ControlLedger } from '@zarvo/native-contract/control/stores';
import { formatDate } from '@zarvo/values/format';
import { formatIstDateTime, indianTime } from '@zarvo/values/indian-time';
import { yearSpan } from '@zarvo/values/months';
import { compareCodeOrder } from '@zarvo/values/text-order';

const MINUTE_MS = 60_000;

type YearDates = Pick<ControlLedger, 'fy_start' | 'fy_end'>;

/** A time as DD-MM-YYYY HH:MM:SS; empty for none. */
export function formatIstSeconds(time: string): string {
  return [formatIstDateTime(time), indianTime(time).slice(17, 19)].filter(Boolean).join(':');
}

/** A time's date as DD-MM-YYYY; empty for none. */
export function formatIstDate(time: string | number): string {
  return formatDate(indianTime(time).slice(0, 10));
}

export function todayIst(now = Date.now()): string {
  return indianTime(now).slice(0, 10);
}

/** How long ago somebody was seen: "seen just now", "seen 12 min ago", "seen 3 h ago", and from a day on the date. */
export function seenAgo(time: number, now: number): string {
  const minutes = Math.floor(Math.max(0, now - time) / MINUTE_MS);
  if (minutes < 1) return 'seen just now';
  if (minutes < 60) return `seen ${minutes} min ago`;
  if (minutes < 1440) return `seen ${Math.floor(minutes / 60)} h ago`;
  return `seen ${formatIstDate(time)}`;
}

/** A year's name, such as 2024-25. */
export function yearLabel({ fy_start, fy_end }: YearDates): string {
  return yearSpan(fy_start, fy_end);
}

export function yearsNewestFirst<Year extends YearDates>(years: readonly Year[]): Year[] {
  return years.toSorted((a, b) => compareCodeOrder(b.fy_start.slice(0, 10), a.fy_start.slice(0, 10)));
}

export function holdsDate({ fy_start, fy_end }: YearDates, date: string): boolean {
  return fy_start.slice(0, 10) <= date && date <= fy_end.slice(0, 10);
}

/** The year that holds a date, else the newest. */
export function yearForDate<Year extends YearDates>(years: readonly Year[], date: string): Year | null {
  const newestFirst = yearsNewestFirst(years);
  return newestFirst.find(year => holdsDate(year, date)) ?? newestFirst[0] ?? null;
}
