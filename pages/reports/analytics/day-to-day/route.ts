/*
 * Defines the two day to day routes and the search they share. Raw values from the address pass
 * through one parser, which gives the screen a complete, typed search with a default for what is
 * absent. The option lists serve both as the allowed values for parsing and as the choices in the
 * fields, and the types are derived from them.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import {
  parseReportSearch,
  type ReportSearchCommon,
  reportSearchDefaults,
} from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag, searchText } from '~/runtime/search/search-readers';

/**
 * Each key names a column of the table. The year column has no key here, so it is not a sort
 * choice.
 */
export const dayTradeSortKeys = ['label', 'credit', 'cash', 'card', 'total'] as const;

/** Whether the trade is shown with GST or without. */
export const dayTradeTaxOptions = [
  { value: 'Y', label: 'Included' },
  { value: 'N', label: 'Excluded' },
] as const;

/**
 * The order matters: the screen picks the other view by position, with day at 0 and month at 1.
 */
export const dayTradeViews = [
  { value: 'day', label: 'Day wise' },
  { value: 'month', label: 'Month wise' },
] as const;

/**
 * The value types come from the option lists, so a new option widens them by itself.
 */
export interface DayTradeSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  category: string;
  tax: (typeof dayTradeTaxOptions)[number]['value'];
  /** Shows the returns in place of the bills. */
  returns: boolean;
  view: (typeof dayTradeViews)[number]['value'];
}

export function parseDayTradeSearch(search: RawSearch): DayTradeSearch {
  // Of the common report choices, just `sort` and `at` are read from the address; the others stay
  // at their defaults. They are set last below, so that they win over the defaults.
  const { sort, at } = parseReportSearch(search, dayTradeSortKeys);
  return {
    ...reportSearchDefaults,
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(search),
    category: searchText(search.category),
    tax: searchChoice(search.tax, dayTradeTaxOptions, 'Y'),
    returns: searchFlag(search.returns, false),
    view: searchChoice(search.view, dayTradeViews, 'day'),
    sort,
    at,
  };
}

/**
 * Both routes spread this one object, so sales and purchases parse their addresses alike.
 */
const search = screenSearch(parseDayTradeSearch);

export const AppReportsAnalyticalReportsDayToDaySalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/day-to-day-sales',
  ...search,
});

export const AppReportsAnalyticalReportsDayToDayPurchasesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/day-to-day-purchases',
  ...search,
});
