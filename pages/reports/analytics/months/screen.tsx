/*
 * Shows four reports by month through one shared screen: customers, products, purchases and
 * receipts. The search in the URL is the shared state. It sets the period, the query and the
 * filters, and `patch` writes changes back through the report's own parser. The answer's lines and
 * the column table go into `buildMonthlyLines`, whose view then feeds the list and the status
 * line. Opening a row either narrows the report to a group or leaves for a ledger or a stock
 * report with the same dates.
 */
import { useNavigate } from '@tanstack/react-router';
import { counted, countedOf } from '@zarvo/values/format';
import { SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { useMemo } from 'react';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useAccountOptions } from '~/masters/account-picker';
import { useOpenStockLedger } from '~/reports/stock/open-stock-ledger';
import { useCategories } from '~/reports/stock/stock-items';
import { monthlyColumns, monthlyPaper } from './columns';
import { monthlyHelp } from './help';
import { monthlyFormat, monthlyReportKinds, monthlyUnitNote, nothingMonthly } from './kinds';
import { buildMonthlyLines, monthlyFilterChoices } from './model';
import { MonthChoices } from './month-choices';
import { monthlyReportQuery } from './query';
import {
  AppReportsSpecialReportsCustomerMonthlySalesRoute,
  AppReportsSpecialReportsMonthlyReceiptsRoute,
  AppReportsSpecialReportsProductMonthlyPurchasesRoute,
  AppReportsSpecialReportsProductMonthlySalesRoute,
  type MonthlyReport,
  type MonthlySearch,
  monthlyOptionalColumns,
  monthlySortKeys,
  parseMonthlySearch,
} from './route';

/**
 * These two lists live outside the component so that they stay the same object from one render to
 * the next. `NO_LINES` is a dependency of the memos below, and a fresh `[]` would make them run
 * again on every render while no answer is there.
 */
const NO_ACCOUNTS: string[] = [];
const NO_LINES: ReportLine[] = [];

function MonthAnalysisScreen({ report, search }: { report: MonthlyReport; search: MonthlySearch }) {
  const { rows, by, returns, q, sort, group, party, category, supplier } = search;
  const { title, money, things } = monthlyReportKinds[report];
  // A patch is parsed for this report before it is used, so a change can't bring in a value that
  // the report's parser wouldn't let through from the URL.
  const patch = useSearchPatch(raw => parseMonthlySearch(report, raw));
  const navigate = useNavigate();
  const openLedger = useOpenStockLedger();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { categories, nameOf } = useCategories();
  // Hooks must run on every render, so the other three reports call this one too, with an empty
  // list of types.
  const { options: suppliers } = useAccountOptions(report === 'purchases' ? SUPPLIER_TYPES : NO_ACCOUNTS);
  // The second argument stays false while either end of the period is empty, as the query is built
  // from both dates.
  const { answer, state } = useReportAnswer(
    monthlyReportQuery(report, search, start, end),
    Boolean(start && end),
  );
  // Keeps the memos working on a list before the answer comes. Loading is still told from `answer`
  // itself, since an empty list may also be a real answer.
  const lines = answer ?? NO_LINES;
  const table = useMemo(() => monthlyColumns(report, rows), [report, rows]);
  const view = useMemo(
    () => buildMonthlyLines(report, lines, { q, sort, group, party }, table),
    [report, lines, q, sort, group, party, table],
  );
  // The choices come from the answer's lines and not from the filtered view. Otherwise picking one
  // group would take the others out of the filter.
  const choices = useMemo(() => monthlyFilterChoices(report, lines), [report, lines]);
  const noun = things(rows);
  // The view's rows hold the group rows beside the lines, so the difference is the number of
  // groups: 130 rows with 120 lines make 10 groups.
  const groups = view.rows.length - view.lines.length;
  const hasReturns = report === 'customers' || report === 'products';

  // The order of the tests matters. Group rows go first, as they are no account or product; then
  // the money reports, where the row's id is an account; then products with an item of their own.
  const open = (row: ReportRow) => {
    const dates = { start_date: start, end_date: end };
    if (isGroupRow(row)) {
      // Clears `at` along with choosing the group. A group without a value can't be filtered by,
      // so opening it does nothing.
      if (row.value) void patch({ group: [row.value], at: '' });
    } else if (money) {
      void navigate({ to: '/reports/financial-reports/ledger', search: { ...dates, account: row.id } });
    } else if (row.item) openLedger(row, start, end);
    else {
      // A row without an item has no single stock ledger. The stock statement is narrowed by its
      // name instead: through the `tech` filter for technicals, else through the find text.
      const named = rows === 'technical' ? { tech: [row.name] } : { q: row.name };
      // The statement opens in litres or kilograms, so that it has the same total.
      const statement = { ...dates, ...named, unit: 'bulk' as const };
      void navigate({ to: '/reports/stock-reports/stock-statement', search: statement });
    }
  };

  // The empty text depends on the unfiltered lines: if there are some, the choices hide them; if
  // not, nothing was recorded. On paper a party that is no longer among the choices is told by its
  // key, so the filter still shows.
  return (
    <StockVariantScreen
      title={title}
      help={monthlyHelp(report)}
      prefix="month"
      search={search}
      patch={patch}
      fields={
        <MonthChoices
          {...{ report, search, patch, period, choices, categories, suppliers }}
          loading={answer === undefined}
        />
      }
      findPlaceholder={money ? 'Customer, area…' : 'Product, group…'}
      things={noun}
      table={table}
      view={view}
      foldable={false}
      hasHeadings
      sortKeys={monthlySortKeys}
      hideable={monthlyOptionalColumns}
      {...state}
      emptyText={lines.length ? 'No rows match these choices.' : nothingMonthly(report, rows, 'this period')}
      status={
        <>
          <span>
            {countedOf(view.count, noun)}
            {money && ` in ${counted(groups, by)}`}
          </span>
          <span>
            Total <b>{monthlyFormat(report, rows)(view.totals.total ?? 0)}</b>
          </span>
          <span>
            {monthlyUnitNote(report, rows) || 'Figures in rupees'}
            {hasReturns && ` · returns ${returns ? 'taken off' : 'left out'}`}
          </span>
        </>
      }
      onOpen={open}
      openLabel={money ? 'Ledger' : 'Stock'}
      prints={printed => [
        monthlyPaper(printed, {
          report,
          search,
          category: category && nameOf(category),
          supplier: suppliers.find(({ value }) => value === supplier)?.label ?? '',
          parties: party.map(key => choices.parties.find(({ value }) => value === key)?.label ?? key),
        }),
      ]}
    />
  );
}

/**
 * The four components below differ in their route and their `report`. The two must match, because
 * the search was typed and parsed for that route's report.
 */
export function CustomerMonthlySales() {
  const search = AppReportsSpecialReportsCustomerMonthlySalesRoute.useSearch();
  return <MonthAnalysisScreen report="customers" search={search} />;
}

export function ProductMonthlySales() {
  const search = AppReportsSpecialReportsProductMonthlySalesRoute.useSearch();
  return <MonthAnalysisScreen report="products" search={search} />;
}

export function ProductMonthlyPurchases() {
  const search = AppReportsSpecialReportsProductMonthlyPurchasesRoute.useSearch();
  return <MonthAnalysisScreen report="purchases" search={search} />;
}

export function MonthlyReceipts() {
  const search = AppReportsSpecialReportsMonthlyReceiptsRoute.useSearch();
  return <MonthAnalysisScreen report="receipts" search={search} />;
}
