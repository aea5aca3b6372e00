import type { DocumentBook } from '@zarvo/native-contract/books/document-books/document-books';

/** A bill book for goods of all categories. */
export function billBook(
  id: string,
  invoice_type: DocumentBook['invoice_type'],
  description: string,
  changes: Partial<DocumentBook> = {},
): DocumentBook {
  return {
    id,
    invoice_type,
    description,
    account: '',
    account_name: '',
    cash_account: '',
    cash_account_name: '',
    item_categories: [],
    trade_channel: '',
    documents: 0,
    ...changes,
  };
}
