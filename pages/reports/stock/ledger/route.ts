/*
 * Registers the stock ledger's address under the app route and leaves the reading of its search
 * parameters to parseStockLedgerSearch.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseStockLedgerSearch } from '../stock-ledger-search';

export const AppReportsStockReportsLedgerRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/ledger',
  ...screenSearch(parseStockLedgerSearch),
});
