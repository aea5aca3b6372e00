import { queryOptions } from '@tanstack/react-query';
import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { type Account, getAccount, listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { booksQuery } from '~/runtime/books/call-books';
import { listRecords } from '~/runtime/books/list-records';
import { queryClient } from '~/runtime/books/query-cache';

// What the screens of accounts read, and every screen that looks accounts up.

export const accountsQuery = booksQuery(listAccounts);

export function accountQuery(id: string) {
  return booksQuery(getAccount, { parameters: { id } });
}

/**
 * Shows an account that was just added in the list that the screens have, until that has come anew: its first bill may be
 * typed at once. An account that can't be read is in the books all the same.
 */
export async function showAddedAccount(id: string): Promise<void> {
  const added = await queryClient.fetchQuery(accountQuery(id)).catch(() => undefined);
  const { queryKey } = accountsQuery;
  queryClient.setQueryData<Account[]>(
    queryKey,
    accounts => accounts && added && [...accounts.filter(account => account.id !== id), added],
  );
  void queryClient.invalidateQueries({ queryKey, exact: true });
}

/** The types of accounts by name; the order in which reports show them is another answer. */
export const accountTypesQuery = queryOptions({
  queryKey: ['account-types'],
  queryFn: asking => listRecords('account_types', asking, { sort: 'name' }),
});

export const accountGroupsQuery = queryOptions({
  ...booksQuery(listAccountGroups),
  select: ({ data }) => data,
});
