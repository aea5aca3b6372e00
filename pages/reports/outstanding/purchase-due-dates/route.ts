/*
 * Defines the address of the purchase due dates report and turns its raw search into typed
 * choices. The screen reads them through the route and hands the same parser to its patches, so
 * both work on one shape.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';

export const purchaseDueDateModes = [
  { value: 'supplier', label: 'Supplier wise' },
  { value: 'date', label: 'Date wise' },
] as const;

export const purchaseDueDateSortKeys = [
  'date',
  'invoice_date',
  'due_date',
  'invoice',
  'supplier',
  'days',
  'amount',
] as const;

export interface PurchaseDueDateSearch extends ReportSearchCommon, PeriodSearch {
  /** The list has what one supplier billed in the period, or all that falls due on its last day. */
  mode: (typeof purchaseDueDateModes)[number]['value'];
  account: string;
}

/**
 * Takes the place of an empty sort, so an address that names no column still has a sort key.
 */
const BY_RECEIPT = 'date';

export function parsePurchaseDueDateSearch(search: RawSearch): PurchaseDueDateSearch {
  const common = parseReportSearch(search, purchaseDueDateSortKeys);
  // The order of the spreads matters: the sort with its fallback must follow the common choices,
  // or their empty sort would overwrite it.
  return {
    ...common,
    sort: common.sort || BY_RECEIPT,
    ...parsePeriodSearch(search),
    mode: searchChoice(search.mode, purchaseDueDateModes, 'supplier'),
    account: searchText(search.account),
  };
}

export const AppReportsSpecialReportsPurchaseDueDatesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/purchase-due-dates',
  ...screenSearch(parsePurchaseDueDateSearch),
});
