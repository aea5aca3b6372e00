/*
 * Declares the route of the price list. Its search is read by the shared item list parser, which
 * is told the sort keys and the optional columns of this list.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import type { RawSearch } from '~/runtime/search/search-readers';
import { type ItemListSearch, parseItemListSearch } from '../item-list-search';

export const priceListSortKeys = ['item', 'code', 'packing', 'inclusive', 'exclusive', 'mrp'] as const;
/**
 * Item, packing and the inclusive price are not among these, so they are not offered for hiding.
 */
export const priceListOptionalColumns = ['code', 'exclusive', 'mrp'] as const;

/**
 * A named function, because the screen needs the same parser for its search patches.
 */
export function parsePriceListSearch(search: RawSearch): ItemListSearch {
  return parseItemListSearch(search, priceListSortKeys, priceListOptionalColumns);
}

export const AppStockPriceListRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/price-list',
  ...screenSearch(parsePriceListSearch),
});
