import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { yearSpan } from '@zarvo/values/months';
import { yearBounds } from '../figures/year-bounds';
import { findOwnYears, type OtherBooks, readOtherBooks } from './other-books';

export interface LastYear<Result> {
  /** 2025-26; empty where last year's books don't lie beside these. */
  previous_year: string;
  /** Why they lie there and still can't be read. */
  notice: string;
  found: Result[];
}

/** Last year's books of this company, where they are on this computer too. */
export function findLastYear(database: BooksDatabase): OtherBooks | undefined {
  const lastDay = addDays(yearBounds(database).start, -1);
  return findOwnYears(database).find(({ year }) => year.end === lastDay);
}

/** The books of the year after these, where they are on this computer too. */
export function findNextYear(database: BooksDatabase): OtherBooks | undefined {
  const firstDay = addDays(yearBounds(database).end, 1);
  return findOwnYears(database).find(({ year }) => year.start === firstDay);
}

/** What the next year's books of this company have to say; nothing where they aren't on this computer, or can't be read. */
export function fromNextYear<Result>(
  database: BooksDatabase,
  read: (books: BooksDatabase, year: string) => Result[],
): Result[] {
  const next = findNextYear(database);
  if (!next || next.error) return [];
  const name = yearSpan(next.year.start, next.year.end);
  return readOtherBooks(next.file, books => read(books, name));
}

/** What last year's books of this company have to say, where they are on this computer too. */
export function fromLastYear<Result>(
  database: BooksDatabase,
  read: (books: BooksDatabase, year: string) => Result[],
): LastYear<Result> {
  const last = findLastYear(database);
  if (!last) return { previous_year: '', notice: '', found: [] };
  const name = yearSpan(last.year.start, last.year.end);
  if (last.error)
    return { previous_year: '', notice: `Last year's books (${name}): ${last.error}`, found: [] };
  return { previous_year: name, notice: '', found: readOtherBooks(last.file, books => read(books, name)) };
}
