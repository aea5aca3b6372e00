import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { itemListSearchDefaults, parseItemListSearch } from '../item-list-search';

export const priceListFigureKeys = ['inclusive', 'exclusive', 'mrp'] as const;
export const priceListSortKeys = ['item', 'code', 'packing', ...priceListFigureKeys] as const;
export const priceListOptionalColumns = ['code', 'exclusive', 'mrp'] as const;

export const priceListSearchDefaults = itemListSearchDefaults;

export const AppStockPriceListRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/price-list',
  ...screenSearch(search => parseItemListSearch(search, priceListSortKeys, priceListOptionalColumns)),
});
