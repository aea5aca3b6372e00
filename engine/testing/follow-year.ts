import { type BooksDatabase, run } from '@zarvo/service/database';
import { Change } from '../src/change';
import { carryOver, closedKinds, closeYear, closingChoice } from '../src/next-year/carry-over';
import { forgetFollowedYear } from '../src/next-year/followed-year';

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
