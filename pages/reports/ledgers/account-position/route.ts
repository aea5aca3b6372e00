/*
 * Declares the account position route and reads its search: the common report choices, the
 * account, the day and the open sections. The screen writes back through the same parser, so what
 * is unfolded is kept in the address beside the account.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchDate, searchList, searchText } from '~/runtime/search/search-readers';

/**
 * An empty `account` means none is chosen, and `as_on` is undefined when the address gives no day,
 * which leaves the day to the screen.
 */
export interface AccountPositionSearch extends ReportSearchCommon {
  account: string;
  as_on: string | undefined;
  /** The ids of the sections that show their documents. */
  open: string[];
}

/**
 * The account position's own fields follow the spread of the common ones, so they win over any of
 * the same name.
 */
export function parseAccountPositionSearch(search: RawSearch): AccountPositionSearch {
  return {
    ...parseReportSearch(search, []),
    account: searchText(search.account),
    as_on: searchDate(search.as_on),
    open: searchList(search.open),
  };
}

export const AppReportsFinancialReportsAccountPositionRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/account-position',
  ...screenSearch(parseAccountPositionSearch),
});
