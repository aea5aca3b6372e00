/*
 * Defines the route of the godowns screen and turns its raw address search into a view, an item
 * and a row.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchChoice, searchString } from '~/runtime/search/search-readers';

/**
 * `as const` keeps the values as literals, from which the type of `view` below is derived; without
 * it, `view` would be a plain string.
 */
export const stockGodownsViewOptions = [
  { value: 'godowns', label: 'Godowns' },
  { value: 'stock', label: 'Stock locations' },
  { value: 'transfers', label: 'Transfers' },
  { value: 'register', label: 'Register page' },
] as const;

export interface StockGodownsSearch {
  view: (typeof stockGodownsViewOptions)[number]['value'];
  product: string;
  at: string;
}

export function parseStockGodownsSearch(search: RawSearch): StockGodownsSearch {
  // Read first, since it decides the fallback view: 'stock' with an item, 'godowns' without.
  const product = searchString(search.product);
  return {
    view: searchChoice(search.view, stockGodownsViewOptions, product ? 'stock' : 'godowns'),
    product,
    at: searchString(search.at),
  };
}

export const AppStockGodownsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/godowns',
  ...screenSearch(parseStockGodownsSearch, 'product'),
});
