import { type BooksDatabase, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { InvoiceType } from '../schema/invoice-type';

/** A series of numbers with the bill book that it belongs to. */
export interface DocumentBook {
  series: string;
  type: string;
  invoice_type: InvoiceType;
  description: string;
  account: string | null;
  cash_account: string | null;
  trade_channel: string;
  /** Ids of the item categories that the book sells; empty for all. */
  categories: string[];
}

const BOOK = `
  SELECT series.id AS series, type.id AS type, type.invoice_type, type.description, type.account,
    type.cash_account, type.trade_channel, type.item_categories AS categories
  FROM document_series series JOIN transaction_types type ON type.id = series.transaction_type`;

/** The book of a series, which has to be one for documents of these types, and the chosen one if one was. */
export function findBook(
  database: BooksDatabase,
  series: string,
  types: readonly InvoiceType[],
  chosen?: string,
): DocumentBook {
  const [book] = readBooks(database, `${BOOK} WHERE series.id = ?`, series);
  if (!book || !types.includes(book.invoice_type) || (chosen !== undefined && chosen !== book.type)) {
    throw new Refusal(400, 'Choose the bill type and bill book.');
  }
  return book;
}

/** The sale books that share one list of items, in the order in which they take their lines. */
export function booksOfKey(database: BooksDatabase, key: string): DocumentBook[] {
  return readBooks(
    database,
    `${BOOK} WHERE series.multi_key = ? AND series.multi_key <> '' AND type.invoice_type = 'SIN'
     ORDER BY series.series, series.id`,
    key,
  );
}

function readBooks(database: BooksDatabase, sql: string, value: string): DocumentBook[] {
  const found = rows<DocumentBook & { categories: string }>(database, sql, value);
  return found.map(row => ({ ...row, categories: JSON.parse(row.categories) }));
}
