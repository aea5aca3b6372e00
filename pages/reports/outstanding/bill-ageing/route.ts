/*
 * Reads the address of the bill ageing report into its choices and declares the route. The option
 * lists here serve the parser, the types and the fields of the screen alike, so a choice is added
 * in one place. Day boundaries are read by a parser of their own.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  type RawSearch,
  searchChoice,
  searchDate,
  searchFlag,
  searchList,
} from '~/runtime/search/search-readers';
import { type DayBoundaries, parseDayBoundaries } from '../day-boundaries';

export const billAgeingPartyOptions = [
  { value: 'customer', label: 'Customer' },
  { value: 'supplier', label: 'Supplier' },
  { value: 'farmer', label: 'Farmer' },
] as const;
export const billAgeingGroupByOptions = [
  { value: 'area', label: 'Area' },
  { value: 'representative', label: 'Representative' },
] as const;

export const billAgeingSortKeys = ['party', 'mobile', 'r1', 'r2', 'r3', 'r4', 'r5', 'closing'] as const;
/**
 * Mobile is the one column that can be hidden; the screen offers this only when some line has a
 * number.
 */
export const billAgeingHideable = ['mobile'] as const;

export interface BillAgeingSearch extends ReportSearchCommon, DayBoundaries {
  as_on: string | undefined;
  party: (typeof billAgeingPartyOptions)[number]['value'];
  by: (typeof billAgeingGroupByOptions)[number]['value'];
  /**
   * An empty list sets no limit: the field then shows all groups as chosen.
   */
  groups: string[];
  /** Lists parties without an area or representative, too. */
  unassigned: boolean;
}

/**
 * The sort used when the address names none. The screen compares with the same key to leave the
 * usual order off the paper.
 */
const BY_NAME = 'party';

/**
 * The party is settled first because the grouping depends on it. Only customers can be grouped by
 * representative; an address that asks for it with a supplier or farmer gets area instead.
 */
export function parseBillAgeingSearch(search: RawSearch): BillAgeingSearch {
  const common = parseReportSearch(search, billAgeingSortKeys, billAgeingHideable);
  const party = searchChoice(search.party, billAgeingPartyOptions, 'customer');
  return {
    ...common,
    sort: common.sort || BY_NAME,
    ...parseDayBoundaries(search),
    as_on: searchDate(search.as_on),
    party,
    by: party === 'customer' ? searchChoice(search.by, billAgeingGroupByOptions, 'area') : 'area',
    groups: searchList(search.groups),
    unassigned: searchFlag(search.unassigned, false),
  };
}

export const AppReportsSpecialReportsBillAgeingRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/special-reports/bill-ageing',
  ...screenSearch(parseBillAgeingSearch),
});
