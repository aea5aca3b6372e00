import { createRoute, notFound, redirect } from '@tanstack/react-router';
import { passRegisterOn } from '~/runtime/navigation/register-return';
import { AppRoute } from '~/runtime/routes/app-route';
import { recordGuard } from '~/runtime/routes/record-guard';

/** The address of a posting, as seen in a ledger, which leads to the voucher that holds it. */
export const AppTransactionsAccountingVouchersEntryVoucherEntryIdRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/accounting/vouchers/entry/$voucherEntryId',
  ...recordGuard('voucherEntryId'),
  loader: async ({ params }) => {
    const { voucherOfPosting } = await import('./voucher-of-posting');
    const voucherId = await voucherOfPosting(params.voucherEntryId);
    if (!voucherId) throw notFound();
    passRegisterOn(params.voucherEntryId, voucherId);
    throw redirect({ to: '/transactions/accounting/vouchers/$voucherId', params: { voucherId } });
  },
});
