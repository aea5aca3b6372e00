/*
 * Reads bill books, voucher books and number series in the shape that the contract gives them. The
 * series come first: the document count of a bill book is the sum over its series, so the caller
 * passes them in. Null references become empty strings, and lists kept as JSON text become arrays.
 */
import {
  type BookSeries,
  DOCUMENT_KINDS,
  type DocumentBook,
  type VoucherBook,
} from '@zarvo/native-contract/books/document-books/document-books';
import { type BooksDatabase, rows } from '@zarvo/service/database';

/**
 * The last number is the higher of those in bills and in vouchers; journal entries that belong to
 * a bill are left out. Both parts need their zero, because max with two arguments gives null as
 * soon as one is null. INDEXED BY makes the query fail if that index is missing.
 */
const SERIES = `
  SELECT id, coalesce(transaction_type, '') AS book, coalesce(accounting_transaction_type, '') AS voucher_book,
    series, current_number, multi_key,
    coalesce((SELECT documents FROM series_documents used WHERE used.series = series.id), 0) AS documents,
    max((SELECT coalesce(max(series_number), 0) FROM invoice_master WHERE document_series = series.id),
      (SELECT coalesce(max(series_number), 0) FROM journal_master INDEXED BY vouchers_by_number
       WHERE document_series = series.id AND invoice IS NULL)) AS last_number
  FROM document_series series ORDER BY series, id`;

/** Every series with what is in use of its numbers. */
export function listSeries(database: BooksDatabase): BookSeries[] {
  return rows<BookSeries>(database, SERIES);
}

/**
 * Left joins keep a book in the list that has no account or no cash account.
 */
const BOOKS = `
  SELECT book.id, invoice_type, description, coalesce(account, '') AS account,
    coalesce(posted.display_name, '') AS account_name, coalesce(cash_account, '') AS cash_account,
    coalesce(cash.display_name, '') AS cash_account_name, item_categories, trade_channel
  FROM transaction_types book
  LEFT JOIN accounts_master posted ON posted.id = account
  LEFT JOIN accounts_master cash ON cash.id = cash_account
  ORDER BY description COLLATE NOCASE, book.id`;

/** Bill books in the order of their kinds, then by description. */
export function listBooks(database: BooksDatabase, series: readonly BookSeries[]): DocumentBook[] {
  const found = rows<DocumentBook & { item_categories: string }>(database, BOOKS);
  // The sort is stable, so books of one kind stay in the order of description that the query gave.
  return found
    .map(row => ({
      ...row,
      item_categories: JSON.parse(row.item_categories) as string[],
      documents: series.reduce((sum, { book, documents }) => sum + (book === row.id ? documents : 0), 0),
    }))
    .sort((a, b) => DOCUMENT_KINDS.indexOf(a.invoice_type) - DOCUMENT_KINDS.indexOf(b.invoice_type));
}

export function listVoucherBooks(database: BooksDatabase): VoucherBook[] {
  const found = rows<VoucherBook & { voucher_types: string }>(
    database,
    'SELECT id, description, voucher_types FROM accounting_transaction_types ORDER BY id',
  );
  return found.map(row => ({ ...row, voucher_types: JSON.parse(row.voucher_types) }));
}
