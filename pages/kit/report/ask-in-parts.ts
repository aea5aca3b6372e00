import { type ColumnsByDay, joined, recordsOfDays } from '@zarvo/native-contract/books/columns';
import { addDays, daysBetween } from '@zarvo/values/calendar-date';
import type { ShownQuery } from './report-answer';

export interface AskedPeriod {
  start_date: string;
  end_date: string;
}

/** The engine reads this many parts at once. */
const MOST_PARTS = 3;
const LEAST_DAYS = 60;

/**
 * Asks for a long period in parts, whose answers come in the order of the days: the engine works on them side by side,
 * and one is read while the next still comes. For reports that list bills or their lines.
 */
export function askInParts<Answer>(
  { start_date, end_date }: AskedPeriod,
  ask: (part: AskedPeriod) => Promise<Answer>,
): Promise<Answer[]> {
  const days = daysBetween(start_date, end_date) + 1;
  const length = Math.ceil(days / Math.min(MOST_PARTS, Math.max(1, Math.floor(days / LEAST_DAYS))));
  const parts: Promise<Answer>[] = [];
  for (let start = start_date; start <= end_date || !parts.length; start = addDays(start, length)) {
    const end = addDays(start, length - 1);
    parts.push(ask({ start_date: start, end_date: end < end_date ? end : end_date }));
  }
  return Promise.all(parts);
}

/** A report's query whose rows are those of the parts, one after the other; `key` tells what else it is asked by. */
export function rowsInParts<Row>(
  key: readonly unknown[],
  period: AskedPeriod,
  ask: (part: AskedPeriod) => ShownQuery<{ data: { rows: readonly Row[] } }>,
): ShownQuery<Row[]> {
  return {
    queryKey: [...key, period],
    queryFn: async asking => {
      const parts = await askInParts(period, part => ask(part).queryFn(asking));
      return joined(parts.map(({ data }) => data.rows));
    },
  };
}

/** As `rowsInParts`, where the engine answers day by day. */
export function daysInParts<Row extends object>(
  key: readonly unknown[],
  period: AskedPeriod,
  ask: (part: AskedPeriod) => ShownQuery<{ data: ColumnsByDay<Row> }>,
): ShownQuery<Row[]> {
  return rowsInParts(key, period, part => {
    const { queryKey, queryFn } = ask(part);
    return {
      queryKey,
      queryFn: async asking => ({ data: { rows: recordsOfDays((await queryFn(asking)).data) } }),
    };
  });
}
