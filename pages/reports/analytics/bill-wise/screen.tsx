/*
 * Puts the three bill reports on one screen that differs by kind. The choices come from the
 * address, the period and category decide what is fetched, and the bills then pass through filter,
 * sorting and grouping here. The resulting view feeds the list, the status line and the print.
 * Each exported component only reads the search of its own route and names its kind.
 */
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatReportAmount } from '~/kit/figures/formats';
import { type AnswerState, useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { type SearchPatch, useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useCategories, useRequiredCategory } from '~/reports/stock/stock-items';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { BillChoices } from './bill-choices';
import { billWiseColumns, billWisePaper } from './columns';
import { billWiseHelp } from './help';
import { type BillWiseLines, buildBillWiseLines } from './model';
import { billWiseLinesQuery } from './query';
import {
  AppReportsAnalyticalReportsBillWisePurchasesRoute,
  AppReportsAnalyticalReportsBillWiseSalesRoute,
  AppReportsAnalyticalReportsDailySalesDetailRoute,
  type BillWiseSearch,
  billWiseHideable,
  billWiseSortKeys,
  parseBillWiseSearch,
} from './route';
import { type BillWiseKind, billWiseTitles } from './titles';

/**
 * Kept outside the component so that it stays the same object; a new empty list on each render
 * would make the view below be built anew every time.
 */
const NO_BILLS: BillWiseLines = { lines: [], series: [] };

interface BillAnalysisScreenProps {
  kind: BillWiseKind;
  search: BillWiseSearch;
  patch: SearchPatch<BillWiseSearch>;
  /** What the screen waits for, or stands still at, before it can ask for bills. */
  gate?: Partial<AnswerState>;
}

function BillAnalysisScreen({ kind, search, patch, gate }: BillAnalysisScreenProps) {
  const { category, series, channel, returns, sort, q } = search;
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { categories, nameOf } = useCategories();
  // Nothing is asked for until both dates are there, and the daily detail also waits for a
  // category. For the other kinds an empty category is a valid choice and means all of them.
  const { answer, state } = useReportAnswer(
    billWiseLinesQuery(kind, search, start, end),
    Boolean(start && end && (category || kind !== 'daily')),
  );
  const { lines, series: known } = answer ?? NO_BILLS;
  const { title, party } = billWiseTitles(kind, returns);
  // The view depends on this table, so a table made on every render would undo the memo that
  // follows.
  const table = useMemo(() => billWiseColumns(kind, party), [kind, party]);
  // The choices are listed one by one rather than as the whole search, so marking a bill or moving
  // through the list does not sort and group a year of bills again.
  const view = useMemo(
    () => buildBillWiseLines(kind, lines, { series, channel, sort, q }, table),
    [kind, lines, series, channel, sort, q, table],
  );
  // The rows are the bills and their day headings, so the difference is the number of days: 5 rows
  // with 3 bills make 2 days.
  const days = view.rows.length - view.lines.length;

  // The gate is spread after the state of the answer and so wins over it. The fields get the
  // series of the answer itself, not of the empty stand-by, because undefined is what shows them
  // as loading. In print a series without a known name appears as it stands in the address.
  return (
    <StockVariantScreen
      title={title}
      help={billWiseHelp(kind)}
      prefix="bill"
      search={search}
      patch={patch}
      fields={<BillChoices {...{ kind, search, patch, period, categories }} series={answer?.series} />}
      findPlaceholder="Party, bill no, city…"
      things="bills"
      table={table}
      view={view}
      sortKeys={billWiseSortKeys}
      hideable={billWiseHideable}
      {...state}
      {...gate}
      emptyText={lines.length ? 'No bills match these choices.' : 'No bills in this period.'}
      status={
        <>
          <span>
            {counted(view.count, 'bill')} on {counted(days, 'day')}
          </span>
          <span>Total amount {formatReportAmount(view.totals.amount)}</span>
        </>
      }
      onOpen={row => {
        // A day heading has no bill behind it.
        if (!isGroupRow(row)) openBill(row.id);
      }}
      openLabel="Open bill"
      prints={printed => [
        billWisePaper(printed, {
          kind,
          search,
          table,
          category: nameOf(category),
          series: series.map(id => known.find(({ value }) => value === id)?.label ?? id),
        }),
      ]}
    />
  );
}

export function BillWiseSales() {
  const patch = useSearchPatch(parseBillWiseSearch);
  const search = AppReportsAnalyticalReportsBillWiseSalesRoute.useSearch();
  return <BillAnalysisScreen kind="sales" search={search} patch={patch} />;
}

export function BillWisePurchases() {
  const patch = useSearchPatch(parseBillWiseSearch);
  const search = AppReportsAnalyticalReportsBillWisePurchasesRoute.useSearch();
  return <BillAnalysisScreen kind="purchases" search={search} patch={patch} />;
}

export function DailySales() {
  const patch = useSearchPatch(parseBillWiseSearch);
  const search = AppReportsAnalyticalReportsDailySalesDetailRoute.useSearch();
  // The category found here takes the place of the one in the address for both the request and the
  // fields, and the gate tells the screen how things stand while there is none.
  const { category, gate } = useRequiredCategory(search.category, patch);
  return <BillAnalysisScreen kind="daily" search={{ ...search, category }} patch={patch} gate={gate} />;
}
