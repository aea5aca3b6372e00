/*
 * Defines the addresses of four stock registers and the search choices they share. A raw search
 * passes through `parseStockRegisterSearch`, which the routes hand to `screenSearch`, so the
 * registers read the same choices in the same way. The option lists are both the source of the
 * types and the values that the parser accepts, so a new option is added in one place.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { askFirst } from '~/runtime/routes/ask-first';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag, searchText } from '~/runtime/search/search-readers';
import { inventoryCategoriesQuery } from '~/stock/stock-queries';

/**
 * `parseReportSearch` takes these keys as the columns that may be hidden, such as `party`. The
 * constant assertion keeps them literal, so `RegisterTextKey` is a union of exactly these names.
 */
export const registerTextKeys = [
  'manufacturer',
  'party',
  'reference',
  'batch',
  'manufactured',
  'expiry',
  'saleReference',
  'remarks',
] as const;

export type RegisterTextKey = (typeof registerTextKeys)[number];

export const registerOrders = [
  { value: 'item', label: 'Product' },
  { value: 'company', label: 'Company' },
] as const;

/** Where the number of an item's page comes from. */
export const registerPageNumbers = [
  { value: 'register', label: 'Register page' },
  { value: 'numbered', label: 'Automatic' },
] as const;

export interface StockRegisterSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  order: (typeof registerOrders)[number]['value'];
  /** Sales are listed bill by bill. */
  detail: boolean;
  /** Lists only items with a technical name, by that name. */
  technical: boolean;
  /**
   * With "register" the heading of an item in Appendix B shows the page kept with the item; with
   * "numbered" it shows the item's position among those printed.
   */
  pages: (typeof registerPageNumbers)[number]['value'];
  /** Each item begins on a new page. */
  pageEach: boolean;
}

/**
 * An empty search gives product order, register pages and all three flags off. The fields of the
 * register come after the two spreads, so they would win over a shared field of the same name.
 */
export function parseStockRegisterSearch(search: RawSearch): StockRegisterSearch {
  return {
    ...parseReportSearch(search, [], registerTextKeys),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    order: searchChoice(search.order, registerOrders, 'item'),
    detail: searchFlag(search.detail, false),
    technical: searchFlag(search.technical, false),
    pages: searchChoice(search.pages, registerPageNumbers, 'register'),
    pageEach: searchFlag(search.pageEach, false),
  };
}

/**
 * This route and Form N pass the inventory categories query to their loader; the two retail routes
 * have no loader.
 */
export const AppReportsStockReportsAppendixBRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/appendix-b',
  loader: askFirst(inventoryCategoriesQuery),
  ...screenSearch(parseStockRegisterSearch),
});

export const AppReportsStockReportsFormNRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/form-n',
  loader: askFirst(inventoryCategoriesQuery),
  ...screenSearch(parseStockRegisterSearch),
});

export const AppReportsStockReportsRetailRegisterRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/retail-register',
  ...screenSearch(parseStockRegisterSearch),
});

export const AppReportsStockReportsFertiliserRetailRegisterRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/fertiliser-retail-register',
  ...screenSearch(parseStockRegisterSearch),
});
