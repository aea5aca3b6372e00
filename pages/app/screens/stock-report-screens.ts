import {
  AppReportsStockReportsAccountWiseStockMovementRoute,
  AppReportsStockReportsPurchaseReturnsStatementRoute,
  AppReportsStockReportsPurchaseStatementRoute,
  AppReportsStockReportsSalesReturnsStatementRoute,
  AppReportsStockReportsSalesStatementRoute,
} from '~/reports/lines/statement/route';
import {
  AppReportsStockReportsBatchSalesRoute,
  AppReportsStockReportsDealerPurchasesSalesRoute,
  AppReportsStockReportsRateVerificationRoute,
  AppReportsStockReportsSaleAraRoute,
} from '~/reports/lines/transactions/route';
import { AppReportsStockReportsBatchWiseStockRoute } from '~/reports/stock/batch-wise-stock/route';
import {
  AppReportsStockReportsClosingStockStatementRoute,
  AppReportsStockReportsClosingStockValuationRoute,
} from '~/reports/stock/closing-stock/route';
import { AppReportsStockReportsLedgerRoute } from '~/reports/stock/ledger/route';
import { AppReportsStockReportsStockBoardRoute } from '~/reports/stock/stock-board/route';
import { AppReportsStockReportsStockStatementRoute } from '~/reports/stock/stock-statement/route';
import { screen, screenToCome } from './screen';

const billLineStatements = () => import('~/reports/lines/statement/screen');
const stockTransactions = () => import('~/reports/lines/transactions/screen');

export const stockReportScreens = [
  screen(AppReportsStockReportsAccountWiseStockMovementRoute, async () => ({
    Screen: (await billLineStatements()).AccountWiseStockMovement,
  })),
  screenToCome('/reports/stock-reports/appendix-b'),
  screenToCome('/reports/stock-reports/bank-stock'),
  screen(AppReportsStockReportsBatchSalesRoute, async () => ({
    Screen: (await stockTransactions()).BatchSales,
  })),
  screen(AppReportsStockReportsBatchWiseStockRoute, () => import('~/reports/stock/batch-wise-stock/screen')),
  screen(
    AppReportsStockReportsClosingStockStatementRoute,
    () => import('~/reports/stock/closing-stock/statement-screen'),
  ),
  screen(
    AppReportsStockReportsClosingStockValuationRoute,
    () => import('~/reports/stock/closing-stock/valuation-screen'),
  ),
  screenToCome('/reports/stock-reports/daily-movement'),
  screen(AppReportsStockReportsDealerPurchasesSalesRoute, async () => ({
    Screen: (await stockTransactions()).DealerPurchasesSales,
  })),
  screenToCome('/reports/stock-reports/department-stock'),
  screenToCome('/reports/stock-reports/fertiliser-retail-register'),
  screenToCome('/reports/stock-reports/fertilizer-pools'),
  screenToCome('/reports/stock-reports/fertilizer-register'),
  screenToCome('/reports/stock-reports/fertilizer-stock'),
  screenToCome('/reports/stock-reports/form-n'),
  screenToCome('/reports/stock-reports/form-x'),
  screenToCome('/reports/stock-reports/godown-stock'),
  screenToCome('/reports/stock-reports/group-statement'),
  screen(AppReportsStockReportsLedgerRoute, () => import('~/reports/stock/ledger/screen')),
  screenToCome('/reports/stock-reports/net-purchases'),
  screenToCome('/reports/stock-reports/packing-stock'),
  screen(AppReportsStockReportsPurchaseReturnsStatementRoute, async () => ({
    Screen: (await billLineStatements()).PurchaseReturnsStatement,
  })),
  screen(AppReportsStockReportsPurchaseStatementRoute, async () => ({
    Screen: (await billLineStatements()).PurchaseStatement,
  })),
  screen(AppReportsStockReportsRateVerificationRoute, async () => ({
    Screen: (await stockTransactions()).RateVerification,
  })),
  screenToCome('/reports/stock-reports/retail-register'),
  screen(AppReportsStockReportsSaleAraRoute, async () => ({ Screen: (await stockTransactions()).SaleAra })),
  screen(AppReportsStockReportsSalesReturnsStatementRoute, async () => ({
    Screen: (await billLineStatements()).SalesReturnsStatement,
  })),
  screen(AppReportsStockReportsSalesStatementRoute, async () => ({
    Screen: (await billLineStatements()).SalesStatement,
  })),
  screen(AppReportsStockReportsStockBoardRoute, () => import('~/reports/stock/stock-board/screen')),
  screen(AppReportsStockReportsStockStatementRoute, () => import('~/reports/stock/stock-statement/screen')),
  screenToCome('/reports/stock-reports/stock-values'),
  screenToCome('/reports/stock-reports/stock-with-source'),
  screenToCome('/reports/stock-reports/tech-stock-statement'),
] as const;
