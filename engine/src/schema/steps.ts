import type { BooksDatabase } from '@zarvo/service/database';
import {
  CARRIED_RECORDS,
  CHARGES_THAT_COST,
  EARLIER_LINES,
  KEPT_SUMS,
  LINES_AFTER_DISCOUNTS,
} from './step-texts';

/** Lifts the books from one schema to the next: the first from schema 1 to 2, and so on. */
export type SchemaStep = (database: BooksDatabase) => void;

/**
 * Every change of the tables adds a step here; create-schema then makes new books as the steps leave old ones,
 * and the year of the schema before joins the fixtures.
 */
export const SCHEMA_STEPS: readonly SchemaStep[] = [
  rememberPrintedNames,
  keepSums,
  keepWhatCameOver,
  keepEarlierLines,
  knowWhatGoodsCost,
  keepLinesAfterDiscounts,
];

/** Kept in each file as `user_version`. */
export const SCHEMA_VERSION = SCHEMA_STEPS.length + 1;

/**
 * Nothing had been kept in either table. What was read from a bill, the control service keeps; and a supplier is known
 * by what his bills print, since his account may lack a GSTIN.
 */
function rememberPrintedNames(database: BooksDatabase): void {
  database.exec(`
    DROP TABLE bill_reads;
    DROP TABLE supplier_items;
    CREATE TABLE supplier_items (
      id TEXT PRIMARY KEY,
      supplier_gstin TEXT NOT NULL DEFAULT '',
      printed_name TEXT NOT NULL DEFAULT '',
      printed_code TEXT NOT NULL DEFAULT '',
      item TEXT REFERENCES stock (id) NOT NULL
    ) STRICT;
    CREATE INDEX supplier_items_by_gstin ON supplier_items (supplier_gstin);`);
}

function keepSums(database: BooksDatabase): void {
  database.exec(`
    DROP INDEX stock_moves_by_item;
    CREATE INDEX stock_moves_by_item ON stock_moves (item, date, kind, quantity, batch, entry);
    DROP INDEX invoices_by_date;
    CREATE INDEX invoices_by_date ON invoice_master (invoice_type, date, payment_mode);
    CREATE INDEX parties_by_name ON invoice_party_details (name COLLATE NOCASE);
    CREATE INDEX parties_by_gstin ON invoice_party_details (gstin) WHERE gstin <> '';
    ALTER TABLE inventory_stock_allocations ADD COLUMN item TEXT REFERENCES stock (id);
    ALTER TABLE inventory_stock_allocations ADD COLUMN date TEXT NOT NULL DEFAULT '';
    ALTER TABLE inventory_stock_allocations ADD COLUMN moved INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE inventory_stock_allocations ADD COLUMN way INTEGER NOT NULL DEFAULT 0;
    ${KEPT_SUMS}
    CREATE INDEX allocations_by_item ON inventory_stock_allocations (item, location, date, moved, way)
      WHERE location IS NOT NULL`);
}

function keepWhatCameOver(database: BooksDatabase): void {
  database.exec(CARRIED_RECORDS);
}

function keepEarlierLines(database: BooksDatabase): void {
  database.exec(EARLIER_LINES);
}

function knowWhatGoodsCost(database: BooksDatabase): void {
  database.exec(`
    ALTER TABLE stock ADD COLUMN opening_gst_rate REAL;
    ${CHARGES_THAT_COST}`);
}

function keepLinesAfterDiscounts(database: BooksDatabase): void {
  database.exec(`
    CREATE INDEX IF NOT EXISTS items_by_original ON invoice_items (upper(trim(original_invoice_number)))
      WHERE original_invoice_number <> '';
    ${LINES_AFTER_DISCOUNTS}`);
}
