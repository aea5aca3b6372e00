/*
 * Declares the address of the HSN stock statement and reads its search part into typed choices.
 * The sort keys, hideable columns and group options are also used by the model, the columns and
 * the screen, so a change here reaches all of them.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice } from '~/runtime/search/search-readers';

export const hsnStockSortKeys = [
  'hsn',
  'item',
  'category',
  'qty',
  'taxable',
  'cgst',
  'sgst',
  'igst',
] as const;
export const hsnStockHideable = ['category'] as const;

export const hsnStockGroupOptions = [
  { value: '', label: 'None' },
  { value: 'hsn', label: 'HSN code' },
] as const;

export interface HsnStockSearch extends ReportSearchCommon, PeriodSearch {
  group: (typeof hsnStockGroupOptions)[number]['value'];
}

/**
 * The group is read against the options above with no grouping as the fallback, so the model can
 * test it as a plain truthy value.
 */
export function parseHsnStockSearch(search: RawSearch): HsnStockSearch {
  return {
    ...parseReportSearch(search, hsnStockSortKeys, hsnStockHideable),
    ...parsePeriodSearch(search),
    group: searchChoice(search.group, hsnStockGroupOptions, ''),
  };
}

export const AppReportsGstReportsHsnStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/gst-reports/hsn-stock',
  ...screenSearch(parseHsnStockSearch),
});
