/*
 * Declares the route of the cash discount statement and turns raw search values into a typed
 * search. Rates, day boundaries and party fall back to a default when they are missing or out of
 * bounds, so the screen needn't test for that. Whether the boundaries rise is left to the screen.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { optionalNumber, type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';
import { type DayBoundaries, parseDayBoundaries } from '../day-boundaries';

export const cashDiscountPartyOptions = [
  { value: 'customer', label: 'Customer' },
  { value: 'supplier', label: 'Supplier' },
] as const;

/**
 * The order counts: the summary finds the rate of a range by its place in this list, and the
 * request sends the rates in the same order.
 */
export const cashDiscountRateKeys = ['d1', 'd2', 'd3', 'd4', 'd5'] as const;
export const HIGHEST_RATE = 99.99;

type DiscountRates = Record<(typeof cashDiscountRateKeys)[number], number>;

export interface CashDiscountSearch extends ReportSearchCommon, PeriodSearch, DayBoundaries, DiscountRates {
  party: (typeof cashDiscountPartyOptions)[number]['value'];
  account: string;
}

export function parseCashDiscountSearch(search: RawSearch): CashDiscountSearch {
  // A rate outside 0 to 99.99 becomes 0 and isn't cut to the limit: 150 gives 0, not 99.99.
  const rate = (value: unknown) => {
    const percent = optionalNumber(value) ?? 0;
    return percent >= 0 && percent <= HIGHEST_RATE ? percent : 0;
  };
  return {
    ...parseReportSearch(search, []),
    ...parsePeriodSearch(search),
    ...parseDayBoundaries(search),
    d1: rate(search.d1),
    d2: rate(search.d2),
    d3: rate(search.d3),
    d4: rate(search.d4),
    d5: rate(search.d5),
    party: searchChoice(search.party, cashDiscountPartyOptions, 'customer'),
    account: searchText(search.account),
  };
}

export const AppReportsSpecialReportsCashDiscountRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/cash-discount',
  ...screenSearch(parseCashDiscountSearch),
});
