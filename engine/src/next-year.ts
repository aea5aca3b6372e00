import { type BooksDatabase, openReadOnly, run, value } from '@zarvo/service/database';
import { discardSync } from '@zarvo/service/held-files';
import { addDays, addMonths } from '@zarvo/values/calendar-date';
import { counted } from '@zarvo/values/format';
import Database from 'better-sqlite3';
import { readableBooks } from './books-file';
import { listDrafts } from './entry-drafts/drafts';
import { rupees, units } from './figures/amounts';
import { itemsByName } from './figures/items-by-name';
import { type Period, yearBounds } from './figures/year-bounds';
import type { ClosedYear } from './next-year/carried-kind';
import { takenFromLastPlace } from './next-year/carried-places';
import { carryOver, closedKinds, closeYear, closingChoice } from './next-year/carry-over';
import { carryTables } from './next-year/carry-records';
import { forgetCountedStock } from './next-year/counted-part';
import { forgetFollowedYear, keepNotices } from './next-year/followed-year';
import { type RenamedSeries, renameSeries } from './next-year/rename-series';
import { finishFirstSteps, firstSteps } from './onboarding/first-steps';
import { createSchema } from './schema/create-schema';
import { writeSetting } from './settings';
import { COUNTED_STOCK, keepStockBasis, stockBasis } from './stock-basis';
import { Change } from './writing/change';

/** What the closing stock counts at in the accounts: its cost with or without GST, or an amount in rupees. */
export type CountedStock = 'inclusive' | 'exclusive' | number;

interface NextYearChoice {
  /** Without one, the old year closes on the tax basis that it opened on. */
  closingStock?: CountedStock | undefined;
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
  { closingStock }: NextYearChoice = {},
): NextYear {
  const readable = readableBooks(fromFile);
  const old = openReadOnly(readable);
  try {
    const books = new Database(toFile);
    try {
      const change = new Change(books);
      return books.transaction(() => {
        const series = beginYear(change, old, closingStock ?? stockBasis(old));
        return openYear(change, old, series);
      })();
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

/** Answers what became of the series that name their year. */
function beginYear(change: Change, old: BooksDatabase, closingStock: CountedStock): RenamedSeries {
  const { database } = change;
  const ending = yearBounds(old);
  const year = yearAfter(ending);
  database.pragma('defer_foreign_keys = ON');
  createSchema(database);
  carryTables(change, old);
  forgetFollowedYear(change);
  forgetCountedStock(change);
  // Whoever has billed for a year is no beginner, even if he never told the first steps that he has finished.
  if (firstSteps(old).steps.bill) finishFirstSteps(change);
  change.update('company_info', 'fy_start_date', { value: year.start });
  change.update('company_info', 'fy_end_date', { value: year.end });
  run(database, 'UPDATE document_series SET current_number = 1');
  writeSetting(change, COUNTED_STOCK, closingStock);
  keepStockBasis(change, closingChoice(database, old).tax_mode);
  return renameSeries(change, ending, year);
}

function openYear(change: Change, old: BooksDatabase, series: RenamedSeries): NextYear {
  const closed = closeYear(old, closingChoice(change.database, old));
  const kinds = closedKinds(closed);
  // The last ones are kept where there are too many, and those below zero may be a hundred.
  const told = [
    ...belowZero(closed),
    ...takenFromLastPlace(closed),
    ...series.left,
    ...carryOver(change, old, kinds),
  ];
  keepNotices(change, told);
  return {
    year: yearBounds(change.database),
    accounts: countOpened(change.database),
    items: closed.stock.length,
    openGoods: kinds.get('goods')?.size ?? 0,
    openCheques: kinds.get('cheque')?.size ?? 0,
    closingStock: rupees(closed.accounts.closingStock),
    netResult: rupees(closed.accounts.netResult),
    notices: [...series.renamed, ...told, ...unfinished(old)],
  };
}

function countOpened(books: BooksDatabase): number {
  return Number(value(books, 'SELECT count(*) FROM accounts_master WHERE opening_balance <> 0'));
}

function unfinished(old: BooksDatabase): string[] {
  const drafts = listDrafts(old).length;
  return drafts ? [`The old year has ${counted(drafts, 'unfinished entry')}: look into its Drafts.`] : [];
}

function belowZero({ database, stock }: ClosedYear): string[] {
  const names = new Map(itemsByName(database).map(({ id, name }) => [id, name]));
  return stock.flatMap(({ batches }) =>
    batches
      .filter(({ quantity }) => quantity < 0)
      .map(({ item, number, quantity }) => {
        const batch = number ? `batch ${number}` : 'the stock without a batch';
        return `${names.get(item)}: ${batch} opens below zero, with ${units(quantity)}.`;
      }),
  );
}

/** A first year may have been a short one; the next begins on the day after it and lasts twelve months. */
export function yearAfter({ end }: Period): Period {
  const start = addDays(end, 1);
  return { start, end: addDays(addMonths(start, 12) ?? '', -1) };
}
