/*
 * Shows which document numbers of each series were used and which are missing in a period. The
 * search in the URL holds the choices, and `patch` writes changes back to it. The period gives the
 * dates for the query, the entries that come back go through buildInvoiceSeriesRows, and the
 * resulting view feeds the table, the status line and the prints.
 */
import {
  getInvoiceSeriesStatus,
  type InvoiceSeriesEntry,
} from '@zarvo/native-contract/books/reports/gst/invoice-series-status';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatCount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { invoiceSeriesColumns, invoiceSeriesPaper } from './columns';
import { buildInvoiceSeriesRows } from './model';
import {
  invoiceSeriesSortKeys,
  parseInvoiceSeriesSearch,
  AppReportsFinancialReportsInvoiceSeriesStatusRoute as Route,
} from './route';
import styles from './screen.module.css';

/**
 * One shared array, so that `entries` stays the same object from render to render while there is
 * no answer, and the memo below isn't recomputed for nothing.
 */
const NO_ENTRIES: InvoiceSeriesEntry[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { sort, q, at } = search;
  const patch = useSearchPatch(parseInvoiceSeriesSearch);
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The second argument is true only when both dates are filled; an empty text at either end makes
  // it false.
  const { answer, state } = useReportAnswer(
    booksQuery(getInvoiceSeriesStatus, { query: { start_date: start, end_date: end, scope: 'gst' } }),
    Boolean(start && end),
  );
  const entries = answer?.data.entries ?? NO_ENTRIES;
  // Depends on `sort` and `q` instead of the whole search, so a change of any other choice alone
  // leaves the view as it is.
  const view = useMemo(
    () => buildInvoiceSeriesRows(entries, { sort, q }, invoiceSeriesColumns),
    [entries, sort, q],
  );
  // The defaults cover a view whose totals lack these figures, so that the counts below get a
  // number.
  const { missing = 0, issued = 0 } = view.totals;
  // A series with a gap has a line for each part, and counts once.
  const series = `${formatCount(new Set(view.lines.map(({ name }) => name)).size)} series`;

  return (
    <StockVariantScreen
      title="Invoice Series Status"
      help={HELP}
      prefix="series"
      search={search}
      patch={patch}
      fields={<PeriodFields prefix="series" period={period} patch={patch} autoFocus={!at} />}
      findPlaceholder="Series or book…"
      things="series"
      totalLabel={`Total · ${series}`}
      table={invoiceSeriesColumns}
      view={view}
      sortKeys={invoiceSeriesSortKeys}
      pinned={1}
      {...state}
      emptyText="No GST documents in this period."
      status={
        <>
          <span>
            {series} · {counted(issued, 'document')}
          </span>
          <span className={missing > 0 ? styles.alert : undefined}>{counted(missing, 'number')} missing</span>
        </>
      }
      jumpLabel="Jump to series"
      prints={printed => [invoiceSeriesPaper(printed, search)]}
    />
  );
}

/**
 * Stands below Screen, which reads it only when it renders, after the whole module has run.
 */
const HELP = (
  <>
    <p>
      GSTR-1 asks for the numbers of the documents issued in the period. For each series of sales, sales
      returns and credit notes for goods: its first and last number, how many documents they make, how many of
      these were deleted since, and how many are left. A number that no document ever bore ends a line, and
      the next line begins behind it, as in the return's own file.
    </p>
    <p>A click on a column's title sorts. F2 marks series, and F10 then prints only them.</p>
  </>
);
