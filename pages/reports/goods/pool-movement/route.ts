/*
 * Defines the address of the pool statement and reads its search into typed choices. Each option
 * list is at once the source of a type, the set of values the parser accepts and the content of a
 * field, so the three can't drift apart.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';

/**
 * The values go into the query as they are, while the labels are for the field.
 */
export const poolChannels = [
  { value: 'wholesale', label: 'Whole sale' },
  { value: 'retail', label: 'Retail' },
] as const;
export const poolUnits = [
  { value: 'units', label: 'Units' },
  { value: 'tonnes', label: 'Tonnes' },
] as const;
export const poolOrders = [
  { value: 'item', label: 'Item' },
  { value: 'page', label: 'Page' },
] as const;

export interface PoolMovementSearch extends ReportSearchCommon, PeriodSearch {
  category_id: string;
  channel: (typeof poolChannels)[number]['value'];
  unit: (typeof poolUnits)[number]['value'];
  order_by: (typeof poolOrders)[number]['value'];
}

/**
 * The shared parser gets an empty list of sort keys, so `sort` is read again as plain text. It
 * must stay below the spread, or the shared parser's value would replace it.
 */
export function parsePoolMovementSearch(search: RawSearch): PoolMovementSearch {
  return {
    ...parseReportSearch(search, []),
    ...parsePeriodSearch(search),
    // The books say what the list can be sorted by.
    sort: searchText(search.sort),
    category_id: searchText(search.category_id),
    channel: searchChoice(search.channel, poolChannels, 'wholesale'),
    unit: searchChoice(search.unit, poolUnits, 'units'),
    order_by: searchChoice(search.order_by, poolOrders, 'item'),
  };
}

export const AppReportsStockReportsFertilizerPoolsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/fertilizer-pools',
  ...screenSearch(parsePoolMovementSearch),
});
