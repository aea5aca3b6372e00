/*
 * Defines the addresses of the four monthly reports and how their search is read. All four share
 * one shape, `MonthlySearch`, and `parseMonthlySearch` sets the fields that a report does not use
 * to fixed values. The fields, the query and the printed sheet can therefore read any of them
 * without asking first whether it applies. The option lists serve both as the choices on screen
 * and as the values accepted from an address.
 */
import { createRoute } from '@tanstack/react-router';
import { financialYearMonths } from '@zarvo/values/months';
import {
  parseSaleBillFilters,
  type SaleBillFilters,
  saleBillFilterDefaults,
} from '~/kit/filters/sale-bill-filters';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchFlag,
  searchList,
  searchText,
} from '~/runtime/search/search-readers';

export type MonthlyReport = 'customers' | 'products' | 'purchases' | 'receipts';

export const monthlySortKeys = ['item', ...financialYearMonths, 'total'] as const;
/**
 * The name and the total are not among these, so they cannot be hidden.
 */
export const monthlyOptionalColumns = ['serial', ...financialYearMonths] as const;

export const monthlyByOptions = [
  { value: 'area', label: 'Area' },
  { value: 'representative', label: 'Representative' },
] as const;

export const monthlyProductRowsOptions = [
  { value: 'group', label: 'Group' },
  { value: 'technical', label: 'Technical name' },
] as const;

export const monthlyPurchaseRowsOptions = [
  { value: 'item', label: 'Product' },
  { value: 'group', label: 'Group' },
] as const;

export interface MonthlySearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  /** Returns are taken off the figures. */
  returns: boolean;
  /**
   * Matters for customers and receipts; the other reports always have 'area'.
   */
  by: (typeof monthlyByOptions)[number]['value'];
  /**
   * Products have 'group' or 'technical', purchases 'item' or 'group', and customers and receipts
   * always 'group'.
   */
  rows: (typeof monthlyProductRowsOptions | typeof monthlyPurchaseRowsOptions)[number]['value'];
  /** The names of item companies. */
  mfr: string[];
  /** The ids of a category and of a supplier's account. */
  category: string;
  /**
   * Empty for all suppliers, and in every report but purchases.
   */
  supplier: string;
  /** The names of groups in capitals. The parties of the rows are chosen by their ids, other rows by their names. */
  group: string[];
  /**
   * Filled only for customers, receipts and technical names.
   */
  party: string[];
}

/**
 * Reads an address for one report. A choice that the report lacks is dropped even if the address
 * names it: `mfr` given to receipts comes out as an empty list, and `returns=false` as true.
 */
export function parseMonthlySearch(report: MonthlyReport, search: RawSearch): MonthlySearch {
  const isOfProducts = report === 'products';
  const isOfPurchases = report === 'purchases';
  const isOfSales = isOfProducts || report === 'customers';
  const isOfCustomers = !isOfProducts && !isOfPurchases;
  // For customers and receipts the first argument is `false`, which matches no option, so they get
  // 'group' even when the address says 'technical'.
  const rows = isOfPurchases
    ? searchChoice(search.rows, monthlyPurchaseRowsOptions, 'item')
    : searchChoice(isOfProducts && search.rows, monthlyProductRowsOptions, 'group');
  // Only products can be technical, as the list for purchases has no such value.
  const isTechnical = rows === 'technical';
  return {
    ...parseReportSearch(search, monthlySortKeys, monthlyOptionalColumns),
    ...parsePeriodSearch(search),
    ...(isOfSales ? parseSaleBillFilters(search) : saleBillFilterDefaults),
    returns: !isOfSales || searchFlag(search.returns, true),
    by: searchChoice(isOfCustomers && search.by, monthlyByOptions, 'area'),
    rows,
    mfr: report === 'receipts' || isTechnical ? [] : searchList(search.mfr),
    category: isTechnical ? searchText(search.category) : '',
    supplier: isOfPurchases ? searchText(search.supplier) : '',
    group: isOfProducts ? [] : searchList(search.group),
    party: isOfCustomers || isTechnical ? searchList(search.party) : [],
  };
}

/**
 * Binds the parser to one report, so each route below must name the report that its path stands
 * for.
 */
const searchOf = (report: MonthlyReport) => screenSearch(search => parseMonthlySearch(report, search));

export const AppReportsSpecialReportsCustomerMonthlySalesRoute = createRoute({
  // A function, as the router asks for, so that the parent is looked up only when the route tree
  // is put together.
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/customer-monthly-sales',
  ...searchOf('customers'),
});

/**
 * Keeps the bill filters and returns, then companies for groups, or category and parties for
 * technical names; `group` stays empty.
 */
export const AppReportsSpecialReportsProductMonthlySalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/product-monthly-sales',
  ...searchOf('products'),
});

/**
 * Keeps supplier, companies and groups; the bill filters stand at their defaults and parties are
 * dropped.
 */
export const AppReportsSpecialReportsProductMonthlyPurchasesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/product-monthly-purchases',
  ...searchOf('purchases'),
});

/**
 * Keeps the grouping, groups and customers; companies are dropped and the bill filters stand at
 * their defaults.
 */
export const AppReportsSpecialReportsMonthlyReceiptsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/monthly-receipts',
  ...searchOf('receipts'),
});
