import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchFlag,
  searchList,
  searchText,
} from '~/runtime/search/search-readers';

export const techStockFigureKeys = [
  'opening',
  'inward',
  'total',
  'dealer',
  'cash',
  'outward',
  'closing',
  'cumulative',
] as const;
export const techStockSortKeys = ['item', 'technical', ...techStockFigureKeys] as const;
export const techStockHideable = ['serial', 'technical', ...techStockFigureKeys] as const;

export const techStockViews = [
  { value: 'item', label: 'Item wise' },
  { value: 'company', label: 'Company wise' },
] as const;

export interface TechStockSearch extends ReportSearchCommon, PeriodSearch {
  /** Its id. */
  category: string;
  /** Technical names. */
  tech: string[];
  view: (typeof techStockViews)[number]['value'];
  /** Also items without stock or movement. */
  zero: boolean;
}

export function parseTechStockSearch(search: RawSearch): TechStockSearch {
  return {
    ...parseReportSearch(search, techStockSortKeys, techStockHideable),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    tech: searchList(search.tech),
    view: searchChoice(search.view, techStockViews, 'item'),
    zero: searchFlag(search.zero, false),
  };
}

export const AppReportsStockReportsTechStockStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/tech-stock-statement',
  ...screenSearch(parseTechStockSearch),
});
