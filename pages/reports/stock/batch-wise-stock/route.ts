/*
 * Declares the address of the batch list and reads its raw search into typed choices. The route
 * runs the parser on the address, and the screen hands the same parser to its patch function, so
 * both follow one set of rules. The sort keys are shared with the model, the screen and the type
 * of the column table.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  optionalNumber,
  type RawSearch,
  searchChoice,
  searchDateText,
  searchText,
} from '~/runtime/search/search-readers';
import { type StockNegative, stockNegativeOptions } from '../stock-choices';

export const batchWiseSortKeys = ['item', 'batch', 'mfg', 'exp', 'quantity'] as const;

export interface BatchWiseStockSearch extends ReportSearchCommon {
  /** The id of a category. */
  category: string;
  /** The first date of expiry; either end may be open. */
  exp_from: string;
  exp_to: string;
  negative: StockNegative;
  /** The least closing stock; without a number there is no bound. */
  min: number | undefined;
  /**
   * Inclusive, like `min`; nothing here checks that it is the larger of the two.
   */
  max: number | undefined;
}

/**
 * Adds this report's own choices to the common ones. `item` is handed over as the first sort and
 * `hide` as the default for batches below zero.
 */
export function parseBatchWiseStockSearch(search: RawSearch): BatchWiseStockSearch {
  return {
    ...parseReportSearch(search, batchWiseSortKeys, [], 'item'),
    category: searchText(search.category),
    exp_from: searchDateText(search.exp_from),
    exp_to: searchDateText(search.exp_to),
    negative: searchChoice(search.negative, stockNegativeOptions, 'hide'),
    min: optionalNumber(search.min),
    max: optionalNumber(search.max),
  };
}

export const AppReportsStockReportsBatchWiseStockRoute = createRoute({
  // A function, so that the parent is looked up when the router asks for it and not while the
  // modules are still loading.
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/batch-wise-stock',
  ...screenSearch(parseBatchWiseStockSearch),
});
