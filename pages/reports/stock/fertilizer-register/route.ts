/*
 * Sets up the route of one stock report and turns its raw search into a complete set of choices.
 * The parser joins the common report choices, the period and the register's own texts and lists
 * into one object. The route takes that parser through screenSearch, and the screen patches the
 * search with the same one, so both read a parameter alike.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { askFirst } from '~/runtime/routes/ask-first';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchList, searchText } from '~/runtime/search/search-readers';
import { inventoryCategoriesQuery } from '~/stock/stock-queries';

/**
 * The screen hands this same list to its table, so the keys the search accepts for hiding match
 * the columns on offer.
 */
export const fertilizerRegisterHideable = [
  'packing',
  'opening',
  'opening_mt',
  'received',
  'received_mt',
  'sales',
  'sales_returns',
  'purchase_returns',
  'adjustment',
  'closing',
  'closing_mt',
] as const;

export interface FertilizerRegisterSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  /** The ids of items. */
  products: string[];
  /** These texts are typed for the letterhead of one print. */
  business: string;
  ifms: string;
  proprietor: string;
  to: string;
  declaration: string;
}

/**
 * A lone text for products counts as a list of one: products 'Urea' leaves just that item in the
 * register.
 */
export function parseFertilizerRegisterSearch(search: RawSearch): FertilizerRegisterSearch {
  return {
    ...parseReportSearch(search, [], fertilizerRegisterHideable),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    products: searchList(search.products),
    business: searchText(search.business),
    ifms: searchText(search.ifms),
    proprietor: searchText(search.proprietor),
    to: searchText(search.to),
    declaration: searchText(search.declaration),
  };
}

export const AppReportsStockReportsFertilizerRegisterRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/fertilizer-register',
  loader: askFirst(inventoryCategoriesQuery),
  ...screenSearch(parseFertilizerRegisterSearch),
});
