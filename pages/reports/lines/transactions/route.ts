/*
 * Ties four report addresses to the choices each report allows. On each of them the raw search
 * passes through `parseStockTransactionSearch` with that report's choices, so a screen reads a
 * full, typed search whatever the address held.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import {
  batchSalesChoices,
  dealerChoices,
  parseStockTransactionSearch,
  rateVerificationChoices,
  type StockTransactionChoices,
  saleAraChoices,
} from './search';

export const AppReportsStockReportsBatchSalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/batch-sales',
  ...searchOf(batchSalesChoices),
});

export const AppReportsStockReportsDealerPurchasesSalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/dealer-purchases-sales',
  ...searchOf(dealerChoices),
});

export const AppReportsStockReportsRateVerificationRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/rate-verification',
  ...searchOf(rateVerificationChoices),
});

export const AppReportsStockReportsSaleAraRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/sale-ara',
  ...searchOf(saleAraChoices),
});

/**
 * It must stay a function declaration: the routes above call it while the module loads, before a
 * `const` here would have its value.
 */
function searchOf(choices: StockTransactionChoices) {
  return screenSearch(search => parseStockTransactionSearch(choices, search));
}
