import type { Columns } from '@zarvo/native-contract/books/columns';

/** Records as the engine sends long lists of them. */
export function columnsOf<Row extends object>(records: readonly Row[]): Columns<Row> {
  const [first] = records;
  const names = Object.keys(first ?? {}) as (keyof Row)[];
  const lists = names.map(name => [name, records.map(record => record[name])]);
  return Object.fromEntries(lists);
}
