import { createRoute } from '@tanstack/react-router';
import { recordGuard } from '~/runtime/routes/record-guard';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import { AppTransactionsAccountingVouchersVoucherIdRoute } from '../voucher/route';

export const AppTransactionsAccountingVouchersVoucherIdEditRoute = createRoute({
  getParentRoute: () => AppTransactionsAccountingVouchersVoucherIdRoute,
  path: '/edit',
  ...recordGuard('voucherId'),
  ...screenSearch(parseDraftSearch),
});
