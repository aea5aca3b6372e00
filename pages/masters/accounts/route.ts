/*
 * Defines the accounts route and turns its raw search into an AccountsSearch in which each field
 * has a value. A view other than groups becomes accounts, and a sort that comes out empty becomes
 * name. The screen hands the same parser to its search patches.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';
import { formatSortSpec, parseSortSpec } from '~/runtime/search/sort-keys';

/**
 * Kept as literals, since the column keys are typed from this list.
 */
export const accountsSortKeys = ['name', 'place', 'type', 'group', 'rep', 'balance'] as const;

export interface AccountsSearch {
  view: 'accounts' | 'groups';
  type: string;
  q: string;
  sort: string;
  at: string;
}

export const accountsSearchDefaults: AccountsSearch = {
  view: 'accounts',
  type: '',
  q: '',
  sort: 'name',
  at: '',
};

export function parseAccountsSearch(search: RawSearch): AccountsSearch {
  return {
    view: search.view === 'groups' ? 'groups' : 'accounts',
    type: searchText(search.type),
    q: searchText(search.q),
    sort: formatSortSpec(parseSortSpec(search.sort, accountsSortKeys)) || accountsSearchDefaults.sort,
    at: searchText(search.at),
  };
}

export const AppAccountsIndexRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/accounts/',
  ...screenSearch(parseAccountsSearch),
});
