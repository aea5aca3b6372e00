/*
 * Builds all tables, indexes and triggers in a new database and then stamps it with the schema's
 * version.
 */
import type { BooksDatabase } from '@zarvo/service/database';
import { accountTables } from './account-tables';
import { documentTables } from './document-tables';
import { keptTables, keptTriggers } from './kept-sums';
import { serviceTables } from './service-tables';
import { SCHEMA_VERSION } from './steps';
import { stockTables } from './stock-tables';

/** All tables and indexes of a new, empty year. */
export function createSchema(database: BooksDatabase): void {
  // The triggers come last, because SQLite refuses a trigger on a table that doesn't exist yet.
  database.exec(
    [accountTables, stockTables, documentTables, serviceTables, keptTables, keptTriggers].join('\n'),
  );
  database.pragma(`user_version = ${SCHEMA_VERSION}`);
}
