/*
 * Creates, changes and deletes bill books together with the series that number their documents.
 * Each function checks against the saved state and throws a refusal with a sentence for the user.
 * Some refusals come after rows were written, so the change has to be dropped as a whole when one
 * is thrown.
 */
import {
  CASH_ACCOUNT_TYPES,
  type DocumentBook,
  type DocumentBookFields,
  POSTING_ACCOUNT_TYPES,
} from '@zarvo/native-contract/books/document-books/document-books';
import { type BooksDatabase, value, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { Change, Row } from '../writing/change';
import { listBooks, listSeries } from './list-books';
import { createSeries, refuseTakenText, refuseUnfiledText, removeSeries } from './save-series';

export function createBook(
  change: Change,
  { series, start_number, ...book }: DocumentBookFields & { series: string; start_number: number },
): string {
  if (!series.trim()) throw new Refusal(400, 'Enter the series.');
  // The book goes in before its series, which refers to it by id and whose checks read the kind
  // from the book's row.
  const id = change.insert('transaction_types', bookRow(change.database, book));
  createSeries(change, { book: id, voucher_book: '', series, current_number: start_number, multi_key: '' });
  return id;
}

export function updateBook(change: Change, id: string, book: DocumentBookFields): void {
  const { saved, series } = findBook(change.database, id);
  // The kind decides which types of account fit and which series texts clash, so a new kind is
  // allowed only without documents and brings all these checks back.
  const isOtherKind = book.invoice_type !== saved.invoice_type;
  if (isOtherKind && saved.documents) {
    throw new Refusal(400, `${saved.description} has documents, so its kind cannot be changed.`);
  }
  // Without the saved book the accounts count as newly chosen: one that suited the old kind may
  // not suit the new one.
  change.update('transaction_types', id, bookRow(change.database, book, isOtherKind ? undefined : saved));
  if (!isOtherKind) return;
  // The texts have not changed, but they now stand among the series of another kind. The checks
  // read the row updated above.
  for (const one of series) {
    refuseTakenText(change.database, one.id);
    refuseUnfiledText(change.database, one.id);
  }
}

export function removeBook(change: Change, id: string): void {
  // Series go first, each by its own rules. If one has documents or cancelled numbers, its refusal
  // also keeps the book.
  for (const { id: series } of findBook(change.database, id).series) removeSeries(change, series);
  change.delete('transaction_types', id);
}

function findBook(database: BooksDatabase, id: string) {
  const series = listSeries(database);
  const saved = listBooks(database, series).find(book => book.id === id);
  if (!saved) throw new Refusal(404, 'This book was deleted meanwhile. Choose another.');
  return { saved, series: series.filter(one => one.book === id) };
}

/** An account that the book has already may stay, whatever its type has become. */
function bookRow(database: BooksDatabase, book: DocumentBookFields, saved?: DocumentBook): Row {
  const { account, cash_account, invoice_type, item_categories } = book;
  // For a new book nothing is saved, so an empty account differs too and is refused. A saved book
  // that has no account may stay without one.
  if (account !== saved?.account) {
    if (!account) throw new Refusal(400, 'Choose the account that its documents post to.');
    requireType(database, account, POSTING_ACCOUNT_TYPES[invoice_type]);
  }
  if (cash_account !== saved?.cash_account) requireType(database, cash_account, CASH_ACCOUNT_TYPES);
  // A category named twice is stored once.
  const categories = [...new Set(item_categories)];
  const known = new Set(values(database, 'SELECT id FROM item_categories'));
  if (!categories.every(id => known.has(id))) {
    throw new Refusal(400, 'A category of this book was deleted meanwhile. Open the book again.');
  }
  return {
    ...book,
    account: account || null,
    cash_account: cash_account || null,
    item_categories: JSON.stringify(categories),
  };
}

function requireType(database: BooksDatabase, account: string, types: readonly string[]): void {
  // Only the cash account can come here empty, and it may be.
  if (!account) return;
  // An account that does not exist has no type, fits none of the names and gets the same refusal.
  const type = value(
    database,
    `SELECT account_types.name FROM accounts_master JOIN account_types ON account_types.id = account_type
     WHERE accounts_master.id = ?`,
    account,
  );
  if (types.some(name => name === type)) return;
  throw new Refusal(400, `Choose an account of the type ${types.join(' or ')} for this book.`);
}
