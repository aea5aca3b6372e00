/*
 * Builds the part of the route tree that deals with bills, notes and vouchers, for `screenRoutes`
 * to spread. Unlike a plain list of pages it has some depth: a voucher and an invoice each have a
 * parent route that holds an index page and an edit page. `screen` returns the route it was given,
 * which is why its result can go straight into `addChildren`. The remaining pages stand side by
 * side, some with imported routes and some made from a path by `screenAt`, and their code is
 * loaded on demand.
 */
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
import {
  AppTransactionsNotesNewRoute,
  AppTransactionsOtherPurchasesNewRoute,
} from '~/bills/note-entry/route';
import { AppTransactionsDraftsRoute } from '~/vouchers/drafts/route';
import { AppTransactionsAccountingIssuedChequesRoute } from '~/vouchers/issued-cheques/route';
import { AppTransactionsAccountingVouchersEntryVoucherEntryIdRoute } from '~/vouchers/posting/route';
import { AppTransactionsAccountingVouchersIndexRoute } from '~/vouchers/register/route';
import {
  AppTransactionsAccountingVouchersVoucherIdIndexRoute,
  AppTransactionsAccountingVouchersVoucherIdRoute,
} from '~/vouchers/voucher/route';
import {
  AppTransactionsAccountingNewRoute,
  AppTransactionsAccountingVouchersVoucherIdEditRoute,
} from '~/vouchers/voucher-entry/route';
import { screen, screenAt } from './screen';

/**
 * Both children of a parent belong in one `addChildren` call, because a second call would replace
 * the first set. The two parents get no component here; in the router, a route without one simply
 * renders the child that matches. The voucher entry route from `posting/route` is also listed as
 * it comes, with no page attached at this point. Folder names need care: the altered invoices
 * index takes its route from `bill-register` but its page from `altered-bills`, while a single
 * altered invoice uses `altered-bill` for both.
 */
export const transactionScreens = [
  AppTransactionsAccountingVouchersVoucherIdRoute.addChildren([
    screen(AppTransactionsAccountingVouchersVoucherIdIndexRoute, () => import('~/vouchers/voucher/screen')),
    screen(
      AppTransactionsAccountingVouchersVoucherIdEditRoute,
      () => import('~/vouchers/voucher-entry/edit-screen'),
    ),
  ]),
  screen(AppTransactionsAccountingNewRoute, () => import('~/vouchers/voucher-entry/new-screen')),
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
  screen(AppTransactionsNotesNewRoute, () => import('~/bills/note-entry/new-note-screen')),
  screen(AppTransactionsOtherPurchasesNewRoute, () => import('~/bills/note-entry/other-purchase-screen')),
  screenAt('/transactions/', () => import('~/frame/transactions/screen')),
  screenAt('/transactions/accounting/', () => import('~/vouchers/payments-and-receipts/screen')),
  screen(AppTransactionsAccountingIssuedChequesRoute, () => import('~/vouchers/issued-cheques/screen')),
  screen(AppTransactionsAccountingVouchersIndexRoute, () => import('~/vouchers/register/screen')),
  screenAt('/transactions/invoice-inward/photos', () => import('~/bills/photo-bill/screen')),
  screenAt('/transactions/quick-bill/', () => import('~/bills/quick-bill/screen')),
  screenAt('/transactions/quick-bill/setup', () => import('~/bills/quick-bill-setup/screen')),
] as const;
