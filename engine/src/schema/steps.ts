import type { BooksDatabase } from '@zarvo/service/database';

/** Lifts the books from one schema to the next: the first from schema 1 to 2, and so on. */
export type SchemaStep = (database: BooksDatabase) => void;

/**
 * Every change of the tables adds a step here; create-schema then makes new books as the steps leave old ones,
 * and the year of the schema before joins the fixtures.
 */
export const SCHEMA_STEPS: readonly SchemaStep[] = [];

/** Kept in each file as `user_version`. */
export const SCHEMA_VERSION = SCHEMA_STEPS.length + 1;
