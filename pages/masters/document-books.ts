import { queryOptions } from '@tanstack/react-query';
import {
  type BookSeries,
  isFiledKind,
  listDocumentBooks,
} from '@zarvo/native-contract/books/document-books/document-books';
import { nextNumberWarning } from '@zarvo/values/document-number';
import { booksQuery } from '~/runtime/books/call-books';

/** The books of bills and vouchers with their series. */
export const documentBooksQuery = queryOptions({
  ...booksQuery(listDocumentBooks),
  select: ({ data }) => data,
});

/** Notices about the numbers that books of a kind give next, before anybody saves a document under them. */
export function numberNotices(
  kind: string | undefined,
  books: readonly Pick<BookSeries, 'series' | 'current_number'>[],
): string[] {
  if (!isFiledKind(kind)) return [];
  return books.map(({ series, current_number }) => nextNumberWarning(series, current_number)).filter(Boolean);
}
