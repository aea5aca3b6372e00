/*
 * Defines the choices of the stock transaction reports and reads them from a page address. Each
 * report has a `StockTransactionChoices` that limits its types, views and hideable columns, and
 * `parseStockTransactionSearch` turns any raw search into a full one within those limits. Routes
 * use it for what the address holds, and the screen for changes and for defaults.
 */
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';

export const stockTransactionTypes = [
  { value: 'SIN', label: 'Sales' },
  { value: 'PIN', label: 'Purchases' },
  { value: 'SR', label: 'Sales returns' },
  { value: 'PR', label: 'Purchase returns' },
] as const;

/**
 * Taken from the list above, so a type added there is allowed here too.
 */
export type StockTransactionType = (typeof stockTransactionTypes)[number]['value'];

export const batchSalesViews = [
  { value: 'village', label: 'Village wise' },
  { value: 'customer', label: 'Customer wise' },
] as const;

export const dealerViews = [
  { value: 'summary', label: 'Summary' },
  { value: 'detail', label: 'Detailed' },
] as const;

export const saleAraFormats = [
  { value: '', label: 'Standard' },
  { value: 'specialist', label: 'Invoice category' },
] as const;

export const saleAraHideable = ['party'] as const;
const rateVerificationHideable = ['party', 'difference'] as const;

export interface StockTransactionSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  category: string;
  type: StockTransactionType;
  item: string;
  /** The name of the item, shown until the items are loaded. */
  item_name: string;
  /** The name of the company. */
  company: string;
  /** The number of a batch; a single space stands for stock without one. */
  batch: string;
  /**
   * One of the report's own `views`, or '' where it has none.
   */
  view: string;
}

/** The choices that a report's address may hold; the first of each is what it opens with. */
export interface StockTransactionChoices {
  /**
   * The order matters: the first type is the fallback, so a report listing PIN first opens on
   * purchases.
   */
  types: readonly StockTransactionType[];
  views?: readonly { value: string }[];
  hideable?: readonly string[];
}

/**
 * Never rejects a type or view; an unknown one falls back to the first allowed. With
 * `dealerChoices`, SR becomes PIN and a view of "x" becomes "summary". Without views the view is
 * '', and SIN stands in should a report list no types.
 */
export function parseStockTransactionSearch(
  { types, views = [], hideable = [] }: StockTransactionChoices,
  search: RawSearch,
): StockTransactionSearch {
  return {
    ...parseReportSearch(search, [], hideable),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(search),
    category: searchText(search.category),
    type: types.find(type => type === search.type) ?? types[0] ?? 'SIN',
    item: searchText(search.item),
    item_name: searchText(search.item_name),
    company: searchText(search.company),
    batch: searchText(search.batch),
    view: (views.find(({ value }) => value === search.view) ?? views[0])?.value ?? '',
  };
}

/**
 * With a single type, whatever type the address names is read as SIN.
 */
export const batchSalesChoices: StockTransactionChoices = { types: ['SIN'], views: batchSalesViews };
export const dealerChoices: StockTransactionChoices = { types: ['PIN', 'SIN'], views: dealerViews };
export const rateVerificationChoices: StockTransactionChoices = {
  types: ['PIN', 'SIN'],
  hideable: rateVerificationHideable,
};
export const saleAraChoices: StockTransactionChoices = {
  types: ['SIN', 'PIN', 'SR', 'PR'],
  views: saleAraFormats,
  hideable: saleAraHideable,
};
