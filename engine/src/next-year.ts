import { copyFileSync } from 'node:fs';
import { type BooksDatabase, openReadOnly, run } from '@zarvo/service/database';
import { discardSync } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { addDays, addMonths } from '@zarvo/values/calendar-date';
import Database from 'better-sqlite3';
import { openBooks, readableBooks } from './books-file';
import { Change } from './change';
import { rupees } from './figures/amounts';
import { type Period, yearBounds } from './figures/year-bounds';
import { carryOpenEnds, renewCheques, renewOpenGoods } from './next-year/carry-open-ends';
import { carryTables } from './next-year/carry-records';
import { openAccounts } from './next-year/open-accounts';
import { openStock } from './next-year/open-stock';
import { renameSeries } from './next-year/rename-series';
import type { ClosingChoice } from './reports/financial/closed-books';
import { createSchema } from './schema/create-schema';
import { readSetting, writeSetting } from './settings';
import { COUNTED_STOCK, keepStockBasis, stockBasis } from './stock-basis';

/** What the closing stock counts at in the accounts: its cost with or without GST, or an amount in rupees. */
export type CountedStock = 'inclusive' | 'exclusive' | number;

interface NextYearChoice {
  /** Without one, the old year closes on the tax basis that it opened on, and a renewal counts as the year did before. */
  closingStock?: CountedStock | undefined;
  /** Books of the new year that are in use already: only their openings are made anew. */
  renew?: string;
}

/** What was done; amounts are in rupees, and a loss is below zero. */
export interface NextYear {
  year: Period;
  accounts: number;
  items: number;
  /** Entries of goods that wait for their bill, and cheques that wait for the bank. */
  openGoods: number;
  openCheques: number;
  closingStock: number;
  netResult: number;
  /** Sentences on what somebody should know or look at. */
  notices: string[];
}

/** Makes the books of the year after these, which stay as they are. */
export function makeNextYear(
  fromFile: string,
  toFile: string,
  { closingStock, renew }: NextYearChoice = {},
): NextYear {
  const readable = readableBooks(fromFile);
  const old = openReadOnly(readable);
  try {
    if (renew) copyFileSync(renew, toFile);
    const books = renew ? openBooks(toFile) : new Database(toFile);
    try {
      return fillNextYear(old, books, closingStock, renew !== undefined);
    } finally {
      // Every device reads the file as it is, and a write-ahead log would leave others beside it.
      books.pragma('journal_mode = DELETE');
      books.close();
    }
  } finally {
    old.close();
    if (readable !== fromFile) discardSync(readable);
  }
}

function fillNextYear(
  old: BooksDatabase,
  books: BooksDatabase,
  chosen: CountedStock | undefined,
  isRenewal: boolean,
): NextYear {
  const ending = yearBounds(old);
  const year = yearAfter(ending);
  const change = new Change(books);
  return books.transaction(() => {
    books.pragma('defer_foreign_keys = ON');
    const begun = isRenewal ? continueYear(books, year) : beginYear(change, old, ending, year);
    const closingStock =
      chosen ?? (isRenewal ? readSetting<CountedStock>(books, COUNTED_STOCK) : null) ?? stockBasis(old);
    writeSetting(change, COUNTED_STOCK, closingStock);
    const closing: Pick<ClosingChoice, 'closing_stock' | 'tax_mode'> =
      typeof closingStock === 'number'
        ? { closing_stock: closingStock, tax_mode: stockBasis(old) }
        : { tax_mode: closingStock };
    keepStockBasis(change, closing.tax_mode);
    const money = openAccounts(change, old, { as_on_date: ending.end, ...closing });
    const stock = openStock(change, old);
    const ends = isRenewal ? [...renewOpenGoods(change, old), ...renewCheques(change, old)] : [];
    return {
      ...begun,
      year,
      accounts: money.accounts,
      items: stock.items,
      closingStock: rupees(money.closingStock),
      netResult: rupees(money.netResult),
      // An account or item may be met more than once.
      notices: [...new Set([...begun.notices, ...money.notices, ...stock.notices, ...ends])],
    };
  })();
}

type Begun = Pick<NextYear, 'openGoods' | 'openCheques' | 'notices'>;

function beginYear(change: Change, old: BooksDatabase, ending: Period, year: Period): Begun {
  createSchema(change.database);
  carryTables(change, old);
  change.update('company_info', 'fy_start_date', { value: year.start });
  change.update('company_info', 'fy_end_date', { value: year.end });
  run(change.database, 'UPDATE document_series SET current_number = 1');
  return { ...carryOpenEnds(change, old), notices: renameSeries(change, ending, year) };
}

function continueYear(books: BooksDatabase, year: Period): Begun {
  if (yearBounds(books).start !== year.start) {
    throw new Refusal(409, 'These are not the books of the year after.');
  }
  return { openGoods: 0, openCheques: 0, notices: [] };
}

/** A first year may have been a short one; the next begins on the day after it and lasts twelve months. */
export function yearAfter({ end }: Period): Period {
  const start = addDays(end, 1);
  return { start, end: addDays(addMonths(start, 12) ?? '', -1) };
}
