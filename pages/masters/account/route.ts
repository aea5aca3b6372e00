import { createRoute, Outlet } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { recordGuard } from '~/runtime/routes/record-guard';

/** Everything below one account's address; it draws nothing itself. */
export const AppAccountsAccountIdRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/accounts/$accountId',
  component: Outlet,
});

export const AppAccountsAccountIdIndexRoute = createRoute({
  getParentRoute: () => AppAccountsAccountIdRoute,
  path: '/',
  ...recordGuard('accountId'),
});
