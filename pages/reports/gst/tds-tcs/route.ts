/*
 * Holds the choices of the TDS and TCS statement and reads them from its address. The lists of
 * options feed the select fields, the check of the address and, through their constant types, the
 * types of the search. What parseTdsTcsSearch returns is used by the screen, the columns and the
 * model, with the rate and the minimum still as text.
 */
import { createRoute } from '@tanstack/react-router';
import { searchAmount } from '~/kit/figures/amount-text';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import {
  parseReportSearch,
  type ReportSearchCommon,
  reportSearchDefaults,
} from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice } from '~/runtime/search/search-readers';

export const tdsTcsSideOptions = [
  { value: 'sales', label: 'Sales' },
  { value: 'purchases', label: 'Purchases' },
] as const;
export const tdsTcsTaxOptions = [
  { value: 'tcs', label: 'T C S' },
  { value: 'tds', label: 'T D S' },
] as const;
/**
 * Where the amount is picked, anything but "net" means the gross amount, so a third basis would
 * need its own case in buildTdsTcsLines and in the titles.
 */
export const tdsTcsBasisOptions = [
  { value: 'taxable', label: 'Taxable value' },
  { value: 'net', label: 'Net value' },
] as const;

/**
 * One list for the address, the sorting and the keys of the column table; a new column belongs
 * here too.
 */
export const tdsTcsSortKeys = ['item', 'city', 'pan', 'amount', 'tax'] as const;
/**
 * The party, the amount and the tax can't be hidden, as they aren't in this list.
 */
export const tdsTcsHideable = ['city', 'pan'] as const;

export interface TdsTcsSearch extends ReportSearchCommon, PeriodSearch {
  side: (typeof tdsTcsSideOptions)[number]['value'];
  tax: (typeof tdsTcsTaxOptions)[number]['value'];
  basis: (typeof tdsTcsBasisOptions)[number]['value'];
  /** The rate as it was typed; empty when it is none. */
  rate: string;
  /**
   * Kept as text, like the rate, so that an empty field differs from a typed 0; the model makes
   * the number.
   */
  min: string;
}

/**
 * These also serve as the fallbacks in parseTdsTcsSearch, so the two can't drift apart.
 */
export const tdsTcsDefaults = {
  ...reportSearchDefaults,
  side: 'sales',
  tax: 'tcs',
  basis: 'taxable',
  rate: '',
  min: '',
} as const;

export function parseTdsTcsSearch(search: RawSearch): TdsTcsSearch {
  return {
    ...parseReportSearch(search, tdsTcsSortKeys, tdsTcsHideable),
    ...parsePeriodSearch(search),
    side: searchChoice(search.side, tdsTcsSideOptions, tdsTcsDefaults.side),
    tax: searchChoice(search.tax, tdsTcsTaxOptions, tdsTcsDefaults.tax),
    basis: searchChoice(search.basis, tdsTcsBasisOptions, tdsTcsDefaults.basis),
    rate: parseTdsTcsRate(search.rate),
    min: searchAmount(search.min),
  };
}

function parseTdsTcsRate(value: unknown): string {
  const rate = searchAmount(value);
  // A rate has to be below 100: "99.99" stays, while "100" becomes empty. Text that is no number
  // would fail the comparison as well and become empty.
  return Number(rate) < 100 ? rate : '';
}

export const AppReportsGstReportsTdsTcsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/gst-reports/tds-tcs',
  ...screenSearch(parseTdsTcsSearch),
});
