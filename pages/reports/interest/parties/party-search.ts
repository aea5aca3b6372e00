/*
 * Defines what the lists of parties with interest keep in their address, and reads it from the raw
 * search. The party types and sort keys are constant tuples from which the types are derived, so
 * the fields, the columns and the parser share one set of values.
 */
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice, searchList, searchNumber } from '~/runtime/search/search-readers';

export const interestPartyTypeOptions = [
  { value: 'all', label: '* All' },
  { value: 'farmer', label: 'Farmer' },
  { value: 'customer', label: 'Customer' },
  { value: 'customer-supplier', label: 'Customer / Supplier' },
] as const;

/**
 * These names also key the column table and the figures of a line, so a renamed key must change
 * there too.
 */
export const interestOutstandingSortKeys = [
  'party',
  'mobile',
  'opening',
  'debit',
  'credit',
  'closing',
  'interest',
  'total',
] as const;

/** What lists of parties with interest keep in their address. */
export interface InterestPartySearch extends ReportSearchCommon, PeriodSearch {
  rate: number;
  /**
   * The days that `rate` is for: 12 with 360 means 12 percent for 360 days.
   */
  basis: number;
  party_type: (typeof interestPartyTypeOptions)[number]['value'];
  areas: string[];
}

export function parseInterestPartySearch(
  search: RawSearch,
  mostDays: number,
  hideable?: readonly string[],
): InterestPartySearch {
  return {
    ...parseReportSearch(search, interestOutstandingSortKeys, hideable, 'party'),
    ...parsePeriodSearch(search),
    rate: searchNumber(search.rate, 12, 0, 99.99),
    basis: searchNumber(search.basis, 360, 1, mostDays),
    party_type: searchChoice(search.party_type, interestPartyTypeOptions, 'all'),
    areas: searchList(search.areas),
  };
}
