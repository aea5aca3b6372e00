/*
 * Sets up the routes of the three registers beneath AppRoute. They share one way of reading the
 * search, told by the kind, so choices that a register doesn't have are set to their defaults
 * before its screen sees them.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseRegisterSearch, type RegisterKind } from './search';

export const AppReportsSpecialReportsSalesRegisterRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/sales-register',
  ...searchOf('sales'),
});

export const AppReportsSpecialReportsPurchaseRegisterRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/purchase-register',
  ...searchOf('purchases'),
});

export const AppReportsSpecialReportsRepresentativeSalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/representative-sales',
  ...searchOf('representative'),
});

/**
 * A function declaration is hoisted, so the constants above can call this while the module loads;
 * as a const arrow function it would not be ready yet.
 */
function searchOf(kind: RegisterKind) {
  return screenSearch(search => parseRegisterSearch(kind, search));
}
