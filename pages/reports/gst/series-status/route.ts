/*
 * Declares the route of the invoice series screen and the parser of its search, which joins the
 * common report choices with the period.
 */
import { createRoute } from '@tanstack/react-router';
import { AppRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { type PeriodSearch, parsePeriodSearch } from '~/runtime/search/period-search';
import { parseReportSearch, type ReportSearchCommon } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';

/**
 * These names are also the keys of the column table and of each line's texts and figures, so a
 * renamed key has to change in all three.
 */
export const invoiceSeriesSortKeys = [
  'series',
  'description',
  'first',
  'last',
  'span',
  'missing',
  'issued',
] as const;

export type InvoiceSeriesSearch = ReportSearchCommon & PeriodSearch;

export function parseInvoiceSeriesSearch(search: RawSearch): InvoiceSeriesSearch {
  return { ...parseReportSearch(search, invoiceSeriesSortKeys), ...parsePeriodSearch(search) };
}

export const AppReportsFinancialReportsInvoiceSeriesStatusRoute = createRoute({
  getParentRoute: () => AppRoute,
  path: '/reports/financial-reports/invoice-series-status',
  ...screenSearch(parseInvoiceSeriesSearch),
});
