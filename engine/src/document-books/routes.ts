/*
 * Binds the contract's routes for books and series to the functions that do the work. One read
 * answers with bill books, voucher books and series together. The writes hand over the change of
 * their request, and each is marked to ask for the PIN; the checks and refusals lie in the
 * functions called.
 */
import {
  createBookSeries,
  createDocumentBook,
  listDocumentBooks,
  removeBookSeries,
  removeDocumentBook,
  updateBookSeries,
  updateDocumentBook,
} from '@zarvo/native-contract/books/document-books/document-books';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { type WriteRoute, writeRoute } from '../writing/write-route';
import { listBooks, listSeries, listVoucherBooks } from './list-books';
import { createBook, removeBook, updateBook } from './save-book';
import { createSeries, removeSeries, updateSeries } from './save-series';

export const reads: Route<ReadContext>[] = [
  route(listDocumentBooks, ({ context: { database } }) => {
    // Read once and used twice, so the counts of the books agree with the series sent beside them.
    const series = listSeries(database);
    return {
      data: { books: listBooks(database, series), voucher_books: listVoucherBooks(database), series },
    };
  }),
];

/**
 * Creating answers with the id of the new record as data. Updates and removals pass on what their
 * function returns, which is nothing.
 */
export const writes: WriteRoute[] = [
  writeRoute('createDocumentBook', createDocumentBook, { asksPin: true }, ({ body, context }) => ({
    data: createBook(context.change, body),
  })),
  writeRoute('updateDocumentBook', updateDocumentBook, { asksPin: true }, ({ parameters, body, context }) =>
    updateBook(context.change, parameters.id, body),
  ),
  writeRoute('removeDocumentBook', removeDocumentBook, { asksPin: true }, ({ parameters, context }) =>
    removeBook(context.change, parameters.id),
  ),
  writeRoute('createBookSeries', createBookSeries, { asksPin: true }, ({ body, context }) => ({
    data: createSeries(context.change, body),
  })),
  writeRoute('updateBookSeries', updateBookSeries, { asksPin: true }, ({ parameters, body, context }) =>
    updateSeries(context.change, parameters.id, body),
  ),
  writeRoute('removeBookSeries', removeBookSeries, { asksPin: true }, ({ parameters, context }) =>
    removeSeries(context.change, parameters.id),
  ),
];
