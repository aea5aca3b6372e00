/*
 * Turns the ordered account types into the rows of the order grid, numbering them by their index
 * and counting the accounts of each.
 */
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';

export interface TypeRow {
  id: string;
  name: string;
  /** The type's place in the order, from 1. */
  position: number;
  accounts: number;
}

export function typeRows(
  types: readonly Pick<AccountType, 'id' | 'name'>[],
  accounts: readonly Pick<Account, 'account_type'>[],
): TypeRow[] {
  const counts = new Map<string, number>();
  // Accounts are matched by type id: two accounts of b give b's row 2, and a type without accounts
  // gets 0.
  for (const { account_type } of accounts) counts.set(account_type, (counts.get(account_type) ?? 0) + 1);
  return types.map(({ id, name }, index) => ({
    id,
    name,
    position: index + 1,
    accounts: counts.get(id) ?? 0,
  }));
}
