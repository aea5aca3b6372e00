import {
  type BookSeries,
  type DocumentBooks,
  isFiledKind,
} from '@zarvo/native-contract/books/document-books/document-books';
import { seriesProblem } from '@zarvo/values/document-number';
import { compareText } from '@zarvo/values/text-order';
import { type EditRefusal, isRefusal } from '~/kit/edit-grid/column';
import { parseWholeNumber } from '~/kit/edit-grid/whole-number';
import { numberNotices } from '../document-books';

/** The series of the bill books or of the voucher books, in the order of their books. */
export function seriesRows({ books, voucher_books, series }: DocumentBooks, vouchers: boolean): BookSeries[] {
  const places = new Map((vouchers ? voucher_books : books).map(({ id }, place) => [id, place]));
  const placeOf = (row: BookSeries) => places.get(bookOf(row)) ?? places.size;
  return series
    .filter(row => (vouchers ? row.voucher_book : row.book) !== '')
    .sort((a, b) => placeOf(a) - placeOf(b) || compareText(a.series, b.series));
}

export function bookOf({ book, voucher_book }: Pick<BookSeries, 'book' | 'voucher_book'>): string {
  return book || voucher_book;
}

export const seriesIdentity = {
  rowKey: ({ id }: BookSeries) => id,
  isSame: (row: BookSeries, loaded: BookSeries) =>
    row.series === loaded.series &&
    row.current_number === loaded.current_number &&
    row.multi_key === loaded.multi_key,
  /** A row that somebody else has deleted stays in the save: the books then say that it is gone. */
  whenGone: (row: BookSeries) => row,
  titleOf: ({ series }: BookSeries) => series || 'new series',
  refoundBy: (row: BookSeries) => `${bookOf(row)} ${row.series}`,
};

export function newSeries(id: string, book: Pick<BookSeries, 'book' | 'voucher_book'>): BookSeries {
  return { id, ...book, series: '', current_number: 1, multi_key: '', last_number: 0, documents: 0 };
}

/** Why the books of a kind can't number by a text; empty where they can. */
export function unfiledSeries(kind: string | undefined, series: string): string {
  return isFiledKind(kind) ? seriesProblem(series) : '';
}

/** What to tell of the numbers that the shop's own documents get next. */
export function numberWarnings({ books, series }: DocumentBooks): string[] {
  const kinds = new Map(books.map(({ id, invoice_type }) => [id, invoice_type]));
  return series.flatMap(one => numberNotices(kinds.get(one.book), [one]));
}

/** The next number comes after every number in use, so that no two documents share one. */
export function setNextNumber(row: BookSeries, text: string): BookSeries | EditRefusal {
  const next = parseWholeNumber(text, { min: 1, label: 'next number' });
  if (isRefusal(next)) return next;
  if (next > row.last_number) return { ...row, current_number: next };
  const name = row.series || 'this series';
  return {
    error: `The next number of ${name} must be after ${row.last_number}, the last number used.`,
  };
}
