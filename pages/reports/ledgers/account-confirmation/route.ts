/*
 * Defines the address of the account confirmation screen: its path, its search choices and the
 * parser that reads them. The sort keys given here are also used by the column table and the
 * model, so the three have to change together.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchDate, searchFlag, searchList } from '~/runtime/search/search-readers';

export const confirmationSortKeys = [
  'type',
  'name',
  'area',
  'opening',
  'debit',
  'credit',
  'closing',
] as const;

export interface ConfirmationSearch extends ReportSearchCommon, PeriodSearch {
  /** The date on the letters; without it, the day of the balance. */
  dated: string | undefined;
  /** The ids of account types; none for all. */
  types: string[];
  /** Lists accounts without any figure, too. */
  zero: boolean;
}

/**
 * The default order, by type and then by name inside each type.
 */
const BY_TYPE = 'type,name';

/**
 * `sort` has to come after the spread of `common`, which has a sort of its own; an empty one is
 * replaced by the default. An address without `zero` hides the accounts that have no figures.
 */
export function parseConfirmationSearch(search: RawSearch): ConfirmationSearch {
  const common = parseReportSearch(search, confirmationSortKeys);
  return {
    ...common,
    sort: common.sort || BY_TYPE,
    ...parsePeriodSearch(search),
    dated: searchDate(search.dated),
    types: searchList(search.types),
    zero: searchFlag(search.zero, false),
  };
}

/**
 * The same parser serves the route and the tests, so a choice read from the address has the shape
 * that the model expects.
 */
export const AppReportsSpecialReportsAccountConfirmationRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/account-confirmation',
  ...screenSearch(parseConfirmationSearch),
});
