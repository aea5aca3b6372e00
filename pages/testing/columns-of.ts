import type { Columns, ColumnsByDay } from '@zarvo/native-contract/books/columns';

/** Records as the engine sends long lists of them. */
export function columnsOf<Row extends object>(records: readonly Row[]): Columns<Row> {
  const [first] = records;
  const names = Object.keys(first ?? {}) as (keyof Row)[];
  const lists = names.map(name => [name, records.map(record => record[name])]);
  return Object.fromEntries(lists);
}

/** Those of the period that the query names: a long one is asked for in parts. */
export function listedIn<Row extends { date: string }>(
  { start_date, end_date }: { start_date: string; end_date: string },
  records: readonly Row[],
): { data: ColumnsByDay<Row> } {
  return { data: [columnsOf(records.filter(({ date }) => date >= start_date && date <= end_date))] };
}
