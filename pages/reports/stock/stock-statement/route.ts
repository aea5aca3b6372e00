/*
 * Registers the addresses of the two stock statements under the app's route. Each gives
 * screenSearch its own parser, and the matching screen passes the same parser to useSearchPatch,
 * so the two have to be changed together.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseGroupStatementSearch, parseStockStatementSearch } from '../stock-statement-search';

export const AppReportsStockReportsStockStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/stock-statement',
  ...screenSearch(parseStockStatementSearch),
});

export const AppReportsStockReportsGroupStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/group-statement',
  ...screenSearch(parseGroupStatementSearch),
});
