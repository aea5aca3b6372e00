import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchDate,
  searchList,
  searchText,
} from '~/runtime/search/search-readers';

export const closingStockReports = [
  { value: 'normal', label: 'Normal' },
  { value: 'gst', label: 'GST rate wise' },
  { value: 'cost', label: 'Cost (all items)' },
] as const;

export const closingStockTaxOptions = [
  { value: 'inclusive', label: 'Inclusive' },
  { value: 'exclusive', label: 'Exclusive' },
] as const;

export type ClosingStockTax = (typeof closingStockTaxOptions)[number]['value'];

export const closingStockSortKeys = ['item', 'manufacturer', 'gst', 'quantity', 'rate', 'value'] as const;
export const closingStockHideable = ['serial', 'manufacturer', 'category', 'gst', 'rate', 'layers'] as const;

/** The choices that the statement and the valuation have in common. */
export interface ClosingStockChoices extends ReportSearchCommon {
  /** The names of categories. */
  categories: string[];
  mfr: string[];
  zero: boolean;
}

export interface ClosingStockSearch extends ClosingStockChoices {
  as_on: string | undefined;
  report: (typeof closingStockReports)[number]['value'];
  tax: ClosingStockTax;
  /** A GST rate in percent; empty for all. */
  gst: string;
}

export interface ClosingStockValuationSearch extends ClosingStockChoices {
  as_on_date: string | undefined;
  tax_mode: ClosingStockTax;
}

export function parseClosingStockSearch(search: RawSearch): ClosingStockSearch {
  return {
    ...parseChoices(search),
    as_on: searchDate(search.as_on),
    report: searchChoice(search.report, closingStockReports, 'normal'),
    tax: parseTax(search),
    gst: searchRate(search.gst),
  };
}

export function parseClosingStockValuationSearch(search: RawSearch): ClosingStockValuationSearch {
  return {
    ...parseChoices(search),
    as_on_date: searchDate(search.as_on_date),
    tax_mode: parseTax(search),
  };
}

function parseChoices(search: RawSearch): ClosingStockChoices {
  return {
    ...parseReportSearch(search, closingStockSortKeys, closingStockHideable, 'item'),
    categories: searchList(search.categories),
    mfr: searchList(search.mfr),
    zero: search.zero === true || search.zero === 'true',
  };
}

/** A rate as a text; empty for what isn't one, or not yet: "2." */
export function searchRate(value: unknown): string {
  const text = searchText(value);
  return /^\d+(\.\d+)?$/.test(text) ? text : '';
}

/** The tax in the address. Final accounts have another name for it, which their links carry. */
function parseTax({ tax, tax_mode }: RawSearch): ClosingStockTax {
  return tax === 'exclusive' || tax_mode === 'exclusive' ? 'exclusive' : 'inclusive';
}
