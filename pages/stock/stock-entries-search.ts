/*
 * Builds the typed search of an address by merging what the report parser and the period parser
 * return, then adding `product`, which is spread last and so wins over a field of that name.
 */
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchString } from '~/runtime/search/search-readers';

/** What the registers of stock entries keep in their addresses. */
export interface StockEntriesSearch extends ReportSearchCommon, PeriodSearch {
  product: string;
}

export function parseStockEntriesSearch(search: RawSearch): StockEntriesSearch {
  return {
    ...parseReportSearch(search, []),
    ...parsePeriodSearch(search),
    product: searchString(search.product),
  };
}
