/*
 * Reads the raw search of a page into the full choices of a register. One shape serves all three
 * kinds: choices that a kind has are read, and the others get their defaults, so the query and the
 * view needn't ask whether a leftover choice applies. The lists of options are constants from
 * which the types of the choices are taken as well.
 */
import {
  parseSaleBillFilters,
  type SaleBillFilters,
  saleBillFilterDefaults,
} from '~/kit/filters/sale-bill-filters';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchList, searchText } from '~/runtime/search/search-readers';

export type RegisterKind = 'sales' | 'purchases' | 'representative';

export const registerSortKeys = {
  sales: ['date', 'bill', 'item', 'area', 'qty', 'price', 'amount'],
  purchases: ['item', 'company', 'qty', 'amount'],
  representative: ['item', 'qty', 'returns', 'net', 'value', 'returnValue', 'netValue'],
} as const;

export const registerHideable = {
  sales: ['serial', 'area', 'price', 'billTotal'],
  purchases: ['serial', 'company', 'companyTotal'],
  representative: ['serial', 'returns', 'net', 'returnValue'],
} as const;

/**
 * The query compares units with 'ltkg' to decide on the conversion, so a value changed here must
 * be changed there too.
 */
export const registerUnitOptions = [
  { value: 'units', label: 'Units' },
  { value: 'ltkg', label: 'Litres / kg' },
] as const;

export const registerViewOptions = [
  { value: 'customers', label: 'Customers' },
  { value: 'products', label: 'Product summary' },
] as const;

export interface RegisterSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  /**
   * Only the register of sales has it; elsewhere it is empty.
   */
  category: string;
  /**
   * Filters lines already read and isn't sent; it is empty for representative sales, which have
   * rep instead.
   */
  area: string[];
  /** The name of the representative in capitals. */
  rep: string;
  /** The names of item companies; items are told by their ids. */
  mfr: string[];
  item: string[];
  units: (typeof registerUnitOptions)[number]['value'];
  view: (typeof registerViewOptions)[number]['value'];
}

/**
 * A choice carried over from another register is dropped, not reported: units of 'ltkg' on the
 * register of sales become 'units', and the filters of sale bills fall back to their defaults on
 * purchases.
 */
export function parseRegisterSearch(kind: RegisterKind, search: RawSearch): RegisterSearch {
  const isOfRepresentative = kind === 'representative';
  return {
    ...parseReportSearch(search, registerSortKeys[kind], registerHideable[kind]),
    ...parsePeriodSearch(search),
    ...(kind === 'purchases' ? saleBillFilterDefaults : parseSaleBillFilters(search)),
    category: kind === 'sales' ? searchText(search.category) : '',
    area: isOfRepresentative ? [] : searchList(search.area),
    rep: isOfRepresentative ? searchText(search.rep) : '',
    mfr: isOfRepresentative ? searchList(search.mfr) : [],
    item: isOfRepresentative ? searchList(search.item) : [],
    units: isOfRepresentative ? searchChoice(search.units, registerUnitOptions, 'units') : 'units',
    view: isOfRepresentative ? searchChoice(search.view, registerViewOptions, 'customers') : 'customers',
  };
}
