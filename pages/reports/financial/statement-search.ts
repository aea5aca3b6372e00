import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';

/** A statement stands as a whole: nothing in it is searched for, sorted or marked. */
export function parseStatementSearch(
  { hide, fold, at }: RawSearch,
  hideable: readonly string[] = [],
): ReportSearchCommon {
  return parseReportSearch({ hide, fold, at }, [], hideable);
}
