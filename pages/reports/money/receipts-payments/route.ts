/*
 * Reads the address of the receipts and payments list into choices that the screen can use as they
 * are, and declares the route. What is missing gets a default here: receipts, ordered by account,
 * with no minimum.
 */
import { createRoute } from '@tanstack/react-router';
import { searchAmount } from '~/kit/figures/amount-text';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import { type RawSearch, searchChoice } from '~/runtime/search/search-readers';

/**
 * The one source for the options of the field and for the type of the choice. The screen also
 * sends the value as the direction and adds an s to it in its texts, so a new value has to suit
 * both.
 */
export const receiptsPaymentsTypes = [
  { value: 'receipt', label: 'Receipts' },
  { value: 'payment', label: 'Payments' },
] as const;

export const receiptsPaymentsSortKeys = ['account', 'amount'] as const;

export interface ReceiptsPaymentsSearch extends ReportSearchCommon, PeriodSearch {
  type: (typeof receiptsPaymentsTypes)[number]['value'];
  /** The least amount, as it was typed, or empty: accounts with less are left out. */
  min: string;
}

/**
 * The search text is emptied after the common choices are spread, since this list offers no Find.
 */
export function parseReceiptsPaymentsSearch(search: RawSearch): ReceiptsPaymentsSearch {
  const common = parseReportSearch(search, receiptsPaymentsSortKeys);
  return {
    ...common,
    ...parsePeriodSearch(search),
    q: '',
    sort: common.sort || 'account',
    type: searchChoice(search.type, receiptsPaymentsTypes, 'receipt'),
    min: parseMinimum(search.min),
  };
}

/**
 * Used for the address and for the typed field, so both follow one rule. Zero, a negative amount
 * or text that gives no number becomes empty, which means no minimum.
 */
export function parseMinimum(typed: unknown): string {
  const amount = searchAmount(typed);
  return Number(amount) > 0 ? amount : '';
}

export const AppReportsFinancialReportsReceiptsPaymentsRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/receipts-payments',
  ...screenSearch(parseReceiptsPaymentsSearch),
});
