/*
 * Defines the addresses of the two price reports and the search that both keep there. One parser
 * serves both routes, so the supplier report carries a side and a cash choice as well. The lists
 * of sides, sort keys and hideable columns are constants that also give the types and limits of
 * what is read.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag, searchList } from '~/runtime/search/search-readers';

export const priceAnalysisSides = [
  { value: 'sales', label: 'Sales' },
  { value: 'purchases', label: 'Purchases' },
] as const;

export const priceAnalysisSortKeys = [
  'item',
  'company',
  'date',
  'bill',
  'goods',
  'batch',
  'qty',
  'ltkg',
  'price',
  'amount',
  'agreed',
  'diff',
] as const;

export const priceAnalysisHideable = ['company', 'goods', 'batch', 'made'] as const;

export interface PriceAnalysisSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  /**
   * Taken from the list of sides, so a side added there is allowed here too.
   */
  side: (typeof priceAnalysisSides)[number]['value'];
  /** Purchases list the bills of parties without an account, too. */
  cash: boolean;
  /** The ids of accounts; companies and product groups are told by their names. */
  party: string[];
  /**
   * These must match the company and group names in the lines exactly, since the filter looks them
   * up as they are.
   */
  mfr: string[];
  group: string[];
}

/**
 * A search that names no side gets sales, and one that says nothing of cash includes the cash
 * bills.
 */
export function parsePriceAnalysisSearch(search: RawSearch): PriceAnalysisSearch {
  return {
    ...parseReportSearch(search, priceAnalysisSortKeys, priceAnalysisHideable),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(search),
    side: searchChoice(search.side, priceAnalysisSides, 'sales'),
    cash: searchFlag(search.cash, true),
    party: searchList(search.party),
    mfr: searchList(search.mfr),
    group: searchList(search.group),
  };
}

export const AppReportsAnalyticalReportsPartyProductPriceAnalysisRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/party-product-price-analysis',
  ...screenSearch(parsePriceAnalysisSearch),
});

export const AppReportsAnalyticalReportsSupplierPurchaseAnalysisRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/supplier-purchase-analysis',
  ...screenSearch(parsePriceAnalysisSearch),
});
