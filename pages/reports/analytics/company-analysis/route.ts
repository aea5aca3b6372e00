/*
 * Declares the route of the company analysis and reads its choices from the address. The list of
 * figure keys is shared with the table of columns and with the screen's choice of what to hide.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

/** The columns of figures: all of them can be hidden and are totalled. */
export const companyAnalysisFigureKeys = [
  'purchase',
  'purchaseReturns',
  'creditReceived',
  'debitReceived',
  'sales',
  'salesReturns',
  'debitIssued',
  'creditIssued',
  'closing',
] as const;

export interface CompanyAnalysisSearch extends ReportSearchCommon {
  /** The name of the item company. */
  mfr: string;
  tax: 'inclusive' | 'exclusive';
}

/**
 * A tax that is missing or unknown reads as inclusive. The empty list of sort keys fits a report
 * whose lines can't be sorted by the user.
 */
export function parseCompanyAnalysisSearch(search: RawSearch): CompanyAnalysisSearch {
  return {
    ...parseReportSearch(search, [], companyAnalysisFigureKeys),
    mfr: searchText(search.mfr),
    tax: search.tax === 'exclusive' ? 'exclusive' : 'inclusive',
  };
}

export const AppReportsAnalyticalReportsCompanyAnalysisRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/company-analysis',
  ...screenSearch(parseCompanyAnalysisSearch),
});
