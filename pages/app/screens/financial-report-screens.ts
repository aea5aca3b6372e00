import { AppReportsFinancialReportsTrialBalanceRoute } from '~/reports/financial/trial-balance/route';
import {
  AppReportsFinancialReportsAccountCopyRoute,
  AppReportsFinancialReportsCategoryWiseLedgerRoute,
  AppReportsFinancialReportsLedgerRoute,
  AppReportsFinancialReportsSalesLedgerRoute,
} from '~/reports/ledgers/account-ledger/route';
import { AppReportsFinancialReportsAccountPositionRoute } from '~/reports/ledgers/account-position/route';
import { AppReportsFinancialReportsMultiLedgerRoute } from '~/reports/ledgers/multi-ledger/route';
import { screen, screenToCome } from './screen';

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
  screenToCome('/reports/financial-reports/balance-sheet'),
  screenToCome('/reports/financial-reports/balance-sheet-grouped'),
  screenToCome('/reports/financial-reports/bank-book'),
  screenToCome('/reports/financial-reports/bills-day-book'),
  screenToCome('/reports/financial-reports/cash-balance-breakup'),
  screenToCome('/reports/financial-reports/cash-book'),
  screen(
    AppReportsFinancialReportsCategoryWiseLedgerRoute,
    () => import('~/reports/ledgers/account-ledger/category-wise-ledger-screen'),
  ),
  screenToCome('/reports/financial-reports/consolidated-interest'),
  screenToCome('/reports/financial-reports/consolidated-ledger'),
  screenToCome('/reports/financial-reports/consolidated-outstanding-interest'),
  screenToCome('/reports/financial-reports/day-book'),
  screenToCome('/reports/financial-reports/einvoice-excluded'),
  screenToCome('/reports/financial-reports/four-column-day-book'),
  screenToCome('/reports/financial-reports/gst-sale-purchase-summary'),
  screenToCome('/reports/financial-reports/interest-report'),
  screenToCome('/reports/financial-reports/invoice-series-status'),
  screenToCome('/reports/financial-reports/journal-book'),
  screen(
    AppReportsFinancialReportsLedgerRoute,
    () => import('~/reports/ledgers/account-ledger/ledger-screen'),
  ),
  screen(AppReportsFinancialReportsMultiLedgerRoute, () => import('~/reports/ledgers/multi-ledger/screen')),
  screenToCome('/reports/financial-reports/profit-and-loss'),
  screenToCome('/reports/financial-reports/receipts-payments'),
  screen(
    AppReportsFinancialReportsSalesLedgerRoute,
    () => import('~/reports/ledgers/account-ledger/sales-ledger-screen'),
  ),
  screenToCome('/reports/financial-reports/trading-account'),
  screenToCome('/reports/financial-reports/unbalanced-documents'),
] as const;
