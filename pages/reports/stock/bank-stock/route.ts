import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import {
  optionalNumber,
  type RawSearch,
  searchChoice,
  searchDate,
  searchText,
} from '~/runtime/search/search-readers';

export const bankStockSortKeys = ['item', 'qty', 'price', 'amount'] as const;
export const bankStockHideable = ['serial'] as const;

export const bankStockReports = [
  { value: 'new', label: 'By value' },
  { value: 'old', label: 'By category' },
] as const;

export const bankStockRates = [
  { value: 'actual', label: 'Actual' },
  { value: 'increase', label: 'Increase' },
  { value: 'decrease', label: 'Decrease' },
] as const;

export interface BankStockSearch extends ReportSearchCommon {
  date: string | undefined;
  report: (typeof bankStockReports)[number]['value'];
  bank: string;
  /** For the statement by value: the city of the bank, and the amount up to which it wants to see stock. */
  city: string;
  target: string;
  /** For the statement by category: prices go up or down by a percentage. */
  rate: (typeof bankStockRates)[number]['value'];
  pct: string;
}

/** The largest percentage that prices go up or down by. */
export const MOST_PERCENT = 99.99;

export function parseBankStockSearch(search: RawSearch): BankStockSearch {
  const report = searchChoice(search.report, bankStockReports, 'new');
  const isByValue = report === 'new';
  const rate = isByValue ? 'actual' : searchChoice(search.rate, bankStockRates, 'actual');
  return {
    ...parseReportSearch(search, bankStockSortKeys, bankStockHideable),
    date: searchDate(search.date),
    report,
    bank: searchText(search.bank),
    city: isByValue ? searchText(search.city) : '',
    target: isByValue ? searchDecimal(search.target) : '',
    rate,
    pct: rate === 'actual' ? '' : searchDecimal(search.pct, MOST_PERCENT),
  };
}

/** A number as a text; empty for what isn't one of 0 or more. */
function searchDecimal(value: unknown, most = Number.POSITIVE_INFINITY): string {
  const number = optionalNumber(value);
  if (number === undefined || number < 0) return '';
  return number > most ? String(most) : searchText(value).trim();
}

export const AppReportsStockReportsBankStockRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/stock-reports/bank-stock',
  ...screenSearch(parseBankStockSearch),
});
