import {
  AppReportsAnalyticalReportsBillWisePurchasesRoute,
  AppReportsAnalyticalReportsBillWiseSalesRoute,
  AppReportsAnalyticalReportsDailySalesDetailRoute,
} from '~/reports/analytics/bill-wise/route';
import { AppReportsAnalyticalReportsCompanyAnalysisRoute } from '~/reports/analytics/company-analysis/route';
import { AppReportsAnalyticalReportsCompanyTurnoverRoute } from '~/reports/analytics/company-turnover/route';
import { AppReportsAnalyticalReportsExtraDiscountsRoute } from '~/reports/analytics/extra-discounts/route';
import { AppReportsAnalyticalReportsGroupBatchSalesRoute } from '~/reports/analytics/group-batch-sales/route';
import { AppReportsAnalyticalReportsPartyProductGroupTurnoverRoute } from '~/reports/analytics/group-turnover/route';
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
import { screen, screenToCome } from './screen';

const partyProducts = () => import('~/reports/analytics/party-products/screen');
const priceAnalyses = () => import('~/reports/analytics/price-analysis/screen');

export const analyticalReportScreens = [
  AppReportsAnalyticalReportsBillWisePurchasesRoute,
  AppReportsAnalyticalReportsBillWiseSalesRoute,
  screen(
    AppReportsAnalyticalReportsCompanyAnalysisRoute,
    () => import('~/reports/analytics/company-analysis/screen'),
  ),
  screen(
    AppReportsAnalyticalReportsCompanyTurnoverRoute,
    () => import('~/reports/analytics/company-turnover/screen'),
  ),
  AppReportsAnalyticalReportsDailySalesDetailRoute,
  screen(
    AppReportsAnalyticalReportsGroupBatchSalesRoute,
    () => import('~/reports/analytics/group-batch-sales/screen'),
  ),
  screen(AppReportsAnalyticalReportsCustomerVsProductSalesRoute, async () => ({
    Screen: (await partyProducts()).CustomerProducts,
  })),
  screenToCome('/reports/analytical-reports/day-to-day-purchases'),
  screenToCome('/reports/analytical-reports/day-to-day-sales'),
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
  screenToCome('/reports/analytical-reports/purchase-analysis'),
  screen(
    AppReportsAnalyticalReportsPurchaseDiscountAnalysisRoute,
    () => import('~/reports/analytics/purchase-discounts/screen'),
  ),
  screenToCome('/reports/analytical-reports/sales-analysis'),
  screen(AppReportsAnalyticalReportsSupplierPurchaseAnalysisRoute, async () => ({
    Screen: (await priceAnalyses()).SupplierPurchases,
  })),
  screen(AppReportsAnalyticalReportsSupplierVsProductPurchasesRoute, async () => ({
    Screen: (await partyProducts()).SupplierProducts,
  })),
] as const;
