/*
 * Gives the rate difference screen its address and turns the raw search values into typed ones.
 * The parser joins the shared report choices and the period with the party and the order; the
 * route and the screen's patches both use it, so they agree on one shape. The sort keys and
 * optional columns are handed to the parser here and to the grid by the screen.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';

/**
 * These values go to the books with the query, unlike the sort keys, which the view is sorted by
 * after the answer has come.
 */
export const rateDifferenceOrderOptions = [
  { value: 'date', label: 'Date' },
  { value: 'product', label: 'Product' },
  { value: 'invoice', label: 'Inv. No.' },
] as const;

export const rateDifferenceSortKeys = [
  'invoice',
  'date',
  'kind',
  'item',
  'qty',
  'billed',
  'agreed',
  'rate',
  'diff',
] as const;
export const rateDifferenceOptionalColumns = ['rate'] as const;

export interface RateDifferenceSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of an account. */
  party: string;
  order: (typeof rateDifferenceOrderOptions)[number]['value'];
}

export function parseRateDifferenceSearch(search: RawSearch): RateDifferenceSearch {
  return {
    ...parseReportSearch(search, rateDifferenceSortKeys, rateDifferenceOptionalColumns),
    ...parsePeriodSearch(search),
    party: searchText(search.party),
    order: searchChoice(search.order, rateDifferenceOrderOptions, 'date'),
  };
}

export const AppReportsSpecialReportsRateDifferenceRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/rate-difference',
  ...screenSearch(parseRateDifferenceSearch),
});
