import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchChoice, searchDateText } from '~/runtime/search/search-readers';
import { type ItemListSearch, parseItemListSearch } from '../item-list-search';

export const productListSortKeys = ['item', 'packing', 'company', 'technical', 'closing', 'mrp'] as const;
export const productListOptionalColumns = ['company'] as const;

export const productListShowOptions = [
  { value: 'products', label: 'Products & closing stock' },
  { value: 'technical', label: 'Technical names' },
  { value: 'both', label: 'Products, technical & MRP' },
] as const;

export const productListOrderOptions = [
  { value: 'item', label: 'Item wise' },
  { value: 'company', label: 'Company wise' },
] as const;

export interface ProductListSearch extends ItemListSearch {
  date: string;
  show: (typeof productListShowOptions)[number]['value'];
  order: (typeof productListOrderOptions)[number]['value'];
}

export function parseProductListSearch(search: RawSearch): ProductListSearch {
  return {
    ...parseItemListSearch(search, productListSortKeys, productListOptionalColumns),
    date: searchDateText(search.date),
    show: searchChoice(search.show, productListShowOptions, 'products'),
    order: searchChoice(search.order, productListOrderOptions, 'item'),
  };
}

export const AppStockProductListRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/product-list',
  ...screenSearch(parseProductListSearch),
});
