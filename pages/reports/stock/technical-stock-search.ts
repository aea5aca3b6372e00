import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchFlag, searchList, searchText } from '~/runtime/search/search-readers';

/** What reports on a category's items by technical name keep in their addresses. */
export interface TechnicalStockSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category; such a report is always about one. */
  category: string;
  /** Technical names. */
  tech: string[];
  /** Lists items without stock or movement, too. */
  zero: boolean;
}

export function parseTechnicalStockSearch(
  search: RawSearch,
  sortable: readonly string[],
  hideable: readonly string[],
): TechnicalStockSearch {
  return {
    ...parseReportSearch(search, sortable, hideable),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    tech: searchList(search.tech),
    zero: searchFlag(search.zero, false),
  };
}
