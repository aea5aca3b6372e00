/*
 * Defines the address and the search of the stock values report, along with the key lists that its
 * columns, sorting and hiding share. The lists are constants with literal types, so columns.ts and
 * model.ts build on the same names.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchFlag, searchText } from '~/runtime/search/search-readers';

export const stockValuesQuantityKeys = [
  'opening',
  'purchases',
  'salesReturns',
  'inward',
  'total',
  'sales',
  'purchaseReturns',
  'outward',
  'closing',
] as const;

/**
 * The first nine are the values of the nine quantities above, paired in columns.ts; gp belongs to
 * no quantity.
 */
export const stockValuesAmountKeys = [
  'openingValue',
  'purchaseValue',
  'salesReturnValue',
  'inwardValue',
  'totalValue',
  'salesValue',
  'purchaseReturnValue',
  'outwardValue',
  'closingValue',
  'gp',
] as const;

const stockValuesFigureKeys = [...stockValuesQuantityKeys, ...stockValuesAmountKeys] as const;
/**
 * The item can be sorted by but not hidden, and the serial number can be hidden but not sorted by.
 */
export const stockValuesSortKeys = ['item', ...stockValuesFigureKeys] as const;
export const stockValuesHideable = ['serial', ...stockValuesFigureKeys] as const;

export interface StockValuesSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  /** Returns have columns of their own. */
  returns: boolean;
  /** Lists items without stock or movement, too. */
  zero: boolean;
}

/**
 * The route and the screen's patches both use this parser, so a new choice needs a line here
 * besides its field in the interface. Returns fall back to true and zero rows to false.
 */
export function parseStockValuesSearch(search: RawSearch): StockValuesSearch {
  return {
    ...parseReportSearch(search, stockValuesSortKeys, stockValuesHideable),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    returns: searchFlag(search.returns, true),
    zero: searchFlag(search.zero, false),
  };
}

export const AppReportsStockReportsStockValuesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/stock-values',
  ...screenSearch(parseStockValuesSearch),
});
