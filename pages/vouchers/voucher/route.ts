import { createRoute, Outlet } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { recordGuard } from '~/runtime/routes/record-guard';

/** Everything below one saved voucher's address; it draws nothing itself. */
export const AppTransactionsAccountingVouchersVoucherIdRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/accounting/vouchers/$voucherId',
  component: Outlet,
});

export const AppTransactionsAccountingVouchersVoucherIdIndexRoute = createRoute({
  getParentRoute: () => AppTransactionsAccountingVouchersVoucherIdRoute,
  path: '/',
  ...recordGuard('voucherId'),
});
