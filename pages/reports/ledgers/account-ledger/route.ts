/*
 * Declares the four ledger routes, which differ only in their paths. They share one search, read
 * by `parseLedgerVariantSearch`, so `AccountLedger` can take the search of whichever route shows
 * it and write changes back through the same parser.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type RawSearch, searchText } from '~/runtime/search/search-readers';
import { type LedgerSearch, parseLedgerSearch } from '../ledger-search';

/**
 * An empty `account` or `category` means that none is chosen yet.
 */
export interface LedgerVariantSearch extends LedgerSearch {
  account: string;
  /** The id of an item category, for the ledger of one. */
  category: string;
}

export function parseLedgerVariantSearch(search: RawSearch): LedgerVariantSearch {
  return {
    ...parseLedgerSearch(search),
    account: searchText(search.account),
    category: searchText(search.category),
  };
}

/**
 * Made once and spread into each route below, so a change to the parser reaches all four.
 */
const search = screenSearch(parseLedgerVariantSearch);

/**
 * Other screens link here with an account and two dates, among them the account confirmation and
 * the sales ledger's days, so these search names must stay in step with those links.
 */
export const AppReportsFinancialReportsLedgerRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/ledger',
  ...search,
});

export const AppReportsFinancialReportsAccountCopyRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/account-copy',
  ...search,
});

export const AppReportsFinancialReportsCategoryWiseLedgerRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/category-wise-ledger',
  ...search,
});

export const AppReportsFinancialReportsSalesLedgerRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/sales-ledger',
  ...search,
});
