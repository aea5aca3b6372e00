import { AppReportsSpecialReportsPendingDeliveryNotesRoute } from '~/reports/goods/pending-delivery-notes/route';
import { AppReportsSpecialReportsRateDifferenceRoute } from '~/reports/goods/rate-difference/route';
import { AppReportsSpecialReportsAccountConfirmationRoute } from '~/reports/ledgers/account-confirmation/route';
import { AppReportsSpecialReportsAccountSummaryRoute } from '~/reports/ledgers/account-summary/route';
import { AppReportsSpecialReportsCustomerListRoute } from '~/reports/ledgers/customer-list/route';
import { screen, screenToCome } from './screen';

export const specialReportScreens = [
  screen(
    AppReportsSpecialReportsAccountConfirmationRoute,
    () => import('~/reports/ledgers/account-confirmation/screen'),
  ),
  screen(
    AppReportsSpecialReportsAccountSummaryRoute,
    () => import('~/reports/ledgers/account-summary/screen'),
  ),
  screenToCome('/reports/special-reports/bill-ageing'),
  screenToCome('/reports/special-reports/book-debits'),
  screenToCome('/reports/special-reports/cash-discount'),
  screenToCome('/reports/special-reports/creditors-debtors-statement'),
  screen(AppReportsSpecialReportsCustomerListRoute, () => import('~/reports/ledgers/customer-list/screen')),
  screenToCome('/reports/special-reports/customer-monthly-sales'),
  screenToCome('/reports/special-reports/customer-outstanding-statement'),
  screenToCome('/reports/special-reports/daily-stock-statement'),
  screenToCome('/reports/special-reports/monthly-receipts'),
  screenToCome('/reports/special-reports/near-expiry-stocks'),
  screenToCome('/reports/special-reports/outstanding-account-group'),
  screenToCome('/reports/special-reports/outstanding-category'),
  screenToCome('/reports/special-reports/outstanding-detailed'),
  screenToCome('/reports/special-reports/outstanding-interest'),
  screenToCome('/reports/special-reports/outstanding-representative'),
  screen(
    AppReportsSpecialReportsPendingDeliveryNotesRoute,
    () => import('~/reports/goods/pending-delivery-notes/screen'),
  ),
  screenToCome('/reports/special-reports/product-monthly-purchases'),
  screenToCome('/reports/special-reports/product-monthly-sales'),
  screenToCome('/reports/special-reports/purchase-due-dates'),
  screenToCome('/reports/special-reports/purchase-register'),
  screen(AppReportsSpecialReportsRateDifferenceRoute, () => import('~/reports/goods/rate-difference/screen')),
  screenToCome('/reports/special-reports/representative-sales'),
  screenToCome('/reports/special-reports/sales-register'),
  screenToCome('/reports/special-reports/seed-stock'),
  screenToCome('/reports/special-reports/supplier-outstanding-statement'),
] as const;
