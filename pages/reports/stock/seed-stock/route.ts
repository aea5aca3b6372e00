/*
 * Holds the address of the seed stock register and the choices that its search can carry.
 * `parseSeedStockSearch` turns a raw search into typed choices, and the two lists below supply
 * both its accepted values and the types.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchList } from '~/runtime/search/search-readers';

export const seedStockOptionalColumns = [
  'serial',
  'lot',
  'mfg',
  'exp',
  'packets',
  'packing',
  'grams',
  'kgs',
] as const;

/**
 * "converted" multiplies stocks by the item's conversion factor: at 0.5 kg a unit, 10 units show
 * as 5.000. "units" uses a factor of 1.
 */
export const seedStockUnitOptions = [
  { value: 'units', label: 'Units' },
  { value: 'converted', label: 'Lt / Kg' },
] as const;

export interface SeedStockSearch extends ReportSearchCommon, PeriodSearch {
  /** The ids of categories. */
  category: string[];
  units: (typeof seedStockUnitOptions)[number]['value'];
}

export function parseSeedStockSearch(search: RawSearch): SeedStockSearch {
  return {
    ...parseReportSearch(search, [], seedStockOptionalColumns),
    ...parsePeriodSearch(search),
    category: searchList(search.category),
    units: searchChoice(search.units, seedStockUnitOptions, 'units'),
  };
}

export const AppReportsSpecialReportsSeedStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/seed-stock',
  ...screenSearch(parseSeedStockSearch),
});
