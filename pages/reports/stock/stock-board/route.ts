/*
 * Defines the address of the stock board and how its search is read into typed choices. The lists
 * of orders and sort keys serve both the types or the parser here and the model, so an order added
 * here also needs its entry in the model's groupings.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchDate,
  searchFlag,
  searchList,
} from '~/runtime/search/search-readers';
import { type StockNegative, stockNegativeOptions } from '../stock-choices';

export const stockBoardOrders = [
  { value: 'alphabetical', label: 'Alphabetical' },
  { value: 'company', label: 'Company wise' },
  { value: 'technical', label: 'Technical wise' },
] as const;

export type StockBoardOrder = (typeof stockBoardOrders)[number]['value'];

export const stockBoardSortKeys = ['item', 'manufacturer', 'technical', 'opening', 'bulk', 'mrp'] as const;
/**
 * The columns item and opening aren't in this list, while serial can be hidden but not sorted by.
 */
export const stockBoardHideable = ['serial', 'manufacturer', 'technical', 'bulk', 'mrp'] as const;

export interface StockBoardSearch extends ReportSearchCommon {
  /**
   * Undefined when the address has no date; the screen then leaves the day to useReportDate.
   */
  as_on: string | undefined;
  order: StockBoardOrder;
  /** The ids of categories. */
  categories: string[];
  /** The names of item companies; technical names follow. */
  mfr: string[];
  tech: string[];
  /** Shows one line for each technical name. */
  summary: boolean;
  zero: boolean;
  negative: StockNegative;
}

export function parseStockBoardSearch(search: RawSearch): StockBoardSearch {
  // Read before the rest because summary depends on it: a summary exists only in the technical
  // order, so an address with company and summary set still lists single items.
  const order = searchChoice(search.order, stockBoardOrders, 'alphabetical');
  return {
    ...parseReportSearch(search, stockBoardSortKeys, stockBoardHideable, 'item'),
    as_on: searchDate(search.as_on),
    order,
    categories: searchList(search.categories),
    mfr: searchList(search.mfr),
    tech: searchList(search.tech),
    summary: order === 'technical' && searchFlag(search.summary, false),
    zero: searchFlag(search.zero, false),
    negative: searchChoice(search.negative, stockNegativeOptions, 'show'),
  };
}

/**
 * The screen reads its choices through this route and patches them with the same parser, so both
 * follow the same defaults.
 */
export const AppReportsStockReportsStockBoardRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/stock-board',
  ...screenSearch(parseStockBoardSearch),
});
