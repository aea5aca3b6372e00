import type { DocumentBook, DocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';

/** A bill book with its series; a new one names its first series and number. */
export interface BookRow extends DocumentBook {
  series: string;
  /** The first number that a new book gives; 0 on saved rows. */
  start_number: number;
}

export function bookRows({ books, series }: DocumentBooks): BookRow[] {
  return books.map(book => ({
    ...book,
    series: series
      .filter(one => one.book === book.id)
      .map(one => one.series)
      .join(', '),
    start_number: 0,
  }));
}

export const bookIdentity = {
  rowKey: ({ id }: BookRow) => id,
  isSame: (row: BookRow, loaded: BookRow) =>
    row.invoice_type === loaded.invoice_type &&
    row.description === loaded.description &&
    row.account === loaded.account &&
    row.cash_account === loaded.cash_account &&
    row.trade_channel === loaded.trade_channel &&
    sameSet(row.item_categories, loaded.item_categories),
  /** A row that somebody else has deleted stays in the save: the books then say that it is gone. */
  whenGone: (row: BookRow) => row,
  titleOf: ({ description }: BookRow) => description || 'new book',
  refoundBy: ({ invoice_type, description, series }: BookRow) =>
    [invoice_type, description, series].join('\n'),
};

export function newBook(id: string, invoice_type: DocumentBook['invoice_type']): BookRow {
  return { ...emptyBook(id, invoice_type), series: '', start_number: 1 };
}

/** A book for goods of all categories, with nothing chosen yet. */
export function emptyBook(id: string, invoice_type: DocumentBook['invoice_type']): DocumentBook {
  return {
    id,
    invoice_type,
    description: '',
    account: '',
    account_name: '',
    cash_account: '',
    cash_account_name: '',
    item_categories: [],
    trade_channel: '',
    documents: 0,
  };
}

export function sameSet(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every(value => b.includes(value));
}
