/*
 * Declares the route of the cash balance breakup and the search that its address holds. The parser
 * turns whatever the address has into a complete CashBreakupSearch, so the screen need not check
 * for missing fields. The list of views feeds the type, the parser and the screen's select alike.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { type ReportSearchCommon, reportSearchDefaults } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';

/**
 * The screen takes these by position to find the other view, so there must be two, with day first.
 */
export const cashBreakupViews = [
  { value: 'day', label: 'Day wise' },
  { value: 'month', label: 'Month wise' },
] as const;

export interface CashBreakupSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a cash account. */
  account: string;
  view: (typeof cashBreakupViews)[number]['value'];
}

export const cashBreakupDefaults = { ...reportSearchDefaults, account: '', view: 'day' } as const;

/**
 * The spreads lay down defaults and the period, and the fields after them win. A view that is not
 * in the list falls back to day.
 */
export function parseCashBreakupSearch(search: RawSearch): CashBreakupSearch {
  return {
    ...reportSearchDefaults,
    ...parsePeriodSearch(search),
    account: searchText(search.account),
    view: searchChoice(search.view, cashBreakupViews, cashBreakupDefaults.view),
    at: searchText(search.at),
  };
}

export const AppReportsFinancialReportsCashBalanceBreakupRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/cash-balance-breakup',
  ...screenSearch(parseCashBreakupSearch),
});
