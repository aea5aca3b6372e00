import { AppReportsStockReportsGodownStockRoute } from '~/reports/goods/godown-stock/route';
import { AppReportsStockReportsFertilizerPoolsRoute } from '~/reports/goods/pool-movement/route';
import { AppReportsStockReportsBankStockRoute } from '~/reports/stock/bank-stock/route';
import { AppReportsStockReportsBatchWiseStockRoute } from '~/reports/stock/batch-wise-stock/route';
import {
  AppReportsStockReportsClosingStockStatementRoute,
  AppReportsStockReportsClosingStockValuationRoute,
} from '~/reports/stock/closing-stock/route';
import { AppReportsStockReportsDailyMovementRoute } from '~/reports/stock/daily-movement/route';
import { AppReportsStockReportsDepartmentStockRoute } from '~/reports/stock/department-stock/route';
import { AppReportsStockReportsFertilizerRegisterRoute } from '~/reports/stock/fertilizer-register/route';
import { AppReportsStockReportsFertilizerStockRoute } from '~/reports/stock/fertilizer-stock/route';
import { AppReportsStockReportsFormXRoute } from '~/reports/stock/form-x/route';
import { AppReportsStockReportsLedgerRoute } from '~/reports/stock/ledger/route';
import { AppReportsStockReportsNetPurchasesRoute } from '~/reports/stock/net-purchases/route';
import { AppReportsStockReportsPackingStockRoute } from '~/reports/stock/packing-stock/route';
import {
  AppReportsStockReportsAppendixBRoute,
  AppReportsStockReportsFertiliserRetailRegisterRoute,
  AppReportsStockReportsFormNRoute,
  AppReportsStockReportsRetailRegisterRoute,
} from '~/reports/stock/registers/route';
import { AppReportsStockReportsStockBoardRoute } from '~/reports/stock/stock-board/route';
import {
  AppReportsStockReportsGroupStatementRoute,
  AppReportsStockReportsStockStatementRoute,
} from '~/reports/stock/stock-statement/route';
import { AppReportsStockReportsStockValuesRoute } from '~/reports/stock/stock-values/route';
import { AppReportsStockReportsStockWithSourceRoute } from '~/reports/stock/stock-with-source/route';
import { AppReportsStockReportsTechStockStatementRoute } from '~/reports/stock/tech-stock/route';
import { screen, screenToCome } from './screen';

export const stockReportScreens = [
  screenToCome('/reports/stock-reports/account-wise-stock-movement'),
  screen(AppReportsStockReportsBankStockRoute, () => import('~/reports/stock/bank-stock/screen')),
  screen(AppReportsStockReportsAppendixBRoute, () => import('~/reports/stock/registers/appendix-b')),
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
  screen(AppReportsStockReportsDailyMovementRoute, () => import('~/reports/stock/daily-movement/screen')),
  screenToCome('/reports/stock-reports/dealer-purchases-sales'),
  screen(AppReportsStockReportsFertilizerPoolsRoute, () => import('~/reports/goods/pool-movement/screen')),
  screen(AppReportsStockReportsGodownStockRoute, () => import('~/reports/goods/godown-stock/screen')),
  screen(
    AppReportsStockReportsGroupStatementRoute,
    () => import('~/reports/stock/stock-statement/group-screen'),
  ),
  screen(AppReportsStockReportsDepartmentStockRoute, () => import('~/reports/stock/department-stock/screen')),
  screen(
    AppReportsStockReportsFertiliserRetailRegisterRoute,
    () => import('~/reports/stock/registers/retail-stock-register'),
  ),
  screen(
    AppReportsStockReportsFertilizerRegisterRoute,
    () => import('~/reports/stock/fertilizer-register/screen'),
  ),
  screen(AppReportsStockReportsFertilizerStockRoute, () => import('~/reports/stock/fertilizer-stock/screen')),
  screen(AppReportsStockReportsFormNRoute, () => import('~/reports/stock/registers/form-n')),
  screen(AppReportsStockReportsFormXRoute, () => import('~/reports/stock/form-x/screen')),
  screen(AppReportsStockReportsLedgerRoute, () => import('~/reports/stock/ledger/screen')),
  screen(AppReportsStockReportsNetPurchasesRoute, () => import('~/reports/stock/net-purchases/screen')),
  screen(AppReportsStockReportsPackingStockRoute, () => import('~/reports/stock/packing-stock/screen')),
  screenToCome('/reports/stock-reports/purchase-returns-statement'),
  screenToCome('/reports/stock-reports/purchase-statement'),
  screenToCome('/reports/stock-reports/rate-verification'),
  screen(AppReportsStockReportsRetailRegisterRoute, () => import('~/reports/stock/registers/stock-register')),
  screenToCome('/reports/stock-reports/sale-ara'),
  screenToCome('/reports/stock-reports/sales-returns-statement'),
  screenToCome('/reports/stock-reports/sales-statement'),
  screen(AppReportsStockReportsStockBoardRoute, () => import('~/reports/stock/stock-board/screen')),
  screen(AppReportsStockReportsStockStatementRoute, () => import('~/reports/stock/stock-statement/screen')),
  screen(AppReportsStockReportsStockValuesRoute, () => import('~/reports/stock/stock-values/screen')),
  screen(
    AppReportsStockReportsStockWithSourceRoute,
    () => import('~/reports/stock/stock-with-source/screen'),
  ),
  screen(AppReportsStockReportsTechStockStatementRoute, () => import('~/reports/stock/tech-stock/screen')),
] as const;
