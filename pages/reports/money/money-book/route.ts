/*
 * Reads the web address of the money books and gives each book its route. The six routes spread
 * one shared search object, so a change in the parser reaches the cash, bank, four column, day,
 * bills and journal books together; they differ in their path. The parser puts together the common
 * report choices, the period and the account, then settles the two choices that these books do
 * without.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import {
  parseReportSearch,
  type ReportSearchCommon,
  reportSearchDefaults,
} from '~/runtime/search/report-choices';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

/**
 * A key left out of this list is no valid sort for any of the six books, since they share one
 * parser.
 */
export const MONEY_BOOK_SORT_KEYS = ['ref', 'account', 'receipt', 'credit', 'debit', 'payment'] as const;
export const MONEY_BOOK_HIDE_KEYS = ['date', 'ref', 'narration', 'cheque', 'subaccount'] as const;

export interface MoneyBookSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a cash or bank account, for the books of one. */
  account: string;
}

/** Reads the choices. There is no Find and no marks: lines of a book say something only together. */
export function parseMoneyBookSearch(search: RawSearch): MoneyBookSearch {
  // These two come last in the object below, so a search text or marks that stand in the address
  // give way to the defaults.
  const { q, sel } = reportSearchDefaults;
  return {
    ...parseReportSearch(search, MONEY_BOOK_SORT_KEYS, MONEY_BOOK_HIDE_KEYS),
    ...parsePeriodSearch(search),
    account: searchText(search.account),
    q,
    sel,
  };
}

/**
 * Built once and spread into each route. The parameter of the parser has the same name but is the
 * raw address, not this object.
 */
const search = screenSearch(parseMoneyBookSearch);

export const AppReportsFinancialReportsCashBookRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/cash-book',
  ...search,
});

export const AppReportsFinancialReportsBankBookRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/bank-book',
  ...search,
});

export const AppReportsFinancialReportsFourColumnDayBookRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/four-column-day-book',
  ...search,
});

export const AppReportsFinancialReportsDayBookRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/day-book',
  ...search,
});

export const AppReportsFinancialReportsBillsDayBookRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/bills-day-book',
  ...search,
});

export const AppReportsFinancialReportsJournalBookRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/journal-book',
  ...search,
});
