/*
 * Attaches pages to the special report routes and exports them as one list for `screenRoutes`.
 * Many pages have a module of their own with an export named `Screen`, and those are passed as a
 * bare `import()`. Others share a module that exports several components under their own names,
 * while `screen` looks for `Screen` only. For these, small helpers load the shared module and hand
 * back an object in which the wanted component goes by that name. Nothing is fetched while the
 * list is built, because the helpers only make or hold functions.
 */
import {
  AppReportsSpecialReportsCustomerMonthlySalesRoute,
  AppReportsSpecialReportsMonthlyReceiptsRoute,
  AppReportsSpecialReportsProductMonthlyPurchasesRoute,
  AppReportsSpecialReportsProductMonthlySalesRoute,
} from '~/reports/analytics/months/route';
import { AppReportsSpecialReportsPendingDeliveryNotesRoute } from '~/reports/goods/pending-delivery-notes/route';
import { AppReportsSpecialReportsRateDifferenceRoute } from '~/reports/goods/rate-difference/route';
import { AppReportsSpecialReportsOutstandingInterestRoute } from '~/reports/interest/outstanding-interest/route';
import { AppReportsSpecialReportsAccountConfirmationRoute } from '~/reports/ledgers/account-confirmation/route';
import { AppReportsSpecialReportsAccountSummaryRoute } from '~/reports/ledgers/account-summary/route';
import { AppReportsSpecialReportsCustomerListRoute } from '~/reports/ledgers/customer-list/route';
import {
  AppReportsSpecialReportsPurchaseRegisterRoute,
  AppReportsSpecialReportsRepresentativeSalesRoute,
  AppReportsSpecialReportsSalesRegisterRoute,
} from '~/reports/lines/register/route';
import { AppReportsSpecialReportsBillAgeingRoute } from '~/reports/outstanding/bill-ageing/route';
import { AppReportsSpecialReportsCashDiscountRoute } from '~/reports/outstanding/cash-discount/route';
import { AppReportsSpecialReportsPurchaseDueDatesRoute } from '~/reports/outstanding/purchase-due-dates/route';
import {
  AppReportsSpecialReportsBookDebitsRoute,
  AppReportsSpecialReportsCreditorsDebtorsStatementRoute,
  AppReportsSpecialReportsCustomerOutstandingStatementRoute,
  AppReportsSpecialReportsOutstandingAccountGroupRoute,
  AppReportsSpecialReportsOutstandingCategoryRoute,
  AppReportsSpecialReportsOutstandingDetailedRoute,
  AppReportsSpecialReportsOutstandingRepresentativeRoute,
  AppReportsSpecialReportsSupplierOutstandingStatementRoute,
} from '~/reports/outstanding/statements/route';
import { AppReportsSpecialReportsDailyStockStatementRoute } from '~/reports/stock/daily-stock/route';
import { AppReportsSpecialReportsNearExpiryStocksRoute } from '~/reports/stock/near-expiry/route';
import { AppReportsSpecialReportsSeedStockRoute } from '~/reports/stock/seed-stock/route';
import { screen } from './screen';

/**
 * Only a type: `typeof import` is erased when compiled, so it doesn't load the module. It lets the
 * names passed to `outstanding` be checked against what the module really exports.
 */
type OutstandingScreens = typeof import('~/reports/outstanding/statements/screens');

/**
 * Two steps on purpose: the outer call, made while the list is built, just remembers the name, and
 * the inner function, run when the page is wanted, does the loading. A misspelt name fails the
 * type check, but another existing export passes, so a mix-up between two reports would go
 * unnoticed by the compiler.
 */
const outstanding = (name: keyof OutstandingScreens) => async () => {
  // Eight routes come through here, yet the module is evaluated once; later imports get the same
  // one. If the import fails, the rejection passes on to `loadScreen`, which turns it into
  // `ScreenNotLoaded`.
  const screens = await import('~/reports/outstanding/statements/screens');
  // Renames the chosen export, so `outstanding('BookDebits')` ends as `{ Screen:
  // screens.BookDebits }`. Since `name` may be any key, the type here covers all exports of the
  // module. Adding one that isn't a route component, such as a helper function with other
  // parameters, would break the type check of this list.
  return { Screen: screens[name] };
};

/**
 * Plays the same part for `months` as `OutstandingScreens` does for `outstanding`, again with no
 * effect at run time.
 */
type MonthScreens = typeof import('~/reports/analytics/months/screen');

