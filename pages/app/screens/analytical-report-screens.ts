/*
 * Pairs the routes of the analytical reports with functions that load their screens, so that the
 * routes are known from the start and a report's code comes only when asked for. A loader has to
 * end in an object with the component under Screen. Modules made for one report are passed on as
 * they are; those that hold several reports go through a small wrapper that picks one component by
 * name and hands it on as Screen.
 */
import {
  AppReportsAnalyticalReportsBillWisePurchasesRoute,
  AppReportsAnalyticalReportsBillWiseSalesRoute,
  AppReportsAnalyticalReportsDailySalesDetailRoute,
} from '~/reports/analytics/bill-wise/route';
import { AppReportsAnalyticalReportsCompanyAnalysisRoute } from '~/reports/analytics/company-analysis/route';
import { AppReportsAnalyticalReportsCompanyTurnoverRoute } from '~/reports/analytics/company-turnover/route';
import {
  AppReportsAnalyticalReportsDayToDayPurchasesRoute,
  AppReportsAnalyticalReportsDayToDaySalesRoute,
} from '~/reports/analytics/day-to-day/route';
import { AppReportsAnalyticalReportsExtraDiscountsRoute } from '~/reports/analytics/extra-discounts/route';
import { AppReportsAnalyticalReportsGroupBatchSalesRoute } from '~/reports/analytics/group-batch-sales/route';
import { AppReportsAnalyticalReportsPartyProductGroupTurnoverRoute } from '~/reports/analytics/group-turnover/route';
import {
  AppReportsAnalyticalReportsPurchaseAnalysisRoute,
  AppReportsAnalyticalReportsSalesAnalysisRoute,
} from '~/reports/analytics/item-analysis/route';
import {
  AppReportsAnalyticalReportsCustomerVsProductSalesRoute,
  AppReportsAnalyticalReportsProductVsCustomerSalesRoute,
  AppReportsAnalyticalReportsProductVsSupplierPurchasesRoute,
  AppReportsAnalyticalReportsSupplierVsProductPurchasesRoute,
} from '~/reports/analytics/party-products/route';
import {
  AppReportsAnalyticalReportsPartyProductPriceAnalysisRoute,
  AppReportsAnalyticalReportsSupplierPurchaseAnalysisRoute,
} from '~/reports/analytics/price-analysis/route';
import { AppReportsAnalyticalReportsPurchaseDiscountAnalysisRoute } from '~/reports/analytics/purchase-discounts/route';
import {
  AppReportsAnalyticalReportsProductGroupPurchasesRoute,
  AppReportsAnalyticalReportsProductGroupSalesRoute,
} from '~/reports/stock/product-groups/route';
import { screen } from './screen';

/**
 * Four reports share this module, customers or suppliers by product and the other way round. A
 * module is evaluated once however often it is imported, so opening a second of them runs no new
 * code.
 */
const partyProducts = () => import('~/reports/analytics/party-products/screen');
/**
 * Shared by the prices of a party's products and the purchases from suppliers, each of which picks
 * its own component.
 */
const priceAnalyses = () => import('~/reports/analytics/price-analysis/screen');

/**
 * Purchases and sales day by day live in one module, so neither can be passed to screen() without
 * choosing a component.
 */
const dayToDay = () => import('~/reports/analytics/day-to-day/screen');
/**
 * Serves the purchase and the sales analysis in the same way.
 */
const itemAnalysis = () => import('~/reports/analytics/item-analysis/screen');

/**
 * Only a type, which is gone at run time: it doesn't pull the module into the code loaded at the
 * start.
 */
type BillWiseScreens = typeof import('~/reports/analytics/bill-wise/screen');

/**
 * Makes a loader for one of the module's components. billWise('DailySales') loads nothing yet;
 * once the returned function is called, it imports the module and gives { Screen:
 * screens.DailySales }. As the name must be a key of the module, a misspelt or renamed component
 * fails the type check and not the opened report.
 */
const billWise = (name: keyof BillWiseScreens) => async () => {
  const screens = await import('~/reports/analytics/bill-wise/screen');
  return { Screen: screens[name] };
};

/**
 * The constant tuple keeps the exact type of each route, which the router's typed addresses are
 * built from. The two product group reports have separate screen files, so they need no wrapper
 * although their routes come from one module.
 */
export const analyticalReportScreens = [
  screen(AppReportsAnalyticalReportsBillWisePurchasesRoute, billWise('BillWisePurchases')),
  screen(AppReportsAnalyticalReportsBillWiseSalesRoute, billWise('BillWiseSales')),
  screen(
    AppReportsAnalyticalReportsCompanyAnalysisRoute,
    () => import('~/reports/analytics/company-analysis/screen'),
  ),
  screen(
    AppReportsAnalyticalReportsCompanyTurnoverRoute,
    () => import('~/reports/analytics/company-turnover/screen'),
  ),
  screen(AppReportsAnalyticalReportsDailySalesDetailRoute, billWise('DailySales')),
  screen(
    AppReportsAnalyticalReportsGroupBatchSalesRoute,
    () => import('~/reports/analytics/group-batch-sales/screen'),
  ),
  screen(AppReportsAnalyticalReportsCustomerVsProductSalesRoute, async () => ({
    Screen: (await partyProducts()).CustomerProducts,
  })),
  screen(AppReportsAnalyticalReportsDayToDayPurchasesRoute, async () => ({
    Screen: (await dayToDay()).DayToDayPurchases,
  })),
  screen(AppReportsAnalyticalReportsDayToDaySalesRoute, async () => ({
    Screen: (await dayToDay()).DayToDaySales,
  })),
  screen(
    AppReportsAnalyticalReportsExtraDiscountsRoute,
    () => import('~/reports/analytics/extra-discounts/screen'),
  ),
  screen(
    AppReportsAnalyticalReportsPartyProductGroupTurnoverRoute,
    () => import('~/reports/analytics/group-turnover/screen'),
  ),
  screen(AppReportsAnalyticalReportsPartyProductPriceAnalysisRoute, async () => ({
    Screen: (await priceAnalyses()).PartyProductPrices,
  })),
  screen(
    AppReportsAnalyticalReportsProductGroupPurchasesRoute,
    () => import('~/reports/stock/product-groups/purchases-screen'),
  ),
  screen(
    AppReportsAnalyticalReportsProductGroupSalesRoute,
    () => import('~/reports/stock/product-groups/sales-screen'),
  ),
  screen(AppReportsAnalyticalReportsProductVsCustomerSalesRoute, async () => ({
    Screen: (await partyProducts()).ProductCustomers,
  })),
  screen(AppReportsAnalyticalReportsProductVsSupplierPurchasesRoute, async () => ({
    Screen: (await partyProducts()).ProductSuppliers,
  })),
  screen(AppReportsAnalyticalReportsPurchaseAnalysisRoute, async () => ({
    Screen: (await itemAnalysis()).PurchaseAnalysis,
  })),
  screen(
    AppReportsAnalyticalReportsPurchaseDiscountAnalysisRoute,
    () => import('~/reports/analytics/purchase-discounts/screen'),
  ),
  screen(AppReportsAnalyticalReportsSalesAnalysisRoute, async () => ({
    Screen: (await itemAnalysis()).SalesAnalysis,
  })),
  screen(AppReportsAnalyticalReportsSupplierPurchaseAnalysisRoute, async () => ({
    Screen: (await priceAnalyses()).SupplierPurchases,
  })),
  screen(AppReportsAnalyticalReportsSupplierVsProductPurchasesRoute, async () => ({
    Screen: (await partyProducts()).SupplierProducts,
  })),
] as const;
