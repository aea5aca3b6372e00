import type { DocumentBook } from '@zarvo/native-contract/books/document-books/document-books';
import { emptyBook } from '~/masters/bill-books/books';

/** A bill book for goods of all categories. */
export function billBook(
  id: string,
  invoice_type: DocumentBook['invoice_type'],
  description: string,
  changes: Partial<DocumentBook> = {},
): DocumentBook {
  return { ...emptyBook(id, invoice_type), description, ...changes };
}
