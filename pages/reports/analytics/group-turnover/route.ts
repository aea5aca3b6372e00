/*
 * Describes the address of the group turnover report: the choices it offers, the search type made
 * from them and the route that reads it. The option lists serve both as types and as the values
 * the parser accepts, so a value added to a list reaches both. Raw search values pass through
 * `parseGroupTurnoverSearch`, which gives each choice a default.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchList, searchText } from '~/runtime/search/search-readers';

export const groupTurnoverKindOptions = [
  { value: 'sales', label: 'Customer wise' },
  { value: 'purchases', label: 'Supplier wise' },
] as const;

export const groupTurnoverUnitOptions = [
  { value: 'kg', label: 'Lts / Kgs' },
  { value: 'units', label: 'Units / Pcs' },
] as const;

export const groupTurnoverWhoOptions = [
  { value: 'both', label: 'Both' },
  { value: 'customer', label: 'Customers' },
  { value: 'farmer', label: 'Farmers' },
] as const;

export const groupTurnoverViewOptions = [
  { value: 'detail', label: 'Party wise' },
  { value: 'summary', label: 'Area wise' },
] as const;

/**
 * The fixed sort keys. Groups bring keys of their own, which start with `g:` and are added while
 * parsing.
 */
export const groupTurnoverSortKeys = ['item', 'area', 'turnover'] as const;
export const groupTurnoverHideable = ['serial', 'turnover'] as const;

export interface GroupTurnoverSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  kind: (typeof groupTurnoverKindOptions)[number]['value'];
  /** The names of item companies. */
  mfr: string[];
  unit: (typeof groupTurnoverUnitOptions)[number]['value'];
  /**
   * Matters for sales only; for purchases it is put back to `both`.
   */
  who: (typeof groupTurnoverWhoOptions)[number]['value'];
  /** The names of product groups in capitals, as those of representatives and areas. */
  groups: string[];
  rep: string[];
  area: string[];
  /**
   * Decides whether a line stands for a party or for an area.
   */
  view: (typeof groupTurnoverViewOptions)[number]['value'];
}

export function parseGroupTurnoverSearch(search: RawSearch): GroupTurnoverSearch {
  // Read before the rest, because the fields that belong to sales alone depend on it.
  const kind = searchChoice(search.kind, groupTurnoverKindOptions, 'sales');
  // Purchases read the bill filters and `who` from an empty search. An address with
  // `kind=purchases&who=farmer` thus yields `both`, and no leftover choice from sales narrows the
  // suppliers.
  const ofSales = kind === 'sales' ? search : {};
  return {
    ...parseReportSearch(
      search,
      [...groupTurnoverSortKeys, ...groupKeys(search.sort)],
      groupTurnoverHideable,
    ),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(ofSales),
    kind,
    mfr: searchList(search.mfr),
    unit: searchChoice(search.unit, groupTurnoverUnitOptions, 'kg'),
    who: searchChoice(ofSales.who, groupTurnoverWhoOptions, 'both'),
    groups: searchList(search.groups),
    rep: searchList(search.rep),
    area: searchList(search.area),
    view: searchChoice(search.view, groupTurnoverViewOptions, 'detail'),
  };
}

/** The groups that the address sorts by. Which groups there are is known only once the report is there. */
function groupKeys(sort: unknown): string[] {
  // For `-g:UREA,item` this gives `g:UREA`: the leading minus goes, and `item` is left out as it
  // is among the fixed keys. A bare `g:` is dropped too, since something must follow the colon.
  return searchText(sort)
    .split(',')
    .map(key => key.replace(/^-/, ''))
    .filter(key => /^g:./.test(key));
}

export const AppReportsAnalyticalReportsPartyProductGroupTurnoverRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/party-product-group-turnover',
  ...screenSearch(parseGroupTurnoverSearch),
});
