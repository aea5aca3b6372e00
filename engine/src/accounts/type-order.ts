/*
 * Lists the account types by display order and then name, and saves a new order by numbering the
 * ids from 1 as they come in.
 */
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { Change } from '../writing/change';

export function listTypes(database: BooksDatabase): AccountType[] {
  return rows<AccountType>(
    database,
    'SELECT id, name, display_order FROM account_types ORDER BY display_order, name',
  );
}

export function saveTypeOrder(change: Change, ids: readonly string[]): void {
  const types = new Map(listTypes(change.database).map(type => [type.id, type]));
  // Ids of the right count, without a duplicate and all known, are the whole set: for types a and
  // b, [a, a] has the right count but would leave b unplaced.
  if (ids.length !== types.size || new Set(ids).size !== ids.length || !ids.every(id => types.has(id))) {
    throw new Refusal(
      400,
      'The account types have changed meanwhile. Load them again and put them in order.',
    );
  }
  for (const [index, id] of ids.entries()) {
    const display_order = index + 1;
    if (types.get(id)?.display_order !== display_order) change.update('account_types', id, { display_order });
  }
}
