/*
 * Defines the address of the source statement and the choices it keeps there. The parser turns the
 * raw search into a complete set of choices, and the route runs it through screenSearch. The key
 * lists and the views are constants from which both the parser and the types draw, and the screen
 * hands the same lists to its table.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag, searchText } from '~/runtime/search/search-readers';

const sourceStatementFigureKeys = ['opening', 'inward', 'total', 'outward', 'closing'] as const;
/**
 * The item can be sorted by but not hidden, the serial number hidden but not sorted by; the
 * figures allow both.
 */
export const sourceStatementSortKeys = ['item', ...sourceStatementFigureKeys] as const;
export const sourceStatementHideable = ['serial', ...sourceStatementFigureKeys] as const;

export const sourceStatementViews = [
  { value: 'statement', label: 'Statement' },
  { value: 'receipts', label: 'Receipts' },
] as const;

export interface SourceStatementSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  /** The name of whoever asked for the statement. */
  to: string;
  /** The receipts are printed after the statement. */
  receipts: boolean;
  /**
   * Derived from the list of views, so a view added there widens this type as well.
   */
  view: (typeof sourceStatementViews)[number]['value'];
}

export function parseSourceStatementSearch(search: RawSearch): SourceStatementSearch {
  // Receipts fall back to true and the view to 'statement', so a bare address opens the statement
  // with its receipts set to print. Properties after the spreads win over any of the same name in
  // them.
  return {
    ...parseReportSearch(search, sourceStatementSortKeys, sourceStatementHideable),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    to: searchText(search.to),
    receipts: searchFlag(search.receipts, true),
    view: searchChoice(search.view, sourceStatementViews, 'statement'),
  };
}

export const AppReportsStockReportsStockWithSourceRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/stock-with-source',
  ...screenSearch(parseSourceStatementSearch),
});
