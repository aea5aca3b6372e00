import { setImmediate as othersTurn } from 'node:timers/promises';
import { type BooksDatabase, run } from '@zarvo/service/database';
import { allTables, columnsOf } from '../schema';

/** What one wants of a table; all of it where nothing is said. */
type Choice = Record<string, string>;

/**
 * Takes tables over from another file as they are at one moment, also from one that lacks some of their columns. A
 * target that this fails for is of no use any more.
 */
export async function carryRecords(
  target: BooksDatabase,
  from: string,
  tables: string[],
  only: Choice = {},
): Promise<void> {
  target.pragma('foreign_keys = OFF');
  run(target, 'ATTACH ? AS source', from);
  const there = allTables(target, 'source');
  target.exec('BEGIN');
  for (const table of tables.filter(name => there.includes(name))) {
    const known = columnsOf(target, table, 'source');
    const columns = columnsOf(target, table).filter(column => known.includes(column));
    target.exec(
      `DELETE FROM main.${table};
       INSERT INTO main.${table} (${columns}) SELECT ${columns} FROM source.${table} WHERE ${only[table] ?? 'true'}`,
    );
    await othersTurn();
  }
  target.exec('COMMIT');
  target.exec('DETACH source');
}
