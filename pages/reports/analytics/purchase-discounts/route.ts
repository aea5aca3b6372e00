/*
 * Defines the page address of the purchase discount report and reads its choices. The option lists
 * serve both the fields on the screen and the parser, and the types of the choices are taken from
 * them, so the three can't drift apart.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';

/**
 * The type of `show` comes from these values. The model takes anything but `returns` as purchases,
 * so a further option would need a case there.
 */
export const purchaseDiscountShowOptions = [
  { value: 'purchases', label: 'Purchases' },
  { value: 'returns', label: 'Returns' },
] as const;

export const purchaseDiscountViews = [
  { value: 'detail', label: 'Detailed' },
  { value: 'summary', label: 'Summary' },
] as const;

/**
 * These are the keys of the column table, and a column's key must be here for the list to sort by
 * it.
 */
export const purchaseDiscountSortKeys = [
  ...(['date', 'bill', 'item', 'batch', 'expiry'] as const),
  ...(['qty', 'converted', 'price', 'gross', 'discount'] as const),
  ...(['tax', 'charges', 'less', 'net', 'rate'] as const),
] as const;

export const purchaseDiscountHideable = ['batch', 'expiry'] as const;

export interface PurchaseDiscountSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of an account. */
  supplier: string;
  show: (typeof purchaseDiscountShowOptions)[number]['value'];
  view: (typeof purchaseDiscountViews)[number]['value'];
}

/**
 * The screen also gives this to its patch. An address without `show` or `view` opens purchases in
 * detail; the supplier has no such default, and the screen chooses one when the rows are there.
 */
export function parsePurchaseDiscountSearch(search: RawSearch): PurchaseDiscountSearch {
  return {
    ...parseReportSearch(search, purchaseDiscountSortKeys, purchaseDiscountHideable),
    ...parsePeriodSearch(search),
    supplier: searchText(search.supplier),
    show: searchChoice(search.show, purchaseDiscountShowOptions, 'purchases'),
    view: searchChoice(search.view, purchaseDiscountViews, 'detail'),
  };
}

export const AppReportsAnalyticalReportsPurchaseDiscountAnalysisRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/purchase-discount-analysis',
  ...screenSearch(parsePurchaseDiscountSearch),
});
