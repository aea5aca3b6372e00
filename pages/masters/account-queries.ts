import { queryOptions } from '@tanstack/react-query';
import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { getAccount, listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { booksQuery } from '~/runtime/books/call-books';
import { listRecords } from '~/runtime/books/list-records';

// What the screens of accounts read, and every screen that looks accounts up.

export const accountsQuery = booksQuery(listAccounts);

export function accountQuery(id: string) {
  return booksQuery(getAccount, { parameters: { id } });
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
