/*
 * Defines the routes of the party and product reports and reads their addresses into one common
 * shape of search. The routes differ only in their path and in the kind that `searchOf` binds to
 * the parser. Which choices a kind has is settled in `parsePartyProductSearch`: one that does not
 * apply gets an empty or neutral value, whatever the address says.
 */
import { createRoute } from '@tanstack/react-router';
import { parseSaleBillFilters, type SaleBillFilters } from '~/kit/filters/sale-bill-filters';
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
import {
  type PartyProductKind,
  type PartyProductOrder,
  type PartyProductView,
  type PartyProductWho,
  partyProductHideable,
  partyProductKinds,
  partyProductOrderOptions,
  partyProductSearchDefaults,
  partyProductSortKeys,
  partyProductViewOptions,
  partyProductWhoOptions,
} from './choices';

export interface PartyProductSearch extends ReportSearchCommon, PeriodSearch, SaleBillFilters {
  /**
   * The id of the account or of the item that the report is about; beside an item, it may name a buyer without an
   * account.
   */
  party: string;
  /**
   * The id of the item in a product's report; empty in a party's.
   */
  product: string;
  /** The ids of the items that a party's report is narrowed to. */
  items: string[];
  view: PartyProductView;
  /**
   * Whether the detail of a party's report lists returns; false in a product's report.
   */
  returns: boolean;
  /** Leaves out goods that came or went with a delivery note and wait for their bill. */
  billed: boolean;
  /**
   * Narrows the customers of a product; `both` for every other kind.
   */
  who: PartyProductWho;
  order: PartyProductOrder;
}

/**
 * Reads the choices for one kind. A customer's report opened with `product=i&order=party` gets an
 * empty product and the order `product`, because `party` is no order of that side. For purchases
 * the bill filters are read from an empty object, so `pay=cash` is dropped. `party` is kept for
 * both sides.
 */
export function parsePartyProductSearch(kind: PartyProductKind, search: RawSearch): PartyProductSearch {
  const { trade, side } = partyProductKinds[kind];
  const usual = partyProductSearchDefaults(kind);
  const isOfParty = side === 'party';
  const isOfSales = trade === 'sales';
  return {
    ...parseReportSearch(search, partyProductSortKeys, partyProductHideable),
    ...parsePeriodSearch(search),
    ...parseSaleBillFilters(isOfSales ? search : {}),
    party: searchText(search.party),
    product: isOfParty ? '' : searchText(search.product),
    items: isOfParty ? searchList(search.items) : [],
    view: searchChoice(search.view, partyProductViewOptions[kind], usual.view),
    returns: isOfParty && searchFlag(search.returns, usual.returns),
    billed: searchFlag(search.billed, usual.billed),
    who: kind === 'product-customers' ? searchChoice(search.who, partyProductWhoOptions, 'both') : 'both',
    order: searchChoice(search.order, partyProductOrderOptions[side], usual.order),
  };
}

/**
 * Gives the route options that read the search for one kind; each route spreads them beside its
 * path.
 */
const searchOf = (kind: PartyProductKind) => screenSearch(search => parsePartyProductSearch(kind, search));

export const AppReportsAnalyticalReportsCustomerVsProductSalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/customer-vs-product-sales',
  ...searchOf('customer-products'),
});

export const AppReportsAnalyticalReportsSupplierVsProductPurchasesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/supplier-vs-product-purchases',
  ...searchOf('supplier-products'),
});

export const AppReportsAnalyticalReportsProductVsCustomerSalesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/product-vs-customer-sales',
  ...searchOf('product-customers'),
});

export const AppReportsAnalyticalReportsProductVsSupplierPurchasesRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/analytical-reports/product-vs-supplier-purchases',
  ...searchOf('product-suppliers'),
});
