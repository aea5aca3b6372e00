/*
 * Gives the stock report routes their pages and exports them as one list for `screenRoutes`. Pages
 * with a module of their own are loaded by a direct `import()` of it. Nine others live in two
 * shared modules, and their entries await a loader function and pick out one component, returned
 * under the name `Screen` that the router is told to look for. The route modules are imported at
 * once and the page modules only on demand, so the addresses are known before any of these pages
 * has been fetched.
 */
import { AppReportsStockReportsGodownStockRoute } from '~/reports/goods/godown-stock/route';
import { AppReportsStockReportsFertilizerPoolsRoute } from '~/reports/goods/pool-movement/route';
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
import { screen } from './screen';

/**
 * Shared by five routes: account-wise movement, and the statements of sales, purchases and the
 * returns of both. The first of these pages to be wanted brings in the code of all five; the
 * others then find the module already loaded. It's a function so that evaluating this list doesn't
 * begin the download.
 */
const billLineStatements = () => import('~/reports/lines/statement/screen');
/**
 * Does the same for the four pages built on the transactions module: batch sales, dealer purchases
 * and sales, rate verification and sale ara. A failed load rejects here, goes through the entry's
 * own `await` and reaches `loadScreen`, which replaces the error with its own sentence.
 */
const stockTransactions = () => import('~/reports/lines/transactions/screen');

/**
 * Some neighbours are easy to confuse. `FertiliserRetailRegister` loads
 * `registers/retail-stock-register`, whereas `RetailRegister` loads `registers/stock-register`;
 * `FertilizerRegister`, spelt with a z, is another route with its own folder. Swapping their
 * modules would still compile, since any module that exports a fitting `Screen` is accepted. The
 * entries that use a shared loader are a little stricter: the property is read by name, so a
 * component that was renamed or removed fails the type check. For `BatchSales` the loader ends as
 * `{ Screen: module.BatchSales }`, the same shape a page's own module has.
 */
export const stockReportScreens = [
  screen(AppReportsStockReportsBankStockRoute, () => import('~/reports/stock/bank-stock/screen')),
  screen(AppReportsStockReportsAppendixBRoute, () => import('~/reports/stock/registers/appendix-b')),
  screen(AppReportsStockReportsAccountWiseStockMovementRoute, async () => ({
    Screen: (await billLineStatements()).AccountWiseStockMovement,
  })),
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
  screen(AppReportsStockReportsDailyMovementRoute, () => import('~/reports/stock/daily-movement/screen')),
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
  screen(AppReportsStockReportsRetailRegisterRoute, () => import('~/reports/stock/registers/stock-register')),
  screen(AppReportsStockReportsDealerPurchasesSalesRoute, async () => ({
    Screen: (await stockTransactions()).DealerPurchasesSales,
  })),
  screen(AppReportsStockReportsPurchaseReturnsStatementRoute, async () => ({
    Screen: (await billLineStatements()).PurchaseReturnsStatement,
  })),
  screen(AppReportsStockReportsPurchaseStatementRoute, async () => ({
    Screen: (await billLineStatements()).PurchaseStatement,
  })),
  screen(AppReportsStockReportsRateVerificationRoute, async () => ({
    Screen: (await stockTransactions()).RateVerification,
  })),
  screen(AppReportsStockReportsSaleAraRoute, async () => ({ Screen: (await stockTransactions()).SaleAra })),
  screen(AppReportsStockReportsSalesReturnsStatementRoute, async () => ({
    Screen: (await billLineStatements()).SalesReturnsStatement,
  })),
  screen(AppReportsStockReportsSalesStatementRoute, async () => ({
    Screen: (await billLineStatements()).SalesStatement,
  })),
  screen(AppReportsStockReportsStockBoardRoute, () => import('~/reports/stock/stock-board/screen')),
  screen(AppReportsStockReportsStockStatementRoute, () => import('~/reports/stock/stock-statement/screen')),
  screen(AppReportsStockReportsStockValuesRoute, () => import('~/reports/stock/stock-values/screen')),
  screen(
    AppReportsStockReportsStockWithSourceRoute,
    () => import('~/reports/stock/stock-with-source/screen'),
  ),
  screen(AppReportsStockReportsTechStockStatementRoute, () => import('~/reports/stock/tech-stock/screen')),
] as const;
