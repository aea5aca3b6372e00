import { createRoute, Outlet } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { recordGuard } from '~/runtime/routes/record-guard';

/** Everything below one saved bill's address; it draws nothing itself. */
export const AppTransactionsInvoicesInvoiceIdRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/invoices/$invoiceId',
  component: Outlet,
});

export const AppTransactionsInvoicesInvoiceIdIndexRoute = createRoute({
  getParentRoute: () => AppTransactionsInvoicesInvoiceIdRoute,
  path: '/',
  ...recordGuard('invoiceId'),
});
