import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { recordGuard } from '~/runtime/routes/record-guard';

export const AppTransactionsAlteredInvoicesInvoiceIdRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/transactions/altered-invoices/$invoiceId',
  ...recordGuard('invoiceId'),
});
