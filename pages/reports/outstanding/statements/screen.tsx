/*
 * Shows any of the eight outstanding statements and, for the detailed one, its monthly summary.
 * The search decides which of two queries is enabled; the answered accounts are then filtered,
 * grouped and sorted in the browser by buildOutstandingLines. Both views go through
 * StockVariantScreen with a shared set of props. A changed choice travels through patch into the
 * search and comes back as new props, so the search is the one place where choices live.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { listCategories } from '@zarvo/native-contract/books/items/items';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import type { ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { isGroupRow, plainView, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { outstandingQuery } from './answers';
import { outstandingColumns } from './columns';
import { OutstandingFields } from './fields';
import { OutstandingHelp } from './help';
import { buildOutstandingLines } from './model';
import { MONTH_COLUMNS, outstandingMonthsQuery } from './months';
import { monthsPaper, outstandingPaper } from './paper';
import { type OutstandingSearch, outstandingHideable, outstandingSortKeys } from './route';
import { type OutstandingKind, outstandingVariants } from './variants';

/**
 * Kept outside the component so that it is the same array at each render; a fresh [] would make
 * the memo of the view run again every time while no answer is there.
 */
const NO_ACCOUNTS: ReportLine[] = [];
const NO_MONTHS = plainView<ReportLine>([]);
/**
 * No sort keys are offered for the months, which stay in the order of the answer.
 */
const NOT_SORTED: string[] = [];

interface OutstandingStatementProps {
  kind: OutstandingKind;
  search: OutstandingSearch;
  patch: SearchPatch<OutstandingSearch>;
  period: ReportPeriod;
}

/** The screen of all eight statements. */
export function OutstandingStatement({ kind, search, patch, period }: OutstandingStatementProps) {
  const { title, groupTitle } = outstandingVariants[kind];
  const navigate = useNavigate();
  const { start, end } = period;
  // Both ends of the period have to be known before anything is asked.
  const isReady = Boolean(start && end);
  const isMonthly = kind === 'detail' && search.view === 'monthly';
  // At most one of the two flags is true, so accounts and months are not asked for together. Both
  // hooks still have to run at every render, because React relies on a fixed order of hooks; the
  // branch on isMonthly therefore comes after all of them.
  const accounts = useReportAnswer(outstandingQuery(kind, period, search), isReady && !isMonthly);
  const months = useReportAnswer(outstandingMonthsQuery(period, search), isReady && isMonthly);
  // The categories serve just to print names in place of ids, so they are not fetched while none
  // is chosen.
  const { data: categories = [] } = useQuery({
    ...booksQuery(listCategories),
    enabled: search.categories.length > 0,
  });
  // Until the list has arrived, or if an id is not in it, the id itself stands in for the name.
  const categoryNames = search.categories.map(id => categories.find(found => found.id === id)?.name ?? id);

  const lines = accounts.answer ?? NO_ACCOUNTS;
  // The fields are taken out one by one because the memos below compare them singly: hiding a
  // column changes the search but rebuilds neither the table nor the lines.
  const { party, groups, zero, balance, aged, min, max, q, sort, summary, days } = search;
  const table = useMemo(
    () => outstandingColumns(kind, { summary, balance, aged, days }),
    [kind, summary, balance, aged, days],
  );
  // The find text and the sort order are applied here, on accounts already answered. A new field
  // that buildOutstandingLines reads must be added both to its argument and to this list, or the
  // view goes stale.
  const view = useMemo(
    () =>
      buildOutstandingLines(kind, lines, { party, groups, zero, balance, aged, min, max, q, sort }, table),
    [kind, lines, party, groups, zero, balance, aged, min, max, q, sort, table],
  );

  // Props for both views. The group choices come from the view of accounts, so they are built from
  // the empty list while the months are shown, and the loading state of the accounts is ignored
  // then.
  const shell = {
    title,
    help: <OutstandingHelp kind={kind} />,
    prefix: `outstanding-${kind}`,
    search,
    patch,
    fields: (
      <OutstandingFields
        {...{ kind, search, patch, period }}
        groupChoices={view.groupChoices}
        loading={!isMonthly && accounts.state.loading}
      />
    ),
  };
  // From here on the accounts are not needed. Months can be neither found, marked nor sorted.
  if (isMonthly) {
    const shown = months.answer ?? NO_MONTHS;
    return (
      <StockVariantScreen
        {...shell}
        {...months.state}
        widthKey="Month wise summary"
        things="months"
        findable={false}
        markable={false}
        table={MONTH_COLUMNS}
        view={shown}
        sortKeys={NOT_SORTED}
        totalLabel="Grand Totals"
        emptyText="No sales or receipts in this period."
        prints={({ total }) => [monthsPaper(period, search, total)]}
      />
    );
  }

  // Opens the ledger of an account for the same period. A group row has no ledger, so it is passed
  // over.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    // Should the start be empty, the end date serves as both ends, and the ledger covers that
    // single day.
    const account = { account: row.id, start_date: start || end, end_date: end };
    void navigate({ to: '/reports/financial-reports/ledger', search: account });
  };
  // The net is debit less credit: 500 Dr and 700 Cr give -200, which formatBalance puts into words
  // for the status line.
  const { closing_dr = 0, closing_cr = 0 } = view.totals;
  // Counts the outermost groups alone; areas nested under a representative have a level and would
  // swell the number.
  const outermost = view.rows.filter(row => isGroupRow(row) && !row.level).length;
  return (
    <StockVariantScreen
      {...shell}
      {...accounts.state}
      things="accounts"
      findPlaceholder="Account, mobile, area…"
      table={table}
      view={view}
      sortKeys={outstandingSortKeys}
      hideable={outstandingHideable}
      foldable={groupTitle !== undefined}
      pinned={kind === 'book-debits' && !search.hide.includes('date') ? 2 : 1}
      onOpen={open}
      openLabel="Ledger"
      jumpLabel="Jump to account"
      emptyText={lines.length ? 'No accounts match these choices.' : 'No accounts for this period.'}
      status={
        <>
          <span>
            {counted(view.lines.length, 'account')}
            {groupTitle && ` in ${counted(outermost, 'group')}`}
          </span>
          <span>
            Closing Dr {formatFixedAmount(closing_dr)} · Cr {formatFixedAmount(closing_cr)}
          </span>
          <span>Net {formatBalance(closing_dr - closing_cr)}</span>
        </>
      }
      prints={printed => [outstandingPaper(kind, printed, period, search, categoryNames)]}
    />
  );
}
