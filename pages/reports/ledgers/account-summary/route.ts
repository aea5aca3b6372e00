/*
 * Gives the account summary its address and turns the raw search into the choices that the screen
 * and the model work with. The screen passes the same parser to its patch hook, so reading and
 * changing the address follow one set of rules.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';

/**
 * The literal values kept by "as const" make up the side type. A new side also needs its list of
 * excluded kinds in the model and its print title.
 */
export const accountSummarySides = [
  { value: 'both', label: 'Both' },
  { value: 'customer', label: 'Customer' },
  { value: 'supplier', label: 'Supplier' },
] as const;

export type AccountSummarySide = (typeof accountSummarySides)[number]['value'];

export interface AccountSummarySearch extends ReportSearchCommon, PeriodSearch {
  side: AccountSummarySide;
  /**
   * Empty while no account is chosen.
   */
  account: string;
}

export function parseAccountSummarySearch(search: RawSearch): AccountSummarySearch {
  return {
    ...parseReportSearch(search, []),
    ...parsePeriodSearch(search),
    side: searchChoice(search.side, accountSummarySides, 'both'),
    account: searchText(search.account),
  };
}

export const AppReportsSpecialReportsAccountSummaryRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/account-summary',
  ...screenSearch(parseAccountSummarySearch),
});
