/*
 * Holds the choices of the department stock report: its sort keys, the columns that can be hidden
 * and the parser of its search. The key lists are built from two shared parts, which keeps sorting
 * and hiding in step when a column is added.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchFlag, searchText } from '~/runtime/search/search-readers';

const departmentStockFigureKeys = ['opening', 'inward', 'total', 'outward', 'closing'] as const;
const TEXT_KEYS = ['technical', 'manufacturer', 'packing'] as const;
/**
 * The trade name can be sorted by but is missing from the hideable keys; the serial number is the
 * reverse.
 */
export const departmentStockSortKeys = ['item', ...TEXT_KEYS, ...departmentStockFigureKeys] as const;
export const departmentStockHideable = ['serial', ...TEXT_KEYS, ...departmentStockFigureKeys] as const;

export interface DepartmentStockSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  /** Shows only the closing stock, of the items that have any. */
  summary: boolean;
  /** Lists items without stock or movement, too. */
  zero: boolean;
}

/**
 * Both flags are off unless the search sets them, so the plain address lists the full columns
 * without the items at zero.
 */
export function parseDepartmentStockSearch(search: RawSearch): DepartmentStockSearch {
  return {
    ...parseReportSearch(search, departmentStockSortKeys, departmentStockHideable),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    summary: searchFlag(search.summary, false),
    zero: searchFlag(search.zero, false),
  };
}

export const AppReportsStockReportsDepartmentStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/department-stock',
  ...screenSearch(parseDepartmentStockSearch),
});
