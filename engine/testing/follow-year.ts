import { type BooksDatabase, run, tuples } from '@zarvo/service/database';
import { accountSums } from '../src/figures/account-sums';
import { yearBounds } from '../src/figures/year-bounds';
import { carryOver, closedKinds, closeYear, closingChoice } from '../src/next-year/carry-over';
import { closeAccounts } from '../src/next-year/counted-part';
import { forgetFollowedYear } from '../src/next-year/followed-year';
import { DEED_NAMES } from '../src/sample/random-change';
import { Change } from '../src/writing/change';

/** Brings into a year's books what the one before it closes with now, as its engine does; answers what it tells. */
export function followYear(books: BooksDatabase, old: BooksDatabase): string[] {
  const closed = closedKinds(closeYear(old, closingChoice(books, old)));
  return books.transaction(() => carryOver(new Change(books), old, closed))();
}

/** As an earlier version left them: it kept nothing of what it had brought over. */
export function forgetCarried(books: BooksDatabase): void {
  run(books, 'DELETE FROM carried_records');
  forgetFollowedYear(new Change(books));
}

/** As an earlier version left them that kept balances and stock, but neither accounts' types nor batches' numbers. */
export function forgetPlaces(books: BooksDatabase): void {
  const details = ['type', 'statement', 'group', 'number', 'manufactured', 'expiry'].map(
    field => `'$.${field}'`,
  );
  run(
    books,
    `UPDATE carried_records SET closed = json_remove(closed, ${details.join(', ')}) WHERE kind IN ('account', 'stock')`,
  );
}

/** Of a year that doesn't know what it got, only the log of requests tells a merge, and these deeds leave it out. */
export const UNMERGED = DEED_NAMES.filter(name => name !== 'mergeItems');
/**
 * Bills of last year's goods move no stock, though reports are held to find that of all others. What is changed by hand
 * of what came over is the other test's.
 */
const BY_HAND = [
  'mergeItems',
  'billGoods',
  'changeOpening',
  'changeGoodsEntry',
  'deleteGoodsEntry',
  'placeStock',
];
export const OF_NEW_YEAR = DEED_NAMES.filter(name => !BY_HAND.includes(name));

const [RESULT, OPENING_STOCK] = ['Profit & Loss A/c', 'Opening Stock'];

/** What accounts hold, by name, since the new year may have to make two of them. */
export function closedAccounts(books: BooksDatabase): Map<string, number> {
  const closed = closeAccounts(books, closingChoice(books, books));
  const balances = new Map(closed.accounts.balance_sheet.map(({ name, balance }) => [name, balance]));
  balances.set(RESULT, (balances.get(RESULT) ?? 0) - closed.netResult);
  return balances.set(OPENING_STOCK, closed.closingStock);
}

export function openedAccounts(books: BooksDatabase): Map<string, number> {
  const names = new Map(tuples<[string, string]>(books, 'SELECT id, display_name FROM accounts_master'));
  const sums = [...accountSums(books, yearBounds(books))];
  return new Map(sums.map(([id, { opening }]) => [names.get(id) ?? id, opening]));
}
