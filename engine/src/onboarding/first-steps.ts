/*
 * Tells how far a new shop has come and makes its first books. The steps are read from the tables
 * at every call, so a step is open again once what it rested on is gone; only the end of the first
 * steps is stored, as a setting. The category names offered by firstSteps are the same that
 * setUpFirstBooks accepts.
 */
import type { CompanyParticular } from '@zarvo/native-contract/books/company/company-particulars';
import type { OnboardingStatus } from '@zarvo/native-contract/books/onboarding/onboarding';
import { type BooksDatabase, row, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { makeStarterBooks } from '../company/starter-books';
import { accountsOfTypes } from '../figures/accounts-of-types';
import { readSetting, writeSetting } from '../settings';
import type { Change } from '../writing/change';

/**
 * The key under which finishFirstSteps writes and firstSteps reads. With another key, shops that
 * have finished would be led through the steps again.
 */
const FINISHED = 'first_steps_finished';

/** What a bill prints of the shop, in the order in which it is asked for. */
const NEEDED: CompanyParticular[] = ['address_1', 'place', 'pincode', 'mobile'];

/**
 * The entry decides between bills of the same day.
 */
const FIRST_BILL = "SELECT id FROM invoice_master WHERE invoice_type = 'SIN' ORDER BY date, entry LIMIT 1";

export function firstSteps(database: BooksDatabase): OnboardingStatus {
  const isThere = (sql: string) => row(database, sql) !== undefined;
  const texts = (sql: string) => values(database, sql).map(String);
  // A value of blanks counts as not filled in, just like a key that isn't there.
  const filledIn = new Set(texts("SELECT key FROM company_info WHERE trim(value) <> ''"));
  // Filters NEEDED rather than the stored keys, which keeps the order of asking.
  const missing = NEEDED.filter(key => !filledIn.has(key));
  const books = isThere('SELECT 1 FROM transaction_types');
  const [firstBill = ''] = texts(FIRST_BILL);
  const finished = readSetting<boolean>(database, FINISHED) ?? false;
  return {
    active: !finished,
    steps: {
      details: books && missing.length === 0,
      account: isThere(accountsOfTypes(...CUSTOMER_TYPES)),
      item: isThere("SELECT 1 FROM stock WHERE entry_type = 'ITEM'"),
      bill: firstBill !== '',
      finished,
    },
    books,
    first_bill: firstBill,
    missing,
    categories: categoryNames(database),
  };
}

export function setUpFirstBooks(change: Change, chosen: readonly string[]): void {
  const known = new Set(categoryNames(change.database));
  // Checked before anything is made: SEEDS with an unknown TOYS is refused as a whole.
  const unknown = chosen.find(name => !known.has(name));
  if (unknown !== undefined) throw new Refusal(400, `These books have no category "${unknown}".`);
  makeStarterBooks(change, chosen);
}

/** Home shows the shop's own shortcuts from now on. */
export function finishFirstSteps(change: Change): void {
  writeSetting(change, FINISHED, true);
}

function categoryNames(database: BooksDatabase): string[] {
  return values(database, 'SELECT name FROM item_categories ORDER BY id').map(String);
}
