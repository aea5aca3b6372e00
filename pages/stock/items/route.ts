/*
 * Registers the items screen at '/stock/items' beneath AppRoute and reduces its raw search to two
 * texts: q, the search text, and at, the id of the item to stand on.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

export const stockItemsSearchDefaults = { q: '', at: '' };

export function parseStockItemsSearch(search: RawSearch): typeof stockItemsSearchDefaults {
  return { q: searchText(search.q), at: searchText(search.at) };
}

export const AppStockItemsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/items',
  ...screenSearch(parseStockItemsSearch),
});
