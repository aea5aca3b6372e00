/*
 * Shows trade day by day or month by month for sales or purchases, and opens the bills behind a
 * row. The search in the address drives everything: it sets the period and the query, the answer
 * is mapped to day rows, and those are sorted or gathered into months for the shared report
 * screen. Choices go back through `patch`, which changes the search and starts the same path
 * again. Two thin components at the end bind the one screen to its two routes.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  getDayToDayPurchases,
  getDayToDaySales,
} from '@zarvo/native-contract/books/reports/analytics/day-to-day';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatReportAmount } from '~/kit/figures/formats';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { type ShownQuery, shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useCategories } from '~/reports/stock/stock-items';
import { booksQuery } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { type DayTradeKind, dayTradeColumns, dayTradeNames, dayTradePaper } from './columns';
import { DayChoices } from './day-choices';
import { buildDayTradeRows, type DayTradeRow, purchasesDayRow, salesDayRow } from './model';
import {
  AppReportsAnalyticalReportsDayToDayPurchasesRoute,
  AppReportsAnalyticalReportsDayToDaySalesRoute,
  type DayTradeSearch,
  dayTradeSortKeys,
  dayTradeViews,
  parseDayTradeSearch,
} from './route';

/**
 * One shared array stands in while there is no answer. A fresh `[]` on each render would change
 * the dependency of the `view` memo and rebuild the rows each time.
 */
const NO_DAYS: DayTradeRow[] = [];

/**
 * Pairs the request with the step that turns its answer into day rows. The dates come from the
 * caller's period and not from `search`. The view is not part of the request, since months are
 * gathered afterwards from the same days.
 */
function dayTradeQuery(
  kind: DayTradeKind,
  search: DayTradeSearch,
  start_date: string,
  end_date: string,
): ShownQuery<DayTradeRow[]> {
  const { category, tax, returns } = search;
  const asked = { start_date, end_date, category, with_tax: tax };
  // Purchases go out without payment and GST filters. The type is R for returns under both kinds,
  // but bills are P for purchases and S for sales.
  if (kind === 'purchases') {
    const query = { ...asked, type: returns ? ('R' as const) : ('P' as const) };
    return shownQuery(booksQuery(getDayToDayPurchases, { query }), ({ data }) => data.map(purchasesDayRow));
  }
  const query = {
    ...asked,
    type: returns ? ('R' as const) : ('S' as const),
    ...saleBillFilterParams(search),
  };
  return shownQuery(booksQuery(getDayToDaySales, { query }), ({ data }) => data.map(salesDayRow));
}

/**
 * The hooks build on each other in order: the period needs `patch`, the query needs the period,
 * and the rows need both the answer and the table. `view` from the search is renamed `by`, because
 * `view` is the built list here.
 */
function DayTradeScreen({ kind, search }: { kind: DayTradeKind; search: DayTradeSearch }) {
  const { category, returns, tax, view: by, sort, pay, gst } = search;
  const patch = useSearchPatch(parseDayTradeSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { categories, nameOf } = useCategories();
  // The second argument stays false until both ends of the period are set.
  const { answer: days = NO_DAYS, state } = useReportAnswer(
    dayTradeQuery(kind, search, start, end),
    Boolean(start && end),
  );
  // Depends on just the values that shape the columns, so a new sort or date keeps the same table
  // object.
  const table = useMemo(() => dayTradeColumns(kind, { view: by, returns }), [kind, by, returns]);
  // Sorting and switching between day and month work on the days already held; the period is
  // needed here to clip the first and last month.
  const view = useMemo(
    () => buildDayTradeRows(days, { view: by, sort }, start, end, table),
    [days, by, sort, start, end, table],
  );
  const noun = returns ? 'Returns' : dayTradeNames[kind];
  // The view that the `view` key would switch to: from day it is "Month wise", from month "Day
  // wise".
  const other = by === 'day' ? dayTradeViews[1] : dayTradeViews[0];

  // Carries the row's own dates, and not those of the whole period, to the bill list. A row for 5
  // June opens with 5 June as both start and end.
  const open = (row: ReportRow<DayTradeRow>) => {
    // Group rows have no `from` and `to`, so this check must come before they are read.
    if (isGroupRow(row)) return;
    const stretch = { category, returns, start_date: row.from, end_date: row.to };
    if (kind === 'purchases') {
      void navigate({ to: '/reports/analytical-reports/bill-wise-purchases', search: stretch });
    } else {
      // Payment and GST go along for sales, so that the bills opened are narrowed in the same way
      // as the row's figures.
      void navigate({ to: '/reports/analytical-reports/bill-wise-sales', search: { ...stretch, pay, gst } });
    }
  };

  // Two columns are pinned by month, because the year then stands beside the month name. The
  // `view` key clears `at` and `sort`, as the View field does, since day rows and month rows have
  // different ids. With no category chosen, an empty string reaches the paper, which then leaves
  // out its group line.
  return (
    <StockVariantScreen
      title={`Day to Day ${dayTradeNames[kind]}`}
      help={<Help kind={kind} />}
      prefix="day-trade"
      search={search}
      patch={patch}
      fields={<DayChoices {...{ kind, search, patch, period, categories }} />}
      findable={false}
      markable={false}
      things={`${by}s`}
      table={table}
      view={view}
      sortKeys={dayTradeSortKeys}
      totalLabel="Total"
      pinned={by === 'month' ? 2 : 1}
      {...state}
      emptyText={`No ${noun.toLowerCase()} in this period.`}
      status={
        <>
          <span>{counted(view.count, by)}</span>
          <span>
            Total {noun} <b>{formatReportAmount(view.totals.total)}</b>
          </span>
          <span>Tax {tax === 'Y' ? 'included' : 'excluded'}</span>
        </>
      }
      onOpen={open}
      openLabel="Bills"
      keys={{ view: () => void patch({ view: other.value, at: '', sort: '' }) }}
      legend={[['view', other.label]]}
      prints={printed => [dayTradePaper(printed, kind, search, category && nameOf(category))]}
    />
  );
}

/**
 * The sentence on payment and GST is shown for sales alone, to match the fields that `DayChoices`
 * draws.
 */
function Help({ kind }: { kind: DayTradeKind }) {
  return (
    <>
      <p>
        What was {kind === 'sales' ? 'sold' : 'bought'} on each day, on credit, for cash and by card or
        wallet. Tax chooses whether GST is included, Returns shows the returns in place of the bills.
        {kind === 'sales' &&
          ' Payment narrows to cash or credit bills, GST to customers with or without a GSTIN.'}{' '}
        {keyText('view')} switches to one line per month and back.
      </p>
      <p>
        Click a column title to sort by it, and again to reverse. Enter opens the bills of the day or month.
        Every choice is kept in the page address, so a copied link opens the same report. F10 prints it.
      </p>
    </>
  );
}

/**
 * Reads the search of the sales route, so it has to be rendered under that route; the purchases
 * component is tied to its own route in the same way.
 */
export function DayToDaySales() {
  return <DayTradeScreen kind="sales" search={AppReportsAnalyticalReportsDayToDaySalesRoute.useSearch()} />;
}

export function DayToDayPurchases() {
  return (
    <DayTradeScreen kind="purchases" search={AppReportsAnalyticalReportsDayToDayPurchasesRoute.useSearch()} />
  );
}
