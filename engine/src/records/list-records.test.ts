/*
 * Reads plain lists from new books to which a few linked records are added, and checks their
 * order, expansion, choice of fields and filter. The table of refusals then tries names and
 * queries that must not reach the database as SQL.
 */
import { expect, test } from 'vitest';
import { openNewYear } from '../../testing/test-engine';
import { Change } from '../writing/change';
import { listRecords } from './list-records';

function openLists() {
  const database = openNewYear();
  const change = new Change(database);
  const book = change.insert('transaction_types', { invoice_type: 'SIN', description: 'Counter' });
  const vouchers = change.insert('accounting_transaction_types', {
    description: 'Cash',
    voucher_types: '["CR"]',
  });
  // One series points at a transaction type and the other at a voucher type, so expanding
  // `transaction_type` finds a record for the first only.
  change.insert('document_series', { transaction_type: book, series: 'A', current_number: 7 });
  change.insert('document_series', { accounting_transaction_type: vouchers, series: 'R' });
  return {
    book,
    // The query is spread last, so a test can replace the limit of 500.
    list: (name: string, query = {}) => listRecords(database, name, { perPage: 500, ...query }),
  };
}

test('gives lists in the order asked for, with the records that they point at', () => {
  const { book, list } = openLists();
  expect(list('document_series', { expand: 'transaction_type', sort: '-series' })).toMatchObject([
    { series: 'R', transaction_type: '', expand: {} },
    { series: 'A', current_number: 7, expand: { transaction_type: { id: book, invoice_type: 'SIN' } } },
  ]);
  expect(list('accounting_transaction_types')).toMatchObject([
    { voucher_types: ['CR'], cash_account_type: '' },
  ]);
  // `created` is no column of the list; it stands for the order in which records were made.
  const newestFirst = list('item_categories', { sort: '-created', fields: 'name', perPage: 2 });
  expect(newestFirst).toEqual([{ name: 'GENERAL' }, { name: 'NUTRIENTS' }]);
  expect(list('transaction_types', { filter: "invoice_type='SIN'" })).toHaveLength(1);
  expect(list('transaction_types', { filter: "invoice_type='PIN'" })).toEqual([]);
});

// `request_log` is a table that exists but isn't offered. `constructor` and `toString` are names
// that every plain object inherits, so a lookup without an own-property check would find them.
test.each([
  ['request_log', {}],
  ['constructor', {}],
  ['places; DROP TABLE places', {}],
  ['item_categories', { sort: 'name; DROP TABLE places' }],
  ['item_categories', { sort: 'secret' }],
  ['item_categories', { filter: "name='x' OR 1=1" }],
  ['item_categories', { filter: '1=1' }],
  ['item_categories', { expand: 'toString' }],
])('refuses to read %s by %o', (name, query) => {
  const { list } = openLists();
  // An unknown list and an unusable query have different messages, and either will do here.
  expect(() => list(name, query)).toThrow(/There is no such list|cannot be read in that way/);
});
