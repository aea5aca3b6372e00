import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseStockStatementSearch } from '../stock-statement-search';

export const AppReportsStockReportsStockStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/stock-statement',
  ...screenSearch(parseStockStatementSearch),
});
