/*
 * Turns the entries of the series report into report lines, drops those that the search text
 * doesn't match, and lets buildVariantView make the sorted view from the rest.
 */
import type { InvoiceSeriesEntry } from '@zarvo/native-contract/books/reports/gst/invoice-series-status';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type InvoiceSeriesSearch, invoiceSeriesSortKeys } from './route';

export function buildInvoiceSeriesRows(
  entries: readonly InvoiceSeriesEntry[],
  { sort, q }: Pick<InvoiceSeriesSearch, 'sort' | 'q'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // The first number is part of the id because a series with a gap has several entries, which
  // share the series id. `name` holds the series alone, and the screen counts distinct series by
  // it.
  const lines = entries.map(
    (entry): ReportLine => ({
      kind: 'line',
      id: `${entry.document_series_id}|${entry.min_series_number}`,
      item: '',
      name: entry.series,
      text: { series: entry.series, description: entry.description },
      figures: {
        first: entry.min_series_number,
        last: entry.max_series_number,
        span: entry.span,
        missing: entry.missing_count,
        issued: entry.used_count,
      },
    }),
  );
  // The filter runs first, so the view is built from the found lines only.
  return buildVariantView(lines.filter(reportLineMatcher(q)), {
    sort,
    sortKeys: invoiceSeriesSortKeys,
    table,
  });
}