/**
 * Serves the four monthly reports that share one module. `months('MonthlyReceipts')`, for example,
 * gives a loader whose result is `{ Screen: screens.MonthlyReceipts }`.
 */
const months = (name: keyof MonthScreens) => async () => {
  const screens = await import('~/reports/analytics/months/screen');
  return { Screen: screens[name] };
};

/**
 * Must stay a function: a bare `import()` would start loading the registers as soon as this list
 * is evaluated. Its three users each read one named export themselves, so unlike with
 * `outstanding` the other exports of the module needn't be components.
 */
const partyRegisters = () => import('~/reports/lines/register/screen');

/**
 * The name given to a helper is matched to the route by hand and isn't always the route's own
 * wording: the account group route takes `GroupOutstanding`, and the category route
 * `CategoryOutstanding`. In the three register entries the brackets around `await
 * partyRegisters()` are needed, because the property has to be read from the loaded module and not
 * from the promise.
 */
export const specialReportScreens = [
  screen(
    AppReportsSpecialReportsAccountConfirmationRoute,
    () => import('~/reports/ledgers/account-confirmation/screen'),
  ),
  screen(
    AppReportsSpecialReportsAccountSummaryRoute,
    () => import('~/reports/ledgers/account-summary/screen'),
  ),
  screen(AppReportsSpecialReportsBillAgeingRoute, () => import('~/reports/outstanding/bill-ageing/screen')),
  screen(AppReportsSpecialReportsBookDebitsRoute, outstanding('BookDebits')),
  screen(
    AppReportsSpecialReportsCashDiscountRoute,
    () => import('~/reports/outstanding/cash-discount/screen'),
  ),
  screen(AppReportsSpecialReportsCreditorsDebtorsStatementRoute, outstanding('CreditorsDebtors')),
  screen(AppReportsSpecialReportsCustomerListRoute, () => import('~/reports/ledgers/customer-list/screen')),
  screen(AppReportsSpecialReportsCustomerMonthlySalesRoute, months('CustomerMonthlySales')),
  screen(AppReportsSpecialReportsCustomerOutstandingStatementRoute, outstanding('CustomerOutstanding')),
  screen(
    AppReportsSpecialReportsDailyStockStatementRoute,
    () => import('~/reports/stock/daily-stock/screen'),
  ),
  screen(AppReportsSpecialReportsMonthlyReceiptsRoute, months('MonthlyReceipts')),
  screen(AppReportsSpecialReportsNearExpiryStocksRoute, () => import('~/reports/stock/near-expiry/screen')),
  screen(AppReportsSpecialReportsOutstandingAccountGroupRoute, outstanding('GroupOutstanding')),
  screen(AppReportsSpecialReportsOutstandingCategoryRoute, outstanding('CategoryOutstanding')),
  screen(AppReportsSpecialReportsOutstandingDetailedRoute, outstanding('DetailedOutstanding')),
  screen(
    AppReportsSpecialReportsOutstandingInterestRoute,
    () => import('~/reports/interest/outstanding-interest/screen'),
  ),
  screen(AppReportsSpecialReportsOutstandingRepresentativeRoute, outstanding('RepresentativeOutstanding')),
  screen(
    AppReportsSpecialReportsPendingDeliveryNotesRoute,
    () => import('~/reports/goods/pending-delivery-notes/screen'),
  ),
  screen(AppReportsSpecialReportsProductMonthlyPurchasesRoute, months('ProductMonthlyPurchases')),
  screen(AppReportsSpecialReportsProductMonthlySalesRoute, months('ProductMonthlySales')),
  screen(
    AppReportsSpecialReportsPurchaseDueDatesRoute,
    () => import('~/reports/outstanding/purchase-due-dates/screen'),
  ),
  screen(AppReportsSpecialReportsRateDifferenceRoute, () => import('~/reports/goods/rate-difference/screen')),
  screen(AppReportsSpecialReportsPurchaseRegisterRoute, async () => ({
    Screen: (await partyRegisters()).PurchaseRegister,
  })),
  screen(AppReportsSpecialReportsRepresentativeSalesRoute, async () => ({
    Screen: (await partyRegisters()).RepresentativeSales,
  })),
  screen(AppReportsSpecialReportsSalesRegisterRoute, async () => ({
    Screen: (await partyRegisters()).SalesRegister,
  })),
  screen(AppReportsSpecialReportsSupplierOutstandingStatementRoute, outstanding('SupplierOutstanding')),
  screen(AppReportsSpecialReportsSeedStockRoute, () => import('~/reports/stock/seed-stock/screen')),
] as const;
