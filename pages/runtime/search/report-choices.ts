import { searchMarks } from './marks';
import { type RawSearch, searchList, searchText } from './search-readers';
import { formatSortSpec, parseSortSpec } from './sort-keys';

/** What every report keeps in its address, whatever its own filters are. */
export interface ReportSearchCommon {
  /** The text that was typed into Find. */
  q: string;
  sort: string;
  /** Keys of the columns that the user hid. */
  hide: string[];
  /** Ids of the marked rows. */
  sel: string[];
  /** Ids of the folded groups. */
  fold: string[];
  /** Id of the row that the cursor stands on. */
  at: string;
}

export const reportSearchDefaults: ReportSearchCommon = {
  q: '',
  sort: '',
  hide: [],
  sel: [],
  fold: [],
  at: '',
};

/** Reads these choices. Without a sort of its own, a report keeps the order in which its lines come. */
export function parseReportSearch(
  search: RawSearch,
  sortable: readonly string[],
  hideable: readonly string[] = [],
  firstSort = '',
): ReportSearchCommon {
  const hidden = searchList(search.hide);
  return {
    q: searchText(search.q),
    sort: formatSortSpec(parseSortSpec(search.sort, sortable)) || firstSort,
    hide: hideable.filter(key => hidden.includes(key)),
    sel: searchMarks(search.sel),
    fold: searchMarks(search.fold),
    at: searchText(search.at),
  };
}
