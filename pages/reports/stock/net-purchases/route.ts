/*
 * Defines the address of the net purchases report and the search it understands: common report
 * choices, a period, a category, a company and the opening flag.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { askFirst } from '~/runtime/routes/ask-first';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchFlag, searchText } from '~/runtime/search/search-readers';
import { firstCategoryQueries } from '~/stock/stock-queries';

/**
 * These names must match the figures that the model sets on a line, because it looks them up there
 * to drop lines without any figure. They also serve as sort keys.
 */
export const netPurchasesFigureKeys = ['opening', 'purchases', 'purchaseReturns', 'net'] as const;
export const netPurchasesSortKeys = ['item', ...netPurchasesFigureKeys] as const;
export const netPurchasesHideable = ['serial'] as const;

export interface NetPurchasesSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  /** The name of an item company. */
  mfr: string;
  /** Net purchases begin with the year's opening stock. */
  opening: boolean;
}

export function parseNetPurchasesSearch(search: RawSearch): NetPurchasesSearch {
  return {
    ...parseReportSearch(search, netPurchasesSortKeys, netPurchasesHideable),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    mfr: searchText(search.mfr),
    opening: searchFlag(search.opening, true),
  };
}

/**
 * The loader is given the category queries because the screen can't ask for its rows before it has
 * a category.
 */
export const AppReportsStockReportsNetPurchasesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/net-purchases',
  loader: askFirst(...firstCategoryQueries),
  ...screenSearch(parseNetPurchasesSearch),
});
