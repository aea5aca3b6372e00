import {
  parseSaleBillFilters,
  type SaleBillFilters,
  saleBillFilterDefaults,
} from '~/kit/filters/sale-bill-filters';
import { type StockUnit, stockUnitOptions } from '~/reports/stock/stock-choices';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchFlag,
  searchList,
  searchText,
} from '~/runtime/search/search-readers';
import { type BillLineGrouping, type BillLineStatementKind, billLineGroupOptions } from './kinds';

export const billLineFigureKeys = [
  'qty',
  'amount',
  'value',
  'purchases',
  'salesReturns',
  'sales',
  'purchaseReturns',
] as const;

export const billLineSortKeys = [
  'date',
  'bill',
  'party',
  'place',
  'item',
  'manufacturer',
  'batch',
  'rate',
  'price',
  ...billLineFigureKeys,
] as const;

export const billLineHideable = [
  'serial',
  'date',
  'bill',
  'ref',
  'party',
  'place',
  'item',
  'manufacturer',
  'batch',
  'rate',
  'price',
  'amount',
  'value',
  'sale',
] as const;

/** Whose returns stand beside the sales that they come from. */
export const billLineMatchOptions = [
  { value: '', label: 'No' },
  { value: 'Dealer', label: 'Dealers' },
  { value: 'Farmer', label: 'Farmers' },
] as const;

export interface BillLineStatementSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  /** The id of the account whose goods moved; only one statement is about that. */
  account: string;
  category: string;
  /** The ids of items; parties are told by their keys, places and item companies by their names. */
  item: string[];
  party: string[];
  place: string[];
  mfr: string[];
  group: BillLineGrouping;
  /** Shows one line for each group. */
  summary: boolean;
  unit: StockUnit;
  /** Leaves out goods that went with a delivery note and wait for their bill; only sales can be asked so. */
  billed: boolean;
  match: (typeof billLineMatchOptions)[number]['value'];
}

export function parseBillLineStatementSearch(
  { key, places, saleBills, defaults }: BillLineStatementKind,
  search: RawSearch,
): BillLineStatementSearch {
  const isMovement = key === 'movement';
  const group = searchChoice(search.group, billLineGroupOptions, defaults.group);
  return {
    ...parseReportSearch(search, billLineSortKeys, billLineHideable, 'date'),
    ...parsePeriodSearch(search),
    ...(saleBills ? parseSaleBillFilters(search) : saleBillFilterDefaults),
    account: isMovement ? searchText(search.account) : '',
    category: searchText(search.category),
    item: searchList(search.item),
    party: isMovement ? [] : searchList(search.party),
    place: places ? searchList(search.place) : [],
    mfr: searchList(search.mfr),
    group,
    summary: group !== '' && searchFlag(search.summary, defaults.summary),
    unit: searchChoice(search.unit, stockUnitOptions, 'units'),
    billed: key === 'sales' && searchFlag(search.billed, false),
    match: key === 'sales-returns' ? searchChoice(search.match, billLineMatchOptions, '') : '',
  };
}
