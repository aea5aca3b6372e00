/*
 * Declares the address of the request log and reads its search part: the Find text and the
 * selected row go to the reader shared by reports, and everything else to the period reader, whose
 * result wins where both set a field.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';

export function parseRequestLogSearch({ q, at, ...period }: RawSearch): ReportSearchCommon & PeriodSearch {
  return { ...parseReportSearch({ q, at }, []), ...parsePeriodSearch(period) };
}

export const AppSettingsRequestLogRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/settings/request-log',
  ...screenSearch(parseRequestLogSearch),
});
