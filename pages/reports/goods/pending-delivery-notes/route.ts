/*
 * Defines the address of the pending delivery list and turns its raw search into typed choices.
 * The shared report choices, the period and the page's own kind and suppliers are merged into one
 * object, which the screen reads and patches. The constants serve both the parser and the screen's
 * controls, so a kind added to the options is accepted and offered at once.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchList } from '~/runtime/search/search-readers';

export const pendingDeliveryKindOptions = [
  { value: 'purchase', label: 'Purchases' },
  { value: 'purchase_return', label: 'Returns' },
] as const;

export type PendingDeliveryKind = (typeof pendingDeliveryKindOptions)[number]['value'];

export const pendingDeliverySortKeys = ['date', 'dc', 'item', 'units', 'price', 'amount'] as const;
export const pendingDeliveryOptionalColumns = ['price'] as const;

export interface PendingDeliverySearch extends ReportSearchCommon, PeriodSearch {
  kind: PendingDeliveryKind;
  /** The keys of suppliers. */
  party: string[];
}

/**
 * A later key replaces an earlier one of the same name, so the page's own `kind` and `party` stand
 * below the spreads.
 */
export function parsePendingDeliverySearch(search: RawSearch): PendingDeliverySearch {
  return {
    ...parseReportSearch(search, pendingDeliverySortKeys, pendingDeliveryOptionalColumns),
    ...parsePeriodSearch(search),
    kind: searchChoice(search.kind, pendingDeliveryKindOptions, 'purchase'),
    party: searchList(search.party),
  };
}

export const AppReportsSpecialReportsPendingDeliveryNotesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/pending-delivery-notes',
  ...screenSearch(parsePendingDeliverySearch),
});
