/*
 * Turns a small sample database into one SQL script. The statements that made the tables are read
 * back from SQLite's own catalogue, each followed by an insert for every row; the indexes and the
 * schema's version come after.
 */
import type { BooksDatabase } from '@zarvo/service/database';
import { openSample } from '../sample/open-sample';
import { SCHEMA_VERSION } from './steps';

/** A few documents of every kind in the present schema, as SQL that makes them anew. */
export function fixtureOfThisSchema(): string {
  const { database } = openSample({
    accounts: 6,
    items: 6,
    batches: 6,
    bills: 40,
    vouchers: 6,
    goodsEntries: 2,
    adjustments: 2,
  });
  return [
    'PRAGMA foreign_keys = OFF;',
    'BEGIN;',
    ...tableNames(database).flatMap(name => tableText(database, name)),
    ...(
      database
        .prepare("SELECT sql FROM sqlite_master WHERE type = 'index' AND sql <> ''")
        .pluck()
        .all() as string[]
    ).map(sql => `${sql};`),
    'COMMIT;',
    'PRAGMA foreign_keys = ON;',
    `PRAGMA user_version = ${SCHEMA_VERSION};`,
    '',
  ].join('\n');
}

function tableNames(database: BooksDatabase): string[] {
  return database.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all() as string[];
}

function tableText(database: BooksDatabase, name: string): string[] {
  const made = database.prepare('SELECT sql FROM sqlite_master WHERE name = ?').pluck().get(name);
  const columns = database.prepare('SELECT name FROM pragma_table_info(?)').pluck().all(name) as string[];
  // SQLite's quote() writes each value as a literal, with quote marks in a text doubled and NULL
  // as the bare word. Joined by commas, a whole row comes back as one string, such as 'a1','',500,
  // ready to stand within VALUES.
  const values = columns.map(column => `quote("${column}")`).join(" || ',' || ");
  const rows = database.prepare(`SELECT ${values} FROM "${name}"`).pluck().all();
  return [`${made};`, ...rows.map(row => `INSERT INTO "${name}" VALUES (${row});`)];
}
