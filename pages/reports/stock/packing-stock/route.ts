/*
 * Declares the address of the packing stock screen and how its search part is read. The constant
 * lists here serve the parser, the types, the model and the fields of the screen, so an order or
 * sort key is spelled in one place. The order is read before the name filters, because it decides
 * which of them count.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchDate, searchList } from '~/runtime/search/search-readers';

/**
 * These are also the keys of the table in packingStockColumns, so the two have to change together.
 */
export const packingStockSortKeys = ['item', 'packing', 'manufacturer', 'technical', 'closing'] as const;
export const packingStockHideable = ['manufacturer', 'technical'] as const;

export const packingStockOrderOptions = [
  { value: 'alphabetical', label: 'Alphabetical' },
  { value: 'company', label: 'Company wise' },
  { value: 'technical', label: 'Technical wise' },
] as const;

/**
 * Derived from the options, so a new order there also has to get its entry in the GROUPS record of
 * the model.
 */
export type PackingStockOrder = (typeof packingStockOrderOptions)[number]['value'];

export interface PackingStockSearch extends ReportSearchCommon {
  date: string | undefined;
  order: PackingStockOrder;
  /** The labels of packings. */
  pack: string[];
  /** The names of item companies; with the technical names, each only in its own order. */
  mfr: string[];
  tech: string[];
}

/**
 * A name filter outside its own order is dropped: an address with order 'technical' and a
 * manufacturer gives an empty `mfr`. Without this, a filter that has no field on the screen would
 * still narrow the list.
 */
export function parsePackingStockSearch(search: RawSearch): PackingStockSearch {
  const order = searchChoice(search.order, packingStockOrderOptions, 'alphabetical');
  return {
    ...parseReportSearch(search, packingStockSortKeys, packingStockHideable),
    date: searchDate(search.date),
    order,
    pack: searchList(search.pack),
    mfr: order === 'company' ? searchList(search.mfr) : [],
    tech: order === 'technical' ? searchList(search.tech) : [],
  };
}

export const AppReportsStockReportsPackingStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/packing-stock',
  ...screenSearch(parsePackingStockSearch),
});
