import { queryOptions } from '@tanstack/react-query';
import { listDocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import { booksQuery } from '~/runtime/books/call-books';

/** The books of bills and vouchers with their series. */
export const documentBooksQuery = queryOptions({
  ...booksQuery(listDocumentBooks),
  select: ({ data }) => data,
});
