import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchList, searchText } from '~/runtime/search/search-readers';

/** What the price list and the product list keep in their addresses. */
export interface ItemListSearch extends ReportSearchCommon {
  category: string;
  /** The names of item companies. */
  company: string[];
  /** The ids of stock groups. */
  group: string[];
}

export function parseItemListSearch(
  search: RawSearch,
  sortable: readonly string[],
  hideable: readonly string[],
): ItemListSearch {
  return {
    ...parseReportSearch(search, sortable, hideable),
    category: searchText(search.category),
    company: searchList(search.company),
    group: searchList(search.group),
  };
}
