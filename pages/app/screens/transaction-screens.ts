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
import {
  AppTransactionsAlteredInvoicesIndexRoute,
  AppTransactionsInvoicesIndexRoute,
} from '~/bills/bill-register/route';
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
  screen(AppTransactionsAlteredInvoicesIndexRoute, () => import('~/bills/altered-bills/screen')),
  screen(AppTransactionsAlteredInvoicesInvoiceIdRoute, () => import('~/bills/altered-bill/screen')),
  screen(AppTransactionsDraftsRoute, () => import('~/vouchers/drafts/screen')),
  screen(AppTransactionsInvoiceInwardNewRoute, () => import('~/bills/bill-entry/purchase-screen')),
  screen(AppTransactionsInvoiceOutwardNewRoute, () => import('~/bills/bill-entry/sale-screen')),
  screen(
    AppTransactionsInvoiceOutwardNewMultiMultiKeyRoute,
    () => import('~/bills/bill-entry/multi-book-screen'),
  ),
  screen(AppTransactionsInvoicesIndexRoute, () => import('~/bills/bill-register/screen')),
  AppTransactionsInvoicesInvoiceIdRoute.addChildren([
    screen(AppTransactionsInvoicesInvoiceIdIndexRoute, () => import('~/bills/bill/screen')),
    screen(AppTransactionsInvoicesInvoiceIdEditRoute, () => import('~/bills/bill-entry/edit-screen')),
  ]),
  screenAt('/transactions/', () => import('~/frame/transactions/screen')),
  screenToCome('/transactions/accounting/'),
  screenToCome('/transactions/accounting/issued-cheques'),
  screenToCome('/transactions/accounting/new'),
  screenToCome('/transactions/accounting/vouchers/'),
  screenToCome('/transactions/invoice-inward/photos'),
  screenToCome('/transactions/notes/new'),
  screenToCome('/transactions/other-purchases/new'),
  screenToCome('/transactions/quick-bill/'),
  screenToCome('/transactions/quick-bill/setup'),
] as const;
