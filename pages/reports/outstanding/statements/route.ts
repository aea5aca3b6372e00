/*
 * Defines the addresses of the eight outstanding statements and reads their search parameters. The
 * routes share one parser, which takes the kind of statement and bends raw values into choices
 * that this kind offers. Limits and defaults are settled here, so screens, queries and paper can
 * use an OutstandingSearch as it is. The key lists below also tell the parser which columns may be
 * sorted or hidden.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchFlag,
  searchList,
  searchNumber,
} from '~/runtime/search/search-readers';
import {
  bookDebitsSides,
  type OutstandingBalance,
  type OutstandingKind,
  outstandingAgedOptions,
  outstandingBasisOptions,
  outstandingGroupByOptions,
  outstandingVariants,
  outstandingViewOptions,
} from './variants';

export const outstandingFigureKeys = [
  'opening',
  'debit',
  'credit',
  'sales',
  'other_debits',
  'cash',
  'bank',
  'returns',
  'other_credits',
  'closing',
  'closing_dr',
  'closing_cr',
  'below',
  'above',
] as const;
/**
 * Sorting by a key outside this list is dropped from the address: item,-closing leaves -closing.
 */
export const outstandingSortKeys = ['date', 'name', 'mobile', ...outstandingFigureKeys] as const;
/**
 * The name is missing on purpose, as a row without it could not be recognised; hiding name and
 * mobile hides just mobile.
 */
export const outstandingHideable = ['date', 'mobile', ...outstandingFigureKeys] as const;

/**
 * Larger numbers are brought down to these limits, so 1500 days become 999.
 */
const MOST_DAYS = 999;
const MOST_RUPEES = 99_999_999.99;

export interface OutstandingSearch extends ReportSearchCommon, PeriodSearch {
  /** One of the variant's choices of parties. */
  party: string;
  /** The names of groups in capitals, as they are offered. */
  groups: string[];
  /**
   * Only the detailed and the category statement name this choice on paper and in the label of the
   * groups field.
   */
  group_by: (typeof outstandingGroupByOptions)[number]['value'];
  categories: string[];
  balance: OutstandingBalance;
  /** Lists accounts that come to nothing, too. */
  zero: boolean;
  /**
   * Stays false for a variant that offers no summary, whatever the address says.
   */
  summary: boolean;
  /**
   * The monthly view takes effect in the detailed statement alone; other kinds ignore it.
   */
  view: (typeof outstandingViewOptions)[number]['value'];
  /** The age in days that splits book debits. */
  days: number;
  aged: (typeof outstandingAgedOptions)[number]['value'];
  /**
   * Paper mentions this for book debits, when it is set to group.
   */
  basis: (typeof outstandingBasisOptions)[number]['value'];
  /** The least and the largest balance; 0 is no bound. Where both are given, the least one applies. */
  min: number;
  max: number;
}

/**
 * Turns a raw address into a complete search and replaces unusable values instead of failing. Days
 * show the rules: abc gives 90, -3 gives 0, 1500 gives 999 and 45.5 rounds to 46. Rounding comes
 * after the limits and cannot break them, since both are whole numbers. Every field gets a value
 * except the dates, which may stay undefined.
 */
export function parseOutstandingSearch(kind: OutstandingKind, search: RawSearch): OutstandingSearch {
  // The defaults matter for variants that leave these out: without parties or balances the choice
  // falls back to all, and without a summary the flag cannot be switched on.
  const { asOn, parties = [], balances = [], summary = false, defaultSort } = outstandingVariants[kind];
  const common = parseReportSearch(search, outstandingSortKeys, outstandingHideable);
  // A start date in the address of a statement as on a day is discarded further down, so a link
  // copied from a period statement cannot narrow it.
  const period = parsePeriodSearch(search);
  return {
    ...common,
    sort: common.sort || defaultSort,
    start_date: asOn ? undefined : period.start_date,
    end_date: period.end_date,
    party: searchChoice(search.party, parties, parties[0]?.value ?? 'all'),
    groups: searchList(search.groups),
    group_by: searchChoice(search.group_by, outstandingGroupByOptions, 'area'),
    categories: searchList(search.categories),
    balance:
      kind === 'book-debits'
        ? searchChoice(search.balance, bookDebitsSides, 'debit')
        : searchChoice(search.balance, balances, 'all'),
    zero: searchFlag(search.zero, false),
    summary: summary && searchFlag(search.summary, false),
    view: searchChoice(search.view, outstandingViewOptions, 'accounts'),
    days: Math.round(searchNumber(search.days, 90, 0, MOST_DAYS)),
    aged: searchChoice(search.aged, outstandingAgedOptions, 'both'),
    basis: searchChoice(search.basis, outstandingBasisOptions, 'type'),
    min: searchNumber(search.min, 0, 0, MOST_RUPEES),
    max: searchNumber(search.max, 0, 0, MOST_RUPEES),
  };
}

/**
 * What the eight routes have in common. The kind is bound here, so the same address text may be
 * read differently: balance=all stays all for customers but becomes debit for book debits.
 */
const about = (kind: OutstandingKind) => ({
  // The parent is given as a function, so AppRoute is read when the router asks for it and not
  // while this module loads.
  getParentRoute: () => AppRoute,
  ...screenSearch(search => parseOutstandingSearch(kind, search)),
});

export const AppReportsSpecialReportsCustomerOutstandingStatementRoute = createRoute({
  ...about('customer'),
  path: '/reports/special-reports/customer-outstanding-statement',
});

export const AppReportsSpecialReportsSupplierOutstandingStatementRoute = createRoute({
  ...about('supplier'),
  path: '/reports/special-reports/supplier-outstanding-statement',
});

export const AppReportsSpecialReportsOutstandingRepresentativeRoute = createRoute({
  ...about('representative'),
  path: '/reports/special-reports/outstanding-representative',
});

export const AppReportsSpecialReportsOutstandingCategoryRoute = createRoute({
  ...about('category'),
  path: '/reports/special-reports/outstanding-category',
});

export const AppReportsSpecialReportsOutstandingDetailedRoute = createRoute({
  ...about('detail'),
  path: '/reports/special-reports/outstanding-detailed',
});

export const AppReportsSpecialReportsOutstandingAccountGroupRoute = createRoute({
  ...about('group'),
  path: '/reports/special-reports/outstanding-account-group',
});

export const AppReportsSpecialReportsCreditorsDebtorsStatementRoute = createRoute({
  ...about('creditors'),
  path: '/reports/special-reports/creditors-debtors-statement',
});

export const AppReportsSpecialReportsBookDebitsRoute = createRoute({
  ...about('book-debits'),
  path: '/reports/special-reports/book-debits',
});
