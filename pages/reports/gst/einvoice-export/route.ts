/*
 * Gives the e-invoice export screen its address and reads its search values. The parser allows no
 * sort keys, as the screen offers no sorting, and the screen's patches use it as well, so both
 * agree on one shape.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';

export function parseEinvoiceExportSearch(search: RawSearch): ReportSearchCommon & PeriodSearch {
  return { ...parseReportSearch(search, []), ...parsePeriodSearch(search) };
}

export const AppReportsFinancialReportsEinvoiceExcludedRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/einvoice-excluded',
  ...screenSearch(parseEinvoiceExportSearch),
});
