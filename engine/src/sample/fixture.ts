/*
 * Dumps a small sample database as one SQL script: the tables with their rows, then indexes and
 * triggers, and last the schema version.
 */
import { type BooksDatabase, value, values } from '@zarvo/service/database';
import { SCHEMA_VERSION } from '../schema/steps';
import { openSample } from './open-sample';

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
    // Triggers come after the rows, which hold already what they would write.
    ...values<string>(
      database,
      "SELECT sql FROM sqlite_master WHERE type IN ('index', 'trigger') AND sql <> '' ORDER BY type",
    ).map(sql => `${sql};`),
    'COMMIT;',
    'PRAGMA foreign_keys = ON;',
    `PRAGMA user_version = ${SCHEMA_VERSION};`,
    '',
  ].join('\n');
}

function tableNames(database: BooksDatabase): string[] {
  return values<string>(database, "SELECT name FROM sqlite_master WHERE type = 'table'");
}

function tableText(database: BooksDatabase, name: string): string[] {
  const made = value(database, 'SELECT sql FROM sqlite_master WHERE name = ?', name);
  const columns = values<string>(database, 'SELECT name FROM pragma_table_info(?)', name);
  // SQLite's quote turns each value into a literal, so NULL stays NULL and a quote mark within a
  // text is doubled.
  const found = columns.map(column => `quote("${column}")`).join(" || ',' || ");
  const rows = values(database, `SELECT ${found} FROM "${name}"`);
  return [`${made};`, ...rows.map(row => `INSERT INTO "${name}" VALUES (${row});`)];
}
