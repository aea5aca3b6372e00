/*
 * Gives the sales analysis and the purchase analysis an address each, with the same search behind
 * both. Sorting, hiding, period, bill filters and category are all read by
 * `parseItemAnalysisSearch`.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

/**
 * Each of these must also be a column, since the type of the column keys is made from this list
 * and the next.
 */
export const itemAnalysisSortKeys = ['item', 'page', 'hsn', 'qty', 'amount', 'rate'] as const;
export const itemAnalysisHideable = ['serial', 'hsn', 'page'] as const;

export interface ItemAnalysisSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  category: string;
}

/**
 * The bill filters are read for purchases as well; leaving them out of the query is up to the
 * screen.
 */
export function parseItemAnalysisSearch(search: RawSearch): ItemAnalysisSearch {
  return {
    ...parseReportSearch(search, itemAnalysisSortKeys, itemAnalysisHideable),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(search),
    category: searchText(search.category),
  };
}

/**
 * Made once and spread into both routes, so the two pages cannot come to read their addresses
 * differently.
 */
const search = screenSearch(parseItemAnalysisSearch);

export const AppReportsAnalyticalReportsSalesAnalysisRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/sales-analysis',
  ...search,
});

export const AppReportsAnalyticalReportsPurchaseAnalysisRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/purchase-analysis',
  ...search,
});
