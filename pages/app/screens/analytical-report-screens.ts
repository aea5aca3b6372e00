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
import {
  AppReportsAnalyticalReportsPurchaseAnalysisRoute,
  AppReportsAnalyticalReportsSalesAnalysisRoute,
} from '~/reports/analytics/item-analysis/route';
import {
  AppReportsAnalyticalReportsProductGroupPurchasesRoute,
  AppReportsAnalyticalReportsProductGroupSalesRoute,
} from '~/reports/stock/product-groups/route';
import { screen, screenToCome } from './screen';

const dayToDay = () => import('~/reports/analytics/day-to-day/screen');
const itemAnalysis = () => import('~/reports/analytics/item-analysis/screen');

type BillWiseScreens = typeof import('~/reports/analytics/bill-wise/screen');

const billWise = (name: keyof BillWiseScreens) => async () => {
  const screens = await import('~/reports/analytics/bill-wise/screen');
  return { Screen: screens[name] };
};

export const analyticalReportScreens = [
  screen(AppReportsAnalyticalReportsBillWisePurchasesRoute, billWise('BillWisePurchases')),
  screen(AppReportsAnalyticalReportsBillWiseSalesRoute, billWise('BillWiseSales')),
  AppReportsAnalyticalReportsCompanyAnalysisRoute,
  AppReportsAnalyticalReportsCompanyTurnoverRoute,
  screen(AppReportsAnalyticalReportsDailySalesDetailRoute, billWise('DailySales')),
  AppReportsAnalyticalReportsGroupBatchSalesRoute,
  screenToCome('/reports/analytical-reports/customer-vs-product-sales'),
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
  screenToCome('/reports/analytical-reports/party-product-group-turnover'),
  screenToCome('/reports/analytical-reports/party-product-price-analysis'),
  screen(
    AppReportsAnalyticalReportsProductGroupPurchasesRoute,
    () => import('~/reports/stock/product-groups/purchases-screen'),
  ),
  screen(
    AppReportsAnalyticalReportsProductGroupSalesRoute,
    () => import('~/reports/stock/product-groups/sales-screen'),
  ),
  screenToCome('/reports/analytical-reports/product-vs-customer-sales'),
  screenToCome('/reports/analytical-reports/product-vs-supplier-purchases'),
  screen(AppReportsAnalyticalReportsPurchaseAnalysisRoute, async () => ({
    Screen: (await itemAnalysis()).PurchaseAnalysis,
  })),
  screenToCome('/reports/analytical-reports/purchase-discount-analysis'),
  screen(AppReportsAnalyticalReportsSalesAnalysisRoute, async () => ({
    Screen: (await itemAnalysis()).SalesAnalysis,
  })),
  screenToCome('/reports/analytical-reports/supplier-purchase-analysis'),
  screenToCome('/reports/analytical-reports/supplier-vs-product-purchases'),
] as const;
