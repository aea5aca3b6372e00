import { AppReportsStockReportsBatchWiseStockRoute } from '~/reports/stock/batch-wise-stock/route';
import {
  AppReportsStockReportsClosingStockStatementRoute,
  AppReportsStockReportsClosingStockValuationRoute,
} from '~/reports/stock/closing-stock/route';
import { AppReportsStockReportsDepartmentStockRoute } from '~/reports/stock/department-stock/route';
import { AppReportsStockReportsFertilizerRegisterRoute } from '~/reports/stock/fertilizer-register/route';
import { AppReportsStockReportsFertilizerStockRoute } from '~/reports/stock/fertilizer-stock/route';
import { AppReportsStockReportsFormXRoute } from '~/reports/stock/form-x/route';
import { AppReportsStockReportsLedgerRoute } from '~/reports/stock/ledger/route';
import {
  AppReportsStockReportsAppendixBRoute,
  AppReportsStockReportsFertiliserRetailRegisterRoute,
  AppReportsStockReportsFormNRoute,
  AppReportsStockReportsRetailRegisterRoute,
} from '~/reports/stock/registers/route';
import { AppReportsStockReportsStockBoardRoute } from '~/reports/stock/stock-board/route';
import { AppReportsStockReportsStockStatementRoute } from '~/reports/stock/stock-statement/route';
import { screen, screenToCome } from './screen';

export const stockReportScreens = [
  screenToCome('/reports/stock-reports/account-wise-stock-movement'),
  screen(AppReportsStockReportsAppendixBRoute, () => import('~/reports/stock/registers/appendix-b')),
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
  screen(AppReportsStockReportsDepartmentStockRoute, () => import('~/reports/stock/department-stock/screen')),
  screen(
    AppReportsStockReportsFertiliserRetailRegisterRoute,
    () => import('~/reports/stock/registers/retail-stock-register'),
  ),
  screenToCome('/reports/stock-reports/fertilizer-pools'),
  screen(
    AppReportsStockReportsFertilizerRegisterRoute,
    () => import('~/reports/stock/fertilizer-register/screen'),
  ),
  screen(AppReportsStockReportsFertilizerStockRoute, () => import('~/reports/stock/fertilizer-stock/screen')),
  screen(AppReportsStockReportsFormNRoute, () => import('~/reports/stock/registers/form-n')),
  screen(AppReportsStockReportsFormXRoute, () => import('~/reports/stock/form-x/screen')),
  screenToCome('/reports/stock-reports/godown-stock'),
  screenToCome('/reports/stock-reports/group-statement'),
  screen(AppReportsStockReportsLedgerRoute, () => import('~/reports/stock/ledger/screen')),
  screenToCome('/reports/stock-reports/net-purchases'),
  screenToCome('/reports/stock-reports/packing-stock'),
  screenToCome('/reports/stock-reports/purchase-returns-statement'),
  screenToCome('/reports/stock-reports/purchase-statement'),
  screenToCome('/reports/stock-reports/rate-verification'),
  screen(AppReportsStockReportsRetailRegisterRoute, () => import('~/reports/stock/registers/stock-register')),
  screenToCome('/reports/stock-reports/sale-ara'),
  screenToCome('/reports/stock-reports/sales-returns-statement'),
  screenToCome('/reports/stock-reports/sales-statement'),
  screen(AppReportsStockReportsStockBoardRoute, () => import('~/reports/stock/stock-board/screen')),
  screen(AppReportsStockReportsStockStatementRoute, () => import('~/reports/stock/stock-statement/screen')),
  screenToCome('/reports/stock-reports/stock-values'),
  screenToCome('/reports/stock-reports/stock-with-source'),
  screenToCome('/reports/stock-reports/tech-stock-statement'),
] as const;
