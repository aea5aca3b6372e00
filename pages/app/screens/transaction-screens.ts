import { AppTransactionsAlteredInvoicesInvoiceIdRoute } from '~/bills/altered-bill/route';
import {
  AppTransactionsInvoicesInvoiceIdIndexRoute,
  AppTransactionsInvoicesInvoiceIdRoute,
} from '~/bills/bill/route';
import {
  AppTransactionsInvoiceInwardNewRoute,
  AppTransactionsInvoiceOutwardNewMultiMultiKeyRoute,
  AppTransactionsInvoiceOutwardNewRoute,
  AppTransactionsInvoicesInvoiceIdEditRoute,
} from '~/bills/bill-entry/route';
import { AppTransactionsDraftsRoute } from '~/vouchers/drafts/route';
import { AppTransactionsAccountingVouchersEntryVoucherEntryIdRoute } from '~/vouchers/posting/route';
import {
  AppTransactionsAccountingVouchersVoucherIdIndexRoute,
  AppTransactionsAccountingVouchersVoucherIdRoute,
} from '~/vouchers/voucher/route';
import { AppTransactionsAccountingVouchersVoucherIdEditRoute } from '~/vouchers/voucher-entry/route';
import { screen, screenAt, screenToCome } from './screen';

export const transactionScreens = [
  AppTransactionsAccountingVouchersVoucherIdRoute.addChildren([
    AppTransactionsAccountingVouchersVoucherIdIndexRoute,
    AppTransactionsAccountingVouchersVoucherIdEditRoute,
  ]),
  AppTransactionsAccountingVouchersEntryVoucherEntryIdRoute,
  AppTransactionsAlteredInvoicesInvoiceIdRoute,
  screen(AppTransactionsDraftsRoute, () => import('~/vouchers/drafts/screen')),
  AppTransactionsInvoiceInwardNewRoute,
  AppTransactionsInvoiceOutwardNewRoute,
  AppTransactionsInvoiceOutwardNewMultiMultiKeyRoute,
  AppTransactionsInvoicesInvoiceIdRoute.addChildren([
    AppTransactionsInvoicesInvoiceIdIndexRoute,
    AppTransactionsInvoicesInvoiceIdEditRoute,
  ]),
  screenAt('/transactions/', () => import('~/frame/transactions/screen')),
  screenToCome('/transactions/accounting/'),
  screenToCome('/transactions/accounting/issued-cheques'),
  screenToCome('/transactions/accounting/new'),
  screenToCome('/transactions/accounting/vouchers/'),
  screenToCome('/transactions/altered-invoices/'),
  screenToCome('/transactions/invoice-inward/photos'),
  screenToCome('/transactions/invoices/'),
  screenToCome('/transactions/notes/new'),
  screenToCome('/transactions/other-purchases/new'),
  screenToCome('/transactions/quick-bill/'),
  screenToCome('/transactions/quick-bill/setup'),
] as const;
