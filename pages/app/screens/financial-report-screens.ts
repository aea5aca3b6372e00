/*
 * Pairs the financial report routes with the code of their pages. The route objects come in
 * through ordinary imports, so they exist as soon as the application starts, while the page
 * modules are named only inside `import()` calls and stay unloaded until a page is wanted.
 * `screen` sets the component on the route it is handed and gives back that same route, so the
 * exported list holds the imported objects themselves, now able to show something. `screenRoutes`
 * spreads the list among those of the other sections. An ordinary import of a page module here
 * would undo the late loading for that page.
 */
import {
  AppReportsFinancialReportsBalanceSheetRoute,
  AppReportsFinancialReportsProfitAndLossRoute,
  AppReportsFinancialReportsTradingAccountRoute,
} from '~/reports/financial/final-accounts/route';
import { AppReportsFinancialReportsBalanceSheetGroupedRoute } from '~/reports/financial/grouped-balance-sheet/route';
import { AppReportsFinancialReportsTrialBalanceRoute } from '~/reports/financial/trial-balance/route';
import { AppReportsFinancialReportsUnbalancedDocumentsRoute } from '~/reports/financial/unbalanced-documents/route';
import { AppReportsFinancialReportsEinvoiceExcludedRoute } from '~/reports/gst/einvoice-export/route';
import { AppReportsFinancialReportsGstSalePurchaseSummaryRoute } from '~/reports/gst/monthly-totals/route';
import { AppReportsFinancialReportsInvoiceSeriesStatusRoute } from '~/reports/gst/series-status/route';
import { AppReportsFinancialReportsConsolidatedOutstandingInterestRoute } from '~/reports/interest/consolidated-outstanding/route';
import {
  AppReportsFinancialReportsConsolidatedInterestRoute,
  AppReportsFinancialReportsConsolidatedLedgerRoute,
} from '~/reports/interest/consolidated-statement/route';
import { AppReportsFinancialReportsInterestReportRoute } from '~/reports/interest/interest-report/route';
import {
  AppReportsFinancialReportsAccountCopyRoute,
  AppReportsFinancialReportsCategoryWiseLedgerRoute,
  AppReportsFinancialReportsLedgerRoute,
  AppReportsFinancialReportsSalesLedgerRoute,
} from '~/reports/ledgers/account-ledger/route';
import { AppReportsFinancialReportsAccountPositionRoute } from '~/reports/ledgers/account-position/route';
import { AppReportsFinancialReportsMultiLedgerRoute } from '~/reports/ledgers/multi-ledger/route';
import { AppReportsFinancialReportsCashBalanceBreakupRoute } from '~/reports/money/cash-balance-breakup/route';
import {
  AppReportsFinancialReportsBankBookRoute,
  AppReportsFinancialReportsBillsDayBookRoute,
  AppReportsFinancialReportsCashBookRoute,
  AppReportsFinancialReportsDayBookRoute,
  AppReportsFinancialReportsFourColumnDayBookRoute,
  AppReportsFinancialReportsJournalBookRoute,
} from '~/reports/money/money-book/route';
import { AppReportsFinancialReportsReceiptsPaymentsRoute } from '~/reports/money/receipts-payments/route';
import { screen } from './screen';

/**
 * Membership follows the route, not the source folder: the e-invoice, monthly totals and series
 * status pages live under `~/reports/gst` yet belong here. Routes declared together in one
 * `route.ts` can still load separately. The three from `final-accounts/route`, for example, go to
 * `balance-sheet`, `profit-and-loss` and `trading-account`, so opening one doesn't ask for the
 * other two. A module named here must export a component called `Screen`, or the entry fails the
 * type check. A route should stand here once, since a second `screen` call would replace the
 * component set by the first. `as const` keeps the exact route types in order.
 */
