import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { correctPartyGstin } from '../accounts/save-address';
import type { Change } from '../writing/change';
import { type CarriedKind, carriedKind } from './carried-kind';
import { loggedRecords } from './carry-records';

interface FollowedCode {
  /** The name by which the books keep the kind. */
  name: string;
  table: 'accounts_addresses' | 'stock_groups' | 'stock';
  field: 'gstin' | 'state_code' | 'hsn';
  correct(change: Change, id: string, code: string): void;
}

/**
 * What the tax office knows parties and goods by. Whoever files March finds the wrong codes in April, when the new year
 * bills with them already.
 */
export const carriedCodes: readonly CarriedKind[] = [
  followedCode({
    ...{ name: 'gstin', table: 'accounts_addresses', field: 'gstin' },
    correct: correctPartyGstin,
  }),
  followedCode({
    ...{ name: 'party state', table: 'accounts_addresses', field: 'state_code' },
    correct: (change, id, state_code) => change.update('accounts_addresses', id, { state_code }),
  }),
  followedCode({
    ...{ name: 'product hsn', table: 'stock_groups', field: 'hsn' },
    correct: (change, id, hsn) => change.update('stock_groups', id, { hsn }),
  }),
  followedCode({
    ...{ name: 'charge hsn', table: 'stock', field: 'hsn' },
    correct: (change, id, hsn) => change.update('stock', id, { hsn }),
  }),
];

/** A code that the new year has corrected itself stays, and so does one that the old year only takes away. */
function followedCode({ name, table, field, correct }: FollowedCode): CarriedKind {
  const codes = (database: BooksDatabase, condition = 'true') =>
    new Map(
      tuples<[id: string, code: string]>(database, `SELECT id, ${field} FROM ${table} WHERE ${condition}`),
    );
  const known = (database: BooksDatabase) => codes(database, `${field} <> ''`);
  return carriedKind<{ code: string }>({
    name,
    closed: ({ database }) => new Map([...known(database)].map(([id, code]) => [id, { code }])),
    opened(database, old) {
      const own = codes(database);
      const changed = loggedRecords(database, table, 'changed');
      return new Map(
        [...known(old)].flatMap(([id, last]) => {
          const code = changed.has(id) ? last : own.get(id);
          return code === undefined ? [] : [[id, { code }]];
        }),
      );
    },
    carry(carried, { change }) {
      const own = codes(change.database);
      for (const { record, before, now, isChanged } of carried) {
        const code = own.get(record);
        if (!isChanged || !now || code === now.code || code !== (before?.code ?? '')) continue;
        correct(change, record, now.code);
      }
    },
  });
}
