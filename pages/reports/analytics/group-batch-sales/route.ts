/*
 * Gives the group-wise batch sales report its address and the parser that turns the raw search
 * into typed choices. The screen uses the same parser for its patches, so both read the address by
 * the same rules.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

/**
 * The literal types matter: the table's key type is made from this list, so a new key here becomes
 * a column key there.
 */
export const groupBatchSalesSortKeys = [
  'item',
  'bill',
  'date',
  'product',
  'packing',
  'qty',
  'batch',
  'manufactured',
  'expiry',
] as const;
export const groupBatchSalesOptionalColumns = ['serial', 'product', 'manufactured', 'expiry'] as const;

export interface GroupBatchSalesSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  /** The id of a stock group. */
  group: string;
}

export function parseGroupBatchSalesSearch(search: RawSearch): GroupBatchSalesSearch {
  // A later spread wins over an earlier one with the same key, and the group is set last.
  return {
    ...parseReportSearch(search, groupBatchSalesSortKeys, groupBatchSalesOptionalColumns),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(search),
    group: searchText(search.group),
  };
}

export const AppReportsAnalyticalReportsGroupBatchSalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/group-batch-sales',
  ...screenSearch(parseGroupBatchSalesSearch),
});
