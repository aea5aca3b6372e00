/*
 * Holds the choices of the daily stock report and reads them from the raw search. The lists of
 * columns and orders are constants from which the types are derived, so the parser, the column
 * table and the fields on the screen work from the same names. The route and the screen's search
 * patch both use parseDailyStockSearch.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { askFirst } from '~/runtime/routes/ask-first';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchText } from '~/runtime/search/search-readers';
import { firstCategoryQueries } from '~/stock/stock-queries';

/**
 * The type ColumnKey takes its names from here; item and the stock figures are not in the list, so
 * they cannot be hidden.
 */
export const dailyStockOptionalColumns = [
  'serial',
  'reference',
  'party',
  'batch',
  'mfg',
  'exp',
  'mrp',
] as const;

export const dailyStockOrderOptions = [
  { value: 'alphabetical', label: 'Alphabetical' },
  { value: 'company', label: 'Company wise' },
] as const;

export interface DailyStockSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  order: (typeof dailyStockOrderOptions)[number]['value'];
  /** The name of an item company; only in the order of companies. */
  company: string;
}

export function parseDailyStockSearch(search: RawSearch): DailyStockSearch {
  // Read before the rest because the company depends on it: a company left in the search is
  // dropped when the order is alphabetical, and the query then carries none.
  const order = searchChoice(search.order, dailyStockOrderOptions, 'alphabetical');
  // The empty list stands for the sort keys, as the lines keep the order of the answer.
  return {
    ...parseReportSearch(search, [], dailyStockOptionalColumns),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    order,
    company: order === 'company' ? searchText(search.company) : '',
  };
}

export const AppReportsSpecialReportsDailyStockStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/daily-stock-statement',
  loader: askFirst(...firstCategoryQueries),
  ...screenSearch(parseDailyStockSearch),
});
