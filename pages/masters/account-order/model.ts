import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';

export interface TypeRow {
  id: string;
  name: string;
  /** From 1. */
  position: number;
  accounts: number;
}

export function typeRows(
  types: readonly Pick<AccountType, 'id' | 'name'>[],
  accounts: readonly Pick<Account, 'account_type'>[],
): TypeRow[] {
  const counts = new Map<string, number>();
  for (const { account_type } of accounts) counts.set(account_type, (counts.get(account_type) ?? 0) + 1);
  return types.map(({ id, name }, index) => ({
    id,
    name,
    position: index + 1,
    accounts: counts.get(id) ?? 0,
  }));
}

/** The order after the grid has swapped two rows, or after a row was given another position. */
export function orderAfter(rows: readonly TypeRow[], after: readonly TypeRow[]): string[] {
  const order = after.map(({ id }) => id);
  const from = after.findIndex((row, index) => row.id === rows[index]?.id && row.position !== index + 1);
  const moved = after[from];
  if (!moved) return order;
  const others = order.toSpliced(from, 1);
  return others.toSpliced(Math.min(moved.position, order.length) - 1, 0, moved.id);
}
