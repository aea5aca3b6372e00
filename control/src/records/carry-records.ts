import { setImmediate as othersTurn } from 'node:timers/promises';
import { type BooksDatabase, run } from '@zarvo/service/database';
import { allTables, columnsOf } from '../schema';

interface Carried {
  from: string;
  tables: string[];
  /** The rows that are carried, as a condition by table; all rows of a table without one. */
  only?: Record<string, string>;
  signal?: AbortSignal;
}

/**
 * Adds what the tables of another file have at one moment, also of one that lacks some of their columns. A target that
 * this fails for is of no use any more.
 */
export async function carryRecords(
  target: BooksDatabase,
  { from, tables, only = {}, signal }: Carried,
): Promise<void> {
  target.pragma('foreign_keys = OFF');
  run(target, 'ATTACH ? AS source', from);
  const there = allTables(target, 'source');
  target.exec('BEGIN');
  for (const table of tables.filter(name => there.includes(name))) {
    const known = columnsOf(target, table, 'source');
    const columns = columnsOf(target, table).filter(column => known.includes(column));
    target.exec(
      `INSERT INTO main.${table} (${columns})
         SELECT ${columns} FROM source.${table} WHERE ${only[table] ?? 'true'}`,
    );
    await othersTurn(null, { signal });
  }
  target.exec('COMMIT');
  target.exec('DETACH source');
}
