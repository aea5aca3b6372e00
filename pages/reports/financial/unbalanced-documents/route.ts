/*
 * Gives the check of unbalanced documents its address and reads its search. The screen patches the
 * search through the same parser, so what it writes and what the route reads keep one shape.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import type { ReportSearchCommon } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';
import { parseStatementSearch } from '../statement-search';

export function parseUnbalancedDocumentsSearch(search: RawSearch): ReportSearchCommon & PeriodSearch {
  // The period is spread last, so its reading stands for a key that both parsers return.
  return { ...parseStatementSearch(search), ...parsePeriodSearch(search) };
}

export const AppReportsFinancialReportsUnbalancedDocumentsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/unbalanced-documents',
  ...screenSearch(parseUnbalancedDocumentsSearch),
});