export const financialReportScreens = [
  screen(
    AppReportsFinancialReportsTrialBalanceRoute,
    () => import('~/reports/financial/trial-balance/screen'),
  ),
  screen(
    AppReportsFinancialReportsAccountCopyRoute,
    () => import('~/reports/ledgers/account-ledger/account-copy-screen'),
  ),
  screen(
    AppReportsFinancialReportsAccountPositionRoute,
    () => import('~/reports/ledgers/account-position/screen'),
  ),
  screen(
    AppReportsFinancialReportsBalanceSheetRoute,
    () => import('~/reports/financial/final-accounts/balance-sheet'),
  ),
  screen(
    AppReportsFinancialReportsBalanceSheetGroupedRoute,
    () => import('~/reports/financial/grouped-balance-sheet/screen'),
  ),
  screen(
    AppReportsFinancialReportsBankBookRoute,
    () => import('~/reports/money/money-book/bank-book-screen'),
  ),
  screen(
    AppReportsFinancialReportsBillsDayBookRoute,
    () => import('~/reports/money/money-book/bills-day-book-screen'),
  ),
  screen(
    AppReportsFinancialReportsCashBalanceBreakupRoute,
    () => import('~/reports/money/cash-balance-breakup/screen'),
  ),
  screen(
    AppReportsFinancialReportsCashBookRoute,
    () => import('~/reports/money/money-book/cash-book-screen'),
  ),
  screen(
    AppReportsFinancialReportsCategoryWiseLedgerRoute,
    () => import('~/reports/ledgers/account-ledger/category-wise-ledger-screen'),
  ),
  screen(
    AppReportsFinancialReportsConsolidatedInterestRoute,
    () => import('~/reports/interest/consolidated-statement/interest-screen'),
  ),
  screen(
    AppReportsFinancialReportsConsolidatedLedgerRoute,
    () => import('~/reports/interest/consolidated-statement/ledger-screen'),
  ),
  screen(
    AppReportsFinancialReportsConsolidatedOutstandingInterestRoute,
    () => import('~/reports/interest/consolidated-outstanding/screen'),
  ),
  screen(AppReportsFinancialReportsDayBookRoute, () => import('~/reports/money/money-book/day-book-screen')),
  screen(
    AppReportsFinancialReportsEinvoiceExcludedRoute,
    () => import('~/reports/gst/einvoice-export/screen'),
  ),
  screen(
    AppReportsFinancialReportsFourColumnDayBookRoute,
    () => import('~/reports/money/money-book/four-column-day-book-screen'),
  ),
  screen(
    AppReportsFinancialReportsGstSalePurchaseSummaryRoute,
    () => import('~/reports/gst/monthly-totals/screen'),
  ),
  screen(
    AppReportsFinancialReportsInterestReportRoute,
    () => import('~/reports/interest/interest-report/screen'),
  ),
  screen(
    AppReportsFinancialReportsInvoiceSeriesStatusRoute,
    () => import('~/reports/gst/series-status/screen'),
  ),
  screen(
    AppReportsFinancialReportsJournalBookRoute,
    () => import('~/reports/money/money-book/journal-book-screen'),
  ),
  screen(
    AppReportsFinancialReportsLedgerRoute,
    () => import('~/reports/ledgers/account-ledger/ledger-screen'),
  ),
  screen(AppReportsFinancialReportsMultiLedgerRoute, () => import('~/reports/ledgers/multi-ledger/screen')),
  screen(
    AppReportsFinancialReportsReceiptsPaymentsRoute,
    () => import('~/reports/money/receipts-payments/screen'),
  ),
  screen(
    AppReportsFinancialReportsSalesLedgerRoute,
    () => import('~/reports/ledgers/account-ledger/sales-ledger-screen'),
  ),
  screen(
    AppReportsFinancialReportsProfitAndLossRoute,
    () => import('~/reports/financial/final-accounts/profit-and-loss'),
  ),
  screen(
    AppReportsFinancialReportsTradingAccountRoute,
    () => import('~/reports/financial/final-accounts/trading-account'),
  ),
  screen(
    AppReportsFinancialReportsUnbalancedDocumentsRoute,
    () => import('~/reports/financial/unbalanced-documents/screen'),
  ),
] as const;
