import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchList, searchText } from '~/runtime/search/search-readers';

export type ProductGroupKind = 'sales' | 'purchases';

export const productGroupSortKeys = ['item', 'place', 'phone'] as const;
export const productGroupHideable = ['serial', 'phone'] as const;

export const productGroupUnits = [
  { value: 'units', label: 'Units' },
  { value: 'kg', label: 'Kg / Ltr' },
] as const;

export interface ProductGroupSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  /** The id of a stock group. */
  group: string;
  /** The names of places in capitals. */
  area: string[];
  unit: (typeof productGroupUnits)[number]['value'];
}

/**
 * Reads the choices. Suppliers' packings are only ever compared by weight and volume, and their bills are all on
 * credit.
 */
export function parseProductGroupSearch(kind: ProductGroupKind, search: RawSearch): ProductGroupSearch {
  const isSales = kind === 'sales';
  return {
    ...parseReportSearch(
      search,
      [...productGroupSortKeys, 'returns', 'total', ...packKeys(search.sort)],
      productGroupHideable,
    ),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(isSales ? search : {}),
    group: searchText(search.group),
    area: searchList(search.area),
    unit: isSales ? searchChoice(search.unit, productGroupUnits, 'units') : 'kg',
  };
}

/** The packings that the address sorts by. Which packings there are is known only once the report is there. */
function packKeys(sort: unknown): string[] {
  return searchText(sort)
    .split(',')
    .map(key => key.replace(/^-/, ''))
    .filter(key => /^[qr]:./.test(key));
}

export const parseSalesSearch = (search: RawSearch) => parseProductGroupSearch('sales', search);
export const parsePurchasesSearch = (search: RawSearch) => parseProductGroupSearch('purchases', search);

export const AppReportsAnalyticalReportsProductGroupSalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/product-group-sales',
  ...screenSearch(parseSalesSearch),
});

export const AppReportsAnalyticalReportsProductGroupPurchasesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/product-group-purchases',
  ...screenSearch(parsePurchasesSearch),
});
