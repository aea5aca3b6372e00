import { listDocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import { listItemCompanies, listTechnicalNames } from '@zarvo/native-contract/books/item-names/item-names';
import { listCategories, listGstRates } from '@zarvo/native-contract/books/items/items';
import { listPackings, type Packing } from '@zarvo/native-contract/books/packings/packings';
import { billBook } from '~/bills/testing/bill-book';
import { answered } from './answered';

/** What the form of a product chooses from. */
export const PRODUCT_LISTS = [
  answered(listPackings, {
    data: ['100ML', '1LTR', '5LTR'].map(
      (label): Packing => ({ id: label, label, quantity: 1, unit: 'l', items: 0 }),
    ),
  }),
  answered(listGstRates, { data: [5, 12, 18] }),
  // New books have more categories than the shop's bills sell.
  answered(listCategories, [
    { id: 'c1', name: 'PESTICIDES' },
    { id: 'c2', name: 'SEEDS' },
  ]),
  answered(listDocumentBooks, {
    data: {
      books: [billBook('sale', 'SIN', 'Sale', { item_categories: ['c1'] })],
      voucher_books: [],
      series: [],
    },
  }),
  answered(listItemCompanies, { data: [{ id: 'a', name: 'ACME AGRO', groups: 2 }] }),
  answered(listTechnicalNames, { data: [] }),
];
