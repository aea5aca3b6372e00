import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { type RawSearch, searchString } from '~/runtime/search/search-readers';

/** What the lists of stock entries keep in their addresses. */
export interface StockEntriesSearch extends PeriodSearch {
  product: string;
  q: string;
  at: string;
}

export const stockEntriesSearchDefaults = { product: '', q: '', at: '' };

export function parseStockEntriesSearch(search: RawSearch): StockEntriesSearch {
  return {
    ...parsePeriodSearch(search),
    product: searchString(search.product),
    q: searchString(search.q),
    at: searchString(search.at),
  };
}
