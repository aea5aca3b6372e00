import {
  AppReportsStockReportsAccountWiseStockMovementRoute,
  AppReportsStockReportsPurchaseReturnsStatementRoute,
  AppReportsStockReportsPurchaseStatementRoute,
  AppReportsStockReportsSalesReturnsStatementRoute,
  AppReportsStockReportsSalesStatementRoute,
} from '~/reports/lines/statement/route';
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

export const stockReportScreens = [
  screen(AppReportsStockReportsAccountWiseStockMovementRoute, async () => ({
    Screen: (await billLineStatements()).AccountWiseStockMovement,
  })),
  screenToCome('/reports/stock-reports/appendix-b'),
  screenToCome('/reports/stock-reports/bank-stock'),
  screenToCome('/reports/stock-reports/batch-sales'),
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
  screenToCome('/reports/stock-reports/dealer-purchases-sales'),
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
  screenToCome('/reports/stock-reports/rate-verification'),
  screenToCome('/reports/stock-reports/retail-register'),
  screenToCome('/reports/stock-reports/sale-ara'),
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
