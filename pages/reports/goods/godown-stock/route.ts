/*
 * Gives the godown stock board its address and reads its choices: the date, the godown, the
 * category and those common to reports. The parser also serves the screen when it patches the
 * search.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchDate, searchText } from '~/runtime/search/search-readers';

export interface GodownStockSearch extends ReportSearchCommon {
  /**
   * Undefined when the search gives no date; the screen then takes the day from its report period.
   */
  as_on_date: string | undefined;
  /** A godown's id; empty for all. */
  location: string;
  category_id: string;
}

/**
 * The common parser is given no sort keys, so the sort is read again as plain text. That line has
 * to stay below the spread, or the common reading would replace it.
 */
export function parseGodownStockSearch(search: RawSearch): GodownStockSearch {
  return {
    ...parseReportSearch(search, []),
    // The books say what the list can be sorted by.
    sort: searchText(search.sort),
    as_on_date: searchDate(search.as_on_date),
    location: searchText(search.location),
    category_id: searchText(search.category_id),
  };
}

export const AppReportsStockReportsGodownStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/godown-stock',
  ...screenSearch(parseGodownStockSearch),
});
