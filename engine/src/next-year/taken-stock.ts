/*
 * Lets the user replace the computed closing stock of a year by a counted amount, which the next
 * year then opens with. The count is kept in the old year's books together with the cost of the
 * goods, and is applied as a part of that cost whenever the accounts are closed. The next year's
 * books are only read here, to learn whether they follow and which tax mode they value stock in;
 * their openings change when they next follow.
 */
import type { NewOpening, TakenStock } from '@zarvo/native-contract/books/next-year/taken-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { yearSpan } from '@zarvo/values/months';
import { isTooLarge, paise, rupees } from '../figures/amounts';
import { stockWorth, valueStock } from '../figures/value-stock';
import { yearBounds } from '../figures/year-bounds';
import { findNextYear } from '../other-books/last-year';
import { type OtherBooks, readOtherBooks } from '../other-books/other-books';
import { readSetting } from '../settings';
import { COUNTED_STOCK, stockBasis } from '../stock-basis';
import type { Change } from '../writing/change';
import { openingsOfResults } from './carried-accounts';
import { closingChoice } from './carry-over';
import {
  type CountedStock,
  closeAccounts,
  countedPart,
  countedStock,
  keepCountedStock,
} from './counted-part';
import { followedYear } from './followed-year';

/** What the year after these books took over as their closing stock. */
export function takenStock(database: BooksDatabase): TakenStock {
  // Without a next year that follows, this is undefined: the year's name stays empty and nothing
  // is read from other books.
  const next = followingYear(database);
  const next_year = next ? yearSpan(next.year.start, next.year.end) : '';
  const about = { day: yearBounds(database).end, next_year };
  const counted = countedStock(database);
  const fromNext = <Result>(read: (books: BooksDatabase) => Result) =>
    next && readOtherBooks(next.file, read);
  // With no count noted here, the next year may still have a counted amount among its own
  // settings.
  if (!counted) {
    const made = fromNext(books => readSetting(books, COUNTED_STOCK));
    return { ...about, amount: typeof made === 'number' ? made : null };
  }
  // The value includes what was entered late, as the next year has it.
  const tax_mode = fromNext(books => closingChoice(books, database).tax_mode) ?? stockBasis(database);
  // The part is applied to the present value, not the counted one. If goods costing 40,000 were
  // counted at 30,000, a late purchase costing 1,000 adds 750.
  const part = countedPart(counted, tax_mode);
  if (part === undefined) return { ...about, amount: null };
  const { closingStock } = closeAccounts(database, { as_on_date: about.day, tax_mode, part });
  return { ...about, amount: rupees(closingStock) };
}

/**
 * Goes through the same checks as taking the stock, so an amount that would be refused there is
 * refused in the preview. The count is handed to the closing directly and is not kept.
 */
export function newOpenings(database: BooksDatabase, closingStock: number | undefined): NewOpening[] {
  const next = followingYear(database);
  if (!next) throw gone();
  const counted = count(database, closingStock);
  return readOtherBooks(next.file, books => {
    const closed = closeAccounts(database, closingChoice(books, database, counted));
    return openingsOfResults(books, closed).map(({ name, balance }) => ({ name, amount: rupees(balance) }));
  });
}

export function takeCountedStock(change: Change, closingStock: number | undefined): void {
  if (!followingYear(change.database)) throw gone();
  keepCountedStock(change, count(change.database, closingStock));
}

/**
 * Notes the counted amount beside what the goods cost, of which it is a part: without any cost, no goods could open
 * with it.
 */
function count(database: BooksDatabase, closingStock: number | undefined): CountedStock {
  // The cost is noted in both tax modes, since the next year's books decide which one applies, and
  // the part has to be taken of the matching cost.
  const { end } = yearBounds(database);
  const worth = (taxMode: 'exclusive' | 'inclusive') => stockWorth(valueStock(database, end, taxMode));
  const values = { exclusive: worth('exclusive'), inclusive: worth('inclusive') };
  // No amount takes an earlier count back. This stands before the checks, so it works even when
  // the stock has no value.
  if (closingStock === undefined) return { amount: null, ...values };
  if (closingStock < 0) throw new Refusal(400, 'The closing stock has to be 0 or more.');
  if (isTooLarge(closingStock)) throw new Refusal(400, 'The closing stock is too large. Check the amount.');
  // Either cost may become the divisor, so both must be above zero, even for a count of 0.
  if (values.exclusive <= 0 || values.inclusive <= 0) {
    throw new Refusal(
      409,
      'The stock has no value that the counted amount could be a part of. Enter its prices first.',
    );
  }
  return { amount: paise(closingStock), ...values };
}

/** The next year's books, if they follow these. A year whose user chose to leave its openings takes nothing over. */
function followingYear(database: BooksDatabase): OtherBooks | undefined {
  // A next year whose books can't be read counts as none. One whose question is still open doesn't
  // follow yet, just like one that answered "no".
  const next = findNextYear(database);
  if (!next || next.error) return undefined;
  const follows = readOtherBooks(next.file, books => followedYear(books).question === 'none');
  return follows ? next : undefined;
}

function gone(): Refusal {
  return new Refusal(409, 'The books of the next year are not here, or do not follow these.');
}
