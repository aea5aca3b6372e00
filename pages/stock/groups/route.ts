/*
 * Gives the stock group list its address and turns the raw search part into five texts. The route
 * and the screen use the same parser, so both read an address alike.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';
import { formatSortSpec, parseSortSpec } from '~/runtime/search/sort-keys';

export const stockGroupsSortKeys = [
  'code',
  'name',
  'company',
  'technical',
  'hsn',
  'gst',
  'category',
  'items',
] as const;

export const stockGroupsSearchDefaults = { q: '', company: '', technical: '', sort: 'name', at: '' };

/**
 * The sort is parsed and written out again; when nothing is left of it, the list is sorted by
 * name.
 */
export function parseStockGroupsSearch(search: RawSearch): typeof stockGroupsSearchDefaults {
  return {
    q: searchText(search.q),
    company: searchText(search.company),
    technical: searchText(search.technical),
    sort: formatSortSpec(parseSortSpec(search.sort, stockGroupsSortKeys)) || stockGroupsSearchDefaults.sort,
    at: searchText(search.at),
  };
}

export const AppStockGroupsIndexRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/groups/',
  ...screenSearch(parseStockGroupsSearch),
});
