import { BANK_TYPES, CASH_TYPES } from '@zarvo/values/money-types';
import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { NOTE_DOCUMENT_TYPES } from '../notes/notes';
import { textUpTo } from '../text-up-to';
import type { VoucherCode } from '../vouchers/vouchers';

const nextNumber = z
  .int('Enter a whole number.')
  .check(z.gte(1, 'Enter a number from 1.'), z.lte(999_999_999, 'This number is too large.'));

/** In the order of their books. */
export const DOCUMENT_KINDS = ['SIN', 'PIN', 'SR', 'PR', ...NOTE_DOCUMENT_TYPES] as const;

const FILED_KINDS: readonly string[] = ['SIN', 'OSL', 'SR', 'CNI', 'DNI'];

/** What the shop numbers itself and its GST return tells: the GST portal has to take these numbers. */
export function isFiledKind(kind = ''): boolean {
  return FILED_KINDS.includes(kind);
}

const bookFields = z.object({
  invoice_type: z.enum(DOCUMENT_KINDS),
  description: textUpTo(100).check(z.trim(), z.minLength(1, 'Enter a description.')),
  /** What the bills of the book post to. */
  account: z.string(),
  /** The party's side of cash bills. */
  cash_account: z.string(),
  /** Ids of the categories that the book sells; none for all. */
  item_categories: z.array(z.string()),
  trade_channel: z.enum(['', 'wholesale', 'retail']),
});
export type DocumentBookFields = z.infer<typeof bookFields>;

/** A bill book. */
export interface DocumentBook extends DocumentBookFields {
  id: string;
  account_name: string;
  cash_account_name: string;
  /** How many saved documents have a number of its series. */
  documents: number;
}

export interface VoucherBook {
  id: string;
  description: string;
  voucher_types: VoucherCode[];
}

const seriesFields = z.object({
  /** What a number begins with. */
  series: textUpTo(30).check(z.trim()),
  /** The next number. */
  current_number: nextNumber,
  /** Joins sale books that bill one list of items together; empty for none. */
  multi_key: textUpTo(20).check(z.trim()),
});
export type BookSeriesFields = z.infer<typeof seriesFields>;

/** Of a bill book or of a voucher book; the other is empty. */
export interface BookSeries extends BookSeriesFields {
  id: string;
  book: string;
  voucher_book: string;
  /** The highest number in use, or 0. */
  last_number: number;
  documents: number;
}

export interface DocumentBooks {
  books: DocumentBook[];
  voucher_books: VoucherBook[];
  series: BookSeries[];
}

export const listDocumentBooks = endpoint('GET', '/api/zarvo/document-books').answers<{
  data: DocumentBooks;
}>();

/** Makes the book with its first series. */
export const createDocumentBook = endpoint('POST', '/api/zarvo/document-books', {
  body: z.extend(bookFields, { series: textUpTo(30).check(z.trim()), start_number: nextNumber }),
}).answers<{ data: string }>();
/** The kind is fixed once the book has documents. */
export const updateDocumentBook = endpoint('PUT', '/api/zarvo/document-books/:id', {
  body: bookFields,
}).answers();
/** Takes the book's series along; refused while it has documents. */
export const removeDocumentBook = endpoint('DELETE', '/api/zarvo/document-books/:id').answers();

export const createBookSeries = endpoint('POST', '/api/zarvo/document-series', {
  body: z.extend(seriesFields, {
    book: z._default(z.string(), ''),
    voucher_book: z._default(z.string(), ''),
  }),
}).answers<{ data: string }>();
export const updateBookSeries = endpoint('PUT', '/api/zarvo/document-series/:id', {
  body: seriesFields,
}).answers();
export const removeBookSeries = endpoint('DELETE', '/api/zarvo/document-series/:id').answers();

/** The types of the accounts that a book of each kind may post to. */
export const POSTING_ACCOUNT_TYPES: Readonly<Record<DocumentBookFields['invoice_type'], readonly string[]>> =
  {
    SIN: ['Sales'],
    OSL: ['Sales'],
    SR: ['Sales Returns'],
    PIN: ['Purchases', 'Expense'],
    OPN: ['Purchases', 'Expense'],
    PR: ['Purchase Returns'],
    CNI: ['Expense', 'Income'],
    CNR: ['Income', 'Expense'],
    DNI: ['Income', 'Expense'],
    DNR: ['Income', 'Expense'],
  };

export const CASH_ACCOUNT_TYPES: readonly string[] = [...CASH_TYPES, ...BANK_TYPES];
