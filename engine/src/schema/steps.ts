import type { BooksDatabase } from '@zarvo/service/database';

/** Lifts the books from one schema to the next: the first from schema 1 to 2, and so on. */
export type SchemaStep = (database: BooksDatabase) => void;

/**
 * Every change of the tables adds a step here; create-schema then makes new books as the steps leave old ones,
 * and the year of the schema before joins the fixtures.
 */
export const SCHEMA_STEPS: readonly SchemaStep[] = [rememberPrintedCodes];

/** Kept in each file as `user_version`. */
export const SCHEMA_VERSION = SCHEMA_STEPS.length + 1;

/** Suppliers name their goods by codes too. What was read from a bill, the control service keeps. */
function rememberPrintedCodes(database: BooksDatabase): void {
  database.exec(`
    DROP TABLE bill_reads;
    ALTER TABLE supplier_items ADD COLUMN printed_code TEXT NOT NULL DEFAULT '';`);
}
