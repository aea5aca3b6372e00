/*
 * Checks that `partyKey` and its SQL twin give the same key, since rows grouped by the database
 * are later matched by keys made in TypeScript.
 */
import { partyKey, partyKeyInSql } from '@zarvo/values/party-key';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';

const books = new Database(':memory:');

test.each([
  ['a1', 'Ravi', 'a1', 'a1'],
  ['', ' Ravi ', 'name:RAVI', 'name:RAVI|TENALI'],
  ['', 'RAVI', 'name:RAVI', 'name:RAVI|TENALI'],
  ['', '', 'name:', 'name:|TENALI'],
])(
  'the party %j %j is %s, and in a list with places %s, for the database, too',
  (account, name, key, placed) => {
    // The space at the end and the small letters show that the place is trimmed and put in
    // capitals, as the name is.
    const place = 'Tenali ';
    const inSql = (columns: string) =>
      books.prepare(`SELECT ${columns}`).pluck().get({ account, name, place });
    expect([partyKey(account, name), partyKey(account, name, place)]).toEqual([key, placed]);
    expect(inSql(partyKeyInSql('@account', '@name'))).toBe(key);
    expect(inSql(partyKeyInSql('@account', '@name', '@place'))).toBe(placed);
  },
);
