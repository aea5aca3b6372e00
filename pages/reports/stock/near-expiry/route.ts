/*
 * Defines the near-expiry list's address and the search it understands: the common report choices
 * and a category.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

/**
 * The column table takes its key type from this list and the model sorts by it, so a key added
 * here needs a column in nearExpiryColumns too.
 */
export const nearExpirySortKeys = ['item', 'batch', 'mfg', 'exp'] as const;
export const nearExpiryOptionalColumns = ['serial', 'mfg'] as const;

export interface NearExpirySearch extends ReportSearchCommon {
  /** The id of a category. */
  category: string;
}

export function parseNearExpirySearch(search: RawSearch): NearExpirySearch {
  return {
    ...parseReportSearch(search, nearExpirySortKeys, nearExpiryOptionalColumns),
    category: searchText(search.category),
  };
}

export const AppReportsSpecialReportsNearExpiryStocksRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/near-expiry-stocks',
  ...screenSearch(parseNearExpirySearch),
});
