/*
 * Builds the books of a new company: the schema, its particulars and the lists that entries choose
 * from. makeEmptyBooks does so in memory and returns the bytes, while fillNewBooks works on a
 * database that the caller holds. Both end in fillMasters, which writes each row through a Change.
 */
import { COMPANY_PARTICULARS } from '@zarvo/native-contract/books/company/company-particulars';
import type { BooksDatabase } from '@zarvo/service/database';
import { GST_RATES } from '@zarvo/values/gst-rates';
import { cleanGstin, gstinStateCode } from '@zarvo/values/gstin';
import Database from 'better-sqlite3';
import { createSchema } from './schema/create-schema';
import { Change } from './writing/change';

export interface NewCompany {
  name: string;
  legalName: string;
  place: string;
  gstin: string;
  /** The first and the last day of the financial year, YYYY-MM-DD. */
  fyStart: string;
  fyEnd: string;
}

/** In the order of the trial balance, each with the statement that its accounts stand in. */
const ACCOUNT_TYPES: [name: string, statement: 'trading' | 'profit_loss' | 'balance_sheet'][] = [
  ['Capital', 'balance_sheet'],
  ['Liabilities', 'balance_sheet'],
  ['Fixed Assets', 'balance_sheet'],
  ['Current Assets', 'balance_sheet'],
  ['Cash', 'balance_sheet'],
  ['Bank', 'balance_sheet'],
  ['Bank(L)', 'balance_sheet'],
  ['Opening Stock', 'trading'],
  ['Purchases', 'trading'],
  ['Purchase Returns', 'trading'],
  ['Sales', 'trading'],
  ['Sales Returns', 'trading'],
  ['Closing Stock', 'trading'],
  ['Income', 'profit_loss'],
  ['Expense', 'profit_loss'],
  ['Customer', 'balance_sheet'],
  ['Supplier', 'balance_sheet'],
  ['Customer - Supplier', 'balance_sheet'],
  ['Farmer', 'balance_sheet'],
];

/** Reports find the first four by the beginning of their names. */
const CATEGORIES = ['PESTICIDES', 'FERTILIZERS', 'SEEDS', 'NUTRIENTS', 'GENERAL'];

/**
 * The label is what is shown, while quantity and unit say the same as a number and a measure: 5LTR
 * is 5 and l.
 */
const PACKINGS: [label: string, quantity: number, unit: 'ml' | 'l' | 'g' | 'kg' | 'nos'][] = [
  ['100ML', 100, 'ml'],
  ['250ML', 250, 'ml'],
  ['500ML', 500, 'ml'],
  ['1LTR', 1, 'l'],
  ['5LTR', 5, 'l'],
  ['100GM', 100, 'g'],
  ['250GM', 250, 'g'],
  ['500GM', 500, 'g'],
  ['1KG', 1, 'kg'],
  ['5KG', 5, 'kg'],
  ['10KG', 10, 'kg'],
  ['25KG', 25, 'kg'],
  ['45KG', 45, 'kg'],
  ['50KG', 50, 'kg'],
  ['1NOS', 1, 'nos'],
];

/** Makes the complete, empty books of one financial year and answers them as the bytes of their file. */
export function makeEmptyBooks(company: NewCompany): Buffer {
  const database = new Database(':memory:');
  try {
    fillNewBooks(database, company);
    // The bytes must be taken before the database closes, as an in-memory database is gone after
    // that.
    return database.serialize();
  } finally {
    database.close();
  }
}

/** The same in a database that is open and empty. */
export function fillNewBooks(database: BooksDatabase, company: NewCompany): void {
  database.pragma('foreign_keys = ON');
  // Schema and masters go in together: if one insert fails, the database is left as empty as it
  // was.
  database.transaction(() => {
    createSchema(database);
    fillMasters(new Change(database), company);
  })();
}

function fillMasters(change: Change, company: NewCompany): void {
  // Cleaned once, so that the stored number and the state code taken from it can't disagree.
  const gstin = cleanGstin(company.gstin);
  const own = {
    name: company.name,
    legal_name: company.legalName,
    place: company.place,
    gstin,
    state_code: gstinStateCode(gstin),
  };
  // Later entries win: each known key starts blank, then the company's own values replace the
  // blanks. A particular that nobody filled in thus still has its row. The same details also
  // become a party of their own, whose id is kept under self_details_id.
  const particulars: Record<string, string> = {
    ...Object.fromEntries(COMPANY_PARTICULARS.map(key => [key, ''])),
    ...own,
    fy_start_date: company.fyStart,
    fy_end_date: company.fyEnd,
    self_details_id: change.insert('invoice_party_details', own),
  };
  for (const [key, value] of Object.entries(particulars)) change.insert('company_info', { key, value });

  // Positions count from 1, so Capital gets 1 and Farmer 19. Moving an entry in the list moves it
  // in the reports.
  for (const [index, [name, statement]] of ACCOUNT_TYPES.entries()) {
    change.insert('account_types', { name, statement, display_order: index + 1 });
  }
  for (const name of CATEGORIES) change.insert('item_categories', { name });
  for (const rate of GST_RATES) change.insert('gst_rates', { rate });
  for (const [label, quantity, unit] of PACKINGS) change.insert('packings', { label, quantity, unit });
}
