/*
 * Binds the address of the stock adjustments screen to its search choices, which are parsed as for
 * other stock entries.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseStockEntriesSearch } from '../stock-entries-search';

export const AppStockAdjustmentsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/stock/adjustments',
  ...screenSearch(parseStockEntriesSearch),
});
