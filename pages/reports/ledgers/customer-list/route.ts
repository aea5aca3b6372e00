/*
 * Gives the customer list its address, its choices and their defaults. The lists of orders and
 * columns are the single source for the types, the parser and the screen's controls, and the
 * columns also key the table and the model's filled record.
 */
import { createRoute } from '@tanstack/react-router';
import { CUSTOMER_TYPES } from '@zarvo/values/party-types';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchList } from '~/runtime/search/search-readers';

export const customerListOrderOptions = [
  { value: 'name', label: 'Alphabetical' },
  { value: 'type', label: 'Account type' },
  { value: 'area', label: 'Area wise' },
] as const;

/** The columns that can stand beside the name, as far as any name fills them. */
export const customerListColumns = [
  'place',
  'mobile',
  'other_phone',
  'contact',
  'pl',
  'agl',
  'aglw',
  'sl',
  'ifms',
  'gstin',
  'aadhaar',
] as const;

/**
 * A copy, because the search type wants a plain array of strings. The parser hands out this same
 * array each time, so it must not be changed in place.
 */
export const customerListDefaultTypes = [...CUSTOMER_TYPES];

export interface CustomerListSearch extends ReportSearchCommon {
  order: (typeof customerListOrderOptions)[number]['value'];
  /** The ids of account types; none for all. */
  types: string[];
  areas: string[];
}

/**
 * Types missing from the address mean the default customer types, while an empty list that is
 * present means all types. Areas need no such difference: missing or empty, they do not narrow the
 * list.
 */
export function parseCustomerListSearch(search: RawSearch): CustomerListSearch {
  return {
    ...parseReportSearch(search, [], customerListColumns),
    order: searchChoice(search.order, customerListOrderOptions, 'name'),
    types: search.types === undefined ? customerListDefaultTypes : searchList(search.types),
    areas: searchList(search.areas),
  };
}

export const AppReportsSpecialReportsCustomerListRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/customer-list',
  ...screenSearch(parseCustomerListSearch),
});
