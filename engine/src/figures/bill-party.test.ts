/*
 * Runs the condition of `isNamedBill` on three bills in memory, with bound values in place of a
 * line's columns, and compares the ids found. A second test builds the full schema and reads
 * SQLite's query plan for the same condition over `NAMING_LINES`, so that a rewording that loses
 * the index is noticed.
 */
import { row, rows } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { createSchema } from '../schema/create-schema';
import { isNamedBill, NAMING_LINES } from './bill-party';

const database = new Database(':memory:');
// Two purchase bills share their number and day, so only the party tells them apart; `b/7 ` with
// its blank still has to match `B/7`, since both sides are trimmed and put in upper case.
database.exec(`
  CREATE TABLE invoice_party_details (id, gstin, name);
  INSERT INTO invoice_party_details VALUES ('known', '', 'Bayyana Agencies'), ('typed', '37AAAPL1111A1ZP', 'Lakshmi');
  CREATE TABLE invoice_master (id, invoice_type, invoice_number, invoice_date, party_account, party);
  INSERT INTO invoice_master VALUES
    ('sale', 'SIN', 'P-12', '2025-06-01', 'ravi', 'known'),
    ('purchase', 'PIN', 'b/7 ', '2025-06-02', 'bayyana', 'known'),
    ('from typed', 'PIN', 'B/7', '2025-06-02', NULL, 'typed')`);

const BAYYANA = { account: 'bayyana', name: 'Bayyana Agencies' };

test.each([
  ['goods that another customer brings back', 'sale', { type: 'SR', account: 'seshamma', number: 'p-12' }],
  ['a number of another day', null, { type: 'SR', account: 'ravi', number: 'P-12', date: '2025-06-02' }],
  ['a note with the number alone', 'sale', { type: 'CNI', account: 'ravi', number: 'P-12', date: '' }],
  ['the same note of somebody else', null, { type: 'CNI', account: 'raju', number: 'P-12', date: '' }],
  ["a supplier's number", 'purchase', { ...BAYYANA, date: '2025-06-02' }],
  [
    'his name without an account, as it is on his bill',
    'purchase',
    { ...BAYYANA, account: null, date: '2025-06-02' },
  ],
  [
    'a GSTIN under another name',
    'from typed',
    { gstin: '37AAAPL1111A1ZP', name: 'S. Lakshmi', date: '2025-06-02' },
  ],
  ['a supplier who has no such bill', null, { account: 'ravi', date: '2025-06-02' }],
  ['a sales return with the number of a purchase', null, { type: 'SR', ...BAYYANA, date: '2025-06-02' }],
])('%s names the bill: %s', (_, bill, naming) => {
  // A case's own fields come last and replace these; one without a date asks for the day of the
  // sale.
  const line = {
    type: 'PR',
    account: null,
    gstin: '',
    name: '',
    number: 'B/7',
    date: '2025-06-01',
    ...naming,
  };
  const asked = {
    type: '@type',
    account: '@account',
    gstin: '@gstin',
    name: '@name',
    number: '@number',
    date: '@date',
  };
  // Without a match `group_concat` gives NULL, the `null` of the table; with two it would join
  // both ids, so a bill too many fails as well.
  const named = `SELECT group_concat(id) AS id FROM invoice_master named WHERE ${isNamedBill(asked)}`;
  expect(row(database, named, line)).toEqual({ id: bill });
});

test("what names a bill is found by the bill's number, without a look at all returns of the year", () => {
  const books = new Database(':memory:');
  createSchema(books);
  const plan = rows<{ detail: string }>(
    books,
    `EXPLAIN QUERY PLAN SELECT line.id FROM invoice_master named CROSS JOIN ${NAMING_LINES}
     WHERE named.id = ? AND ${isNamedBill()}`,
    'bill',
  );
  // SQLite takes an index on an expression only where the query has the same expression: the
  // `upper(trim(...))` around the line's number has to stay as it is indexed.
  expect(plan.map(({ detail }) => detail)).toContain('SEARCH line USING INDEX items_by_original (<expr>=?)');
});
