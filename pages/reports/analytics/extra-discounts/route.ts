/*
 * Defines the extra discounts route and parses its search. The common report choices and the
 * period are read first, then the side, which decides whether a GSTIN choice can stand. Payment is
 * fixed to empty, so the address cannot narrow by it.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice } from '~/runtime/search/search-readers';

export const extraDiscountSides = [
  { value: 'customer', label: 'Customers' },
  { value: 'supplier', label: 'Suppliers' },
] as const;

/**
 * The type column is not a sort choice; `item` is the key of the column with the party's name.
 */
export const extraDiscountSortKeys = [
  'date',
  'bill',
  'item',
  'place',
  'gross',
  'net',
  'discount',
  'extra',
] as const;
/**
 * Passed to the parser and to the screen alike, so both agree on which columns may be hidden.
 */
export const extraDiscountHideable = ['place'] as const;

export interface ExtraDiscountSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  side: (typeof extraDiscountSides)[number]['value'];
}

export function parseExtraDiscountSearch(search: RawSearch): ExtraDiscountSearch {
  // Settled before the object is built, because `gst` below depends on it. An unknown side becomes
  // customer.
  const side = searchChoice(search.side, extraDiscountSides, 'customer');
  // `pay` and `gst` are set outright and not spread from the bill filters, so a supplier address
  // with `gst` set to registered still gives an empty choice.
  return {
    ...parseReportSearch(search, extraDiscountSortKeys, extraDiscountHideable),
    ...parsePeriodSearch(search),
    side,
    // Only bills on credit are listed, so there is no choice of payment.
    pay: '',
    gst: side === 'customer' ? parseSaleBillFilters(search).gst : '',
  };
}

export const AppReportsAnalyticalReportsExtraDiscountsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/extra-discounts',
  ...screenSearch(parseExtraDiscountSearch),
});
