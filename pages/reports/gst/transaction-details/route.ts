/*
 * Defines the address of the GST details report and how its search is read. The list of kinds is
 * the one source for the choice on the screen, the type sent with the request and the heading on
 * paper, and the search type is derived from it. The parser puts together the common report
 * choices, the period, the sale filters and this report's own two, so the screen gets a complete
 * search.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';

/**
 * `value` is what the address holds, while `type` is the code that the request sends. The first
 * entry is also the fallback of the lookup below.
 */
export const salesPurchaseDetailsKinds = [
  { value: 'sales', label: 'Sales', type: 'SIN', paper: 'GST SALES DETAILS' },
  { value: 'purchases', label: 'Purchases', type: 'PIN', paper: 'GST PURCHASES DETAILS' },
  { value: 'sales-returns', label: 'Sales returns', type: 'SR', paper: 'GST SALES RETURNS DETAILS' },
  { value: 'purchase-returns', label: 'Purchase returns', type: 'PR', paper: 'GST PURCHASE RETURNS DETAILS' },
] as const;

export type SalesPurchaseDetailsKind = (typeof salesPurchaseDetailsKinds)[number];

export const salesPurchaseDetailsSortKeys = [
  ...(['date', 'invoice', 'item', 'category', 'gstin'] as const),
  ...(['price', 'qty', 'gross', 'discount', 'taxable'] as const),
  ...(['cgst', 'sgst', 'igst', 'gst', 'total'] as const),
] as const;
/** The columns that the user can hide or show; these are hidden at first. */
export const salesPurchaseDetailsHideable = ['gstin', 'category', 'gross', 'discount', 'gst'] as const;

export interface SalesPurchaseDetailsSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  type: SalesPurchaseDetailsKind['value'];
  category: string;
}

export function parseSalesPurchaseDetailsSearch(search: RawSearch): SalesPurchaseDetailsSearch {
  // The default applies only when the address has no `hide` at all. An empty list stays empty, so
  // a user who has shown every column doesn't get them hidden again.
  const { hide = [...salesPurchaseDetailsHideable] } = search;
  return {
    ...parseReportSearch({ ...search, hide }, salesPurchaseDetailsSortKeys, salesPurchaseDetailsHideable),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(search),
    type: searchChoice(search.type, salesPurchaseDetailsKinds, 'sales'),
    category: searchText(search.category),
  };
}

export function findSalesPurchaseDetailsKind(
  type: SalesPurchaseDetailsKind['value'],
): SalesPurchaseDetailsKind {
  // The fallback satisfies the compiler, as `find` may return undefined; the parser has already
  // set `type` with 'sales' as its default.
  return salesPurchaseDetailsKinds.find(({ value }) => value === type) ?? salesPurchaseDetailsKinds[0];
}

export const AppReportsGstReportsSalesPurchaseDetailsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/gst-reports/sales-purchase-details',
  ...screenSearch(parseSalesPurchaseDetailsSearch),
});
