/*
 * Chooses the request that answers a monthly report and turns its rows into report lines. Only
 * period, companies, bill filters, grouping, category and supplier are sent; the search text, the
 * sort and the chosen groups and parties are left to the model.
 */
import {
  getMonthlyCustomerSales,
  getMonthlyGroupSales,
  getMonthlyPurchases,
  getMonthlyReceipts,
  getMonthlyTechnicalSales,
} from '@zarvo/native-contract/books/reports/analytics/monthly';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { type ShownQuery, shownQuery } from '~/kit/report/report-answer';
import type { ReportLine } from '~/kit/report/report-view';
import { booksQuery } from '~/runtime/books/call-books';
import { monthlyLines } from './model';
import type { MonthlyReport, MonthlySearch } from './route';

export function monthlyReportQuery(
  report: MonthlyReport,
  search: MonthlySearch,
  start_date: string,
  end_date: string,
): ShownQuery<ReportLine[]> {
  const { rows, by, category, supplier } = search;
  const asked = { start_date, end_date, all_history: 'false' as const };
  // The names travel as one JSON text; with none chosen the parameter is left out altogether.
  const companies = search.mfr.length ? { companies: JSON.stringify(search.mfr) } : {};
  const sales = {
    ...asked,
    ...saleBillFilterParams(search),
    include_returns: search.returns ? ('true' as const) : ('false' as const),
  };
  // Functions, so that only the query of the asked report is built.
  const answers = {
    customers: () => booksQuery(getMonthlyCustomerSales, { query: { ...sales, ...companies, group_by: by } }),
    products: () =>
      rows === 'technical'
        ? booksQuery(getMonthlyTechnicalSales, { query: { ...sales, category } })
        : booksQuery(getMonthlyGroupSales, { query: { ...sales, ...companies } }),
    purchases: () => {
      // The parameter takes a list, so the one supplier is wrapped: 'x' is sent as '["x"]'.
      const accounts = supplier ? { accounts: JSON.stringify([supplier]) } : {};
      // Any value other than 'group' asks for single products.
      const group_by = rows === 'group' ? ('product-group' as const) : ('product' as const);
      return booksQuery(getMonthlyPurchases, { query: { ...asked, ...companies, ...accounts, group_by } });
    },
    receipts: () => booksQuery(getMonthlyReceipts, { query: { ...asked, group_by: by } }),
  };
  return shownQuery(answers[report](), ({ data }) => monthlyLines(report, rows, data.rows));
}
