/*
 * Puts the two closing stock pages under the app's route, each with its own search parser. The
 * statement keeps its date and tax as as_on and tax, the valuation as as_on_date and tax_mode, so
 * the parsers can't be swapped.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseClosingStockSearch, parseClosingStockValuationSearch } from './search';

export const AppReportsStockReportsClosingStockStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/closing-stock-statement',
  ...screenSearch(parseClosingStockSearch),
});

/** The valuation, to which trading account and balance sheet lead. */
export const AppReportsStockReportsClosingStockValuationRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/closing-stock-valuation',
  ...screenSearch(parseClosingStockValuationSearch),
});
