/*
 * Ties five addresses under the app route to one search parser, each with its own statement kind.
 * The screen parses changed searches with the kind its component hands over, so a route and its
 * component must name the same kind.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import {
  type BillLineStatementKind,
  movementKind,
  purchaseReturnsStatementKind,
  purchaseStatementKind,
  salesReturnsStatementKind,
  salesStatementKind,
} from './kinds';
import { parseBillLineStatementSearch } from './search';

export const AppReportsStockReportsSalesStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/sales-statement',
  ...searchOf(salesStatementKind),
});

export const AppReportsStockReportsPurchaseStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/purchase-statement',
  ...searchOf(purchaseStatementKind),
});

export const AppReportsStockReportsSalesReturnsStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/sales-returns-statement',
  ...searchOf(salesReturnsStatementKind),
});

export const AppReportsStockReportsPurchaseReturnsStatementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/purchase-returns-statement',
  ...searchOf(purchaseReturnsStatementKind),
});

export const AppReportsStockReportsAccountWiseStockMovementRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/account-wise-stock-movement',
  ...searchOf(movementKind),
});

/**
 * Called by the routes above while the module loads, which works because function declarations are
 * hoisted; an arrow function in a const down here would throw. The closure hands the kind to the
 * parser along with the raw search.
 */
function searchOf(kind: BillLineStatementKind) {
  return screenSearch(search => parseBillLineStatementSearch(kind, search));
}
