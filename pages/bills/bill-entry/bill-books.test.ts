import { expect, test } from 'vitest';
import { type BookChoice, billBooks, billDocType, obviousBooks } from './bill-books';

const type = (id: string, invoice_type: string, item_categories: string[] = []) => ({
  id,
  invoice_type,
  description: id,
  item_categories,
});
const series = (id: string, transaction_type: string, multi_key = '') => ({
  id,
  series: id,
  current_number: 1,
  multi_key,
  transaction_type,
  accounting_transaction_type: '',
});
const TYPES = [
  type('returned', 'SR'),
  type('seeds', 'SIN', ['seed']),
  type('bought', 'PIN'),
  type('urea', 'SIN', ['fertilizer', 'seed']),
  type('sent back', 'PR'),
  type('notes', 'CNI'),
];
const SERIES = [
  series('S1', 'seeds', 'counter'),
  series('S2', 'seeds'),
  series('U', 'urea', 'counter'),
  series('B', 'bought'),
];
const given = { direction: 'outward' as const, saved: undefined, multiKey: '', types: TYPES, series: SERIES };

test('what is sold and bought most is offered first', () => {
  const offered = (direction: 'outward' | 'inward') =>
    billBooks({ ...given, direction }, '', '').typeOptions.map(({ id }) => id);
  expect([offered('outward'), offered('inward')]).toEqual([
    ['seeds', 'urea', 'sent back'],
    ['bought', 'returned'],
  ]);
});

test.each([
  ['a type', given, 'urea', ['U'], ['fertilizer', 'seed'], 'SIN'],
  ['no type', given, '', [], [], 'SIN'],
  ['a multi-book sale', { ...given, multiKey: 'counter' }, '', ['S1', 'U'], ['seed', 'fertilizer'], 'SIN'],
  [
    'a saved bill',
    { ...given, direction: 'inward' as const, saved: { invoice_type: 'SR', document_series: 'B' } },
    '',
    ['B'],
    [],
    'SR',
  ],
])('%s decides on books and categories', (_, all, typeId, books, categories, docType) => {
  const found = billBooks(all, typeId, all.saved?.document_series ?? '');
  expect(found.bookOptions.map(({ id }) => id)).toEqual(books);
  expect(found.allowedCategories).toEqual(categories);
  expect(billDocType(all, found.type, '')).toBe(docType);
});

const choice = (transaction_type = '', document_series = ''): BookChoice => ({
  transaction_type,
  document_series,
});

test.each([
  ['several types stay open', TYPES, choice(), choice()],
  ['the only type is taken', TYPES.slice(1, 2), choice(), choice('seeds')],
  ['the only book is taken', TYPES, choice('urea'), choice('urea', 'U')],
  ['of two books none is', TYPES, choice('seeds'), choice('seeds')],
  ['a book of another type goes', TYPES, choice('seeds', 'U'), choice('seeds')],
  ['what the draft had stays', TYPES, choice('seeds', 'gone'), choice('seeds', 'gone')],
])('%s', (_, types, before, after) => {
  const books = billBooks({ ...given, types }, before.transaction_type, before.document_series);
  expect(obviousBooks(before, books, choice('seeds', 'gone'))).toEqual(after);
});
