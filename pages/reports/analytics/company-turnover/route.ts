/*
 * Declares the route of the company turnover and reads its choices from the address: the common
 * report choices, the period, the bill filters, and the report's own company, customers and
 * details. The key lists below are shared with the model and the screen.
 */
import { createRoute } from '@tanstack/react-router';
import {
  parseSaleBillFilters,
  type SaleBillFilters,
  saleBillFilterDefaults,
} from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchFlag, searchList, searchText } from '~/runtime/search/search-readers';

/**
 * With details on, these are also the only sort keys.
 */
export const companyTurnoverFigureKeys = ['sale', 'ret', 'net'] as const;
export const companyTurnoverSortKeys = ['item', 'place', ...companyTurnoverFigureKeys] as const;
export const companyTurnoverOptionalColumns = ['serial', 'place'] as const;

export interface CompanyTurnoverSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  /** The name of the item company. */
  mfr: string;
  /**
   * Holds party keys, not names; an empty list stands for all customers.
   */
  party: string[];
  details: boolean;
}

/**
 * Payment is set to its default whatever the address says, so an old or edited link can't narrow
 * the report unseen.
 */
export function parseCompanyTurnoverSearch(search: RawSearch): CompanyTurnoverSearch {
  return {
    ...parseReportSearch(search, companyTurnoverSortKeys, companyTurnoverOptionalColumns),
    ...parsePeriodSearch(search),
    mfr: searchText(search.mfr),
    party: searchList(search.party),
    details: searchFlag(search.details, false),
    // This report can't be narrowed by payment.
    pay: saleBillFilterDefaults.pay,
    gst: parseSaleBillFilters(search).gst,
  };
}

export const AppReportsAnalyticalReportsCompanyTurnoverRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/company-turnover',
  ...screenSearch(parseCompanyTurnoverSearch),
});
