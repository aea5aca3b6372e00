/*
 * Defines the address of the daily movement page and the choices it carries. The parser turns a
 * raw search into a complete set of choices, which the screen, the view and the columns then read
 * without checking again. The lists of units and columns here also serve the fields of the screen.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchFlag, searchText } from '~/runtime/search/search-readers';
import {
  type StockNegative,
  stockFigureKeys,
  stockNegativeOptions,
  stockUnitOptions,
} from '../stock-choices';
import { stockGroupOptions, stockStatementSortKeys } from '../stock-statement-search';

/**
 * The key type of the columns is derived from this list, so a name added here needs a column as
 * well.
 */
export const dailyMovementHideable = ['page', ...stockFigureKeys, 'technical'] as const;

/** The units to choose from, without quintals, in which nobody counts a day's goods. */
export const dailyMovementUnits = stockUnitOptions.filter(unit => unit.value !== 'quintals');

export interface DailyMovementSearch extends ReportSearchCommon, PeriodSearch {
  /** The id of a category. */
  category: string;
  /**
   * The empty value stands for a list without groups.
   */
  group: (typeof stockGroupOptions)[number]['value'];
  /** Returns have columns of their own. */
  returns: boolean;
  unit: (typeof dailyMovementUnits)[number]['value'];
  negative: StockNegative;
  /** Under each item stands who brought its goods. */
  sources: boolean;
}

export function parseDailyMovementSearch(search: RawSearch): DailyMovementSearch {
  // An empty search gives the units of the items, no groups and the sources shown. Quintals in an
  // address isn't among the units passed here, so it isn't taken over.
  return {
    ...parseReportSearch(search, stockStatementSortKeys, dailyMovementHideable, 'item'),
    ...parsePeriodSearch(search),
    category: searchText(search.category),
    group: searchChoice(search.group, stockGroupOptions, ''),
    returns: searchFlag(search.returns, false),
    unit: searchChoice(search.unit, dailyMovementUnits, 'units'),
    negative: searchChoice(search.negative, stockNegativeOptions, 'show'),
    sources: searchFlag(search.sources, true),
  };
}

export const AppReportsStockReportsDailyMovementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/daily-movement',
  ...screenSearch(parseDailyMovementSearch),
});
