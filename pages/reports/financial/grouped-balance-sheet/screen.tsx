/*
 * Shows a balance sheet as on one day, with a closing stock that is either typed or taken from the
 * stock valuation. The choices live in the route's search: a field patches the search, a changed
 * day or stock changes the query, and the answer goes through the model to the columns, the status
 * line and the printed paper. The view is no part of the query, so switching it rebuilds the lines
 * from the answer at hand. Opening a row leads on to what its figure is made of.
 */
import { useNavigate } from '@tanstack/react-router';
import { getGroupedBalanceSheet } from '@zarvo/native-contract/books/reports/financial/grouped-balance-sheet';
import { countedOf } from '@zarvo/values/format';
import { roundToPaise } from '@zarvo/values/rounding';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatFixedAmount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { AsOnField, useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { ClosingStockField } from '../closing-stock-field';
import { useCountedStock } from '../counted-stock';
import { statementRowClass } from '../statement-row';
import { DifferenceAlert } from '../status-alert';
import { StockNotesStatus, stockNotes } from '../stock-notes';
import { groupedBalanceSheetColumns, groupedBalanceSheetPaper } from './columns';
import { buildGroupedBalanceSheet, type GroupedBalanceSheetLine } from './model';
import {
  groupedBalanceSheetHideable,
  groupedBalanceSheetViews,
  parseGroupedBalanceSheetSearch,
  AppReportsFinancialReportsBalanceSheetGroupedRoute as Route,
} from './route';

/**
 * The counted-stock hook and the closing stock field get the same id and must go on sharing it.
 */
const STOCK_FIELD = 'grouped-sheet-closing-stock';

/**
 * The order of the hooks matters: the counted stock comes before the day, whose handler and
 * readiness depend on it, and the day comes before the query that needs its end.
 */
export function Screen() {
  const search = Route.useSearch();
  const { view: shown, closing_stock, as_on_date } = search;
  const patch = useSearchPatch(parseGroupedBalanceSheetSearch);
  const navigate = useNavigate();
  const countedStock = useCountedStock(search, STOCK_FIELD);
  // A new day is patched together with the stock that countedStock gives for it. Two separate
  // patches could ask for the new day with the old day's stock.
  const day = useReportDate(
    as_on_date,
    date => void patch({ as_on_date: date, closing_stock: countedStock.onDay(date) }),
    countedStock.isReady,
  );
  // The query waits while the day has no end; until an answer comes, data below is undefined.
  const { answer, state } = useReportAnswer(
    booksQuery(getGroupedBalanceSheet, { query: { as_on_date: day.end, closing_stock } }),
    day.end !== '',
  );

  const data = answer?.data;
  const view = useMemo(() => buildGroupedBalanceSheet(data, shown), [data, shown]);
  const table = useMemo(() => groupedBalanceSheetColumns(shown, view.lines), [shown, view]);
  const { debit = 0, credit = 0 } = view.totals;
  // Rounding removes what binary fractions leave over: 0.3 less the sum of 0.1 and 0.2 isn't quite
  // 0, and that rest would raise the alert on a sheet that agrees.
  const difference = roundToPaise(debit - credit);
  const things = shown === 'groups' ? 'groups' : 'lines';
  // Undefined means that nothing was typed. A typed 0 is an amount like any other, so a test for
  // truth would label it wrongly as coming from the valuation.
  const closingStock =
    closing_stock === undefined
      ? `Closing stock from stock valuation : ${formatFixedAmount(data?.closing_stock ?? 0)}`
      : `Closing stock : ${formatFixedAmount(closing_stock)}`;

  const { tax_mode = 'inclusive' } = data ?? {};
  // The order of the tests decides where a row leads. An account goes to its ledger in any view;
  // in the groups view every other line opens the schedules, even one for stock or profit; the
  // kind of entry counts in the remaining views.
  const open = (row: ReportRow<GroupedBalanceSheetLine>) => {
    if (isGroupRow(row)) return;
    if (row.accountId) {
      // Where the day brings no start, the ledger is opened for the single day of the sheet.
      const period = { start_date: day.start || day.end, end_date: day.end };
      void navigate({
        to: '/reports/financial-reports/ledger',
        search: { account: row.accountId, ...period },
      });
    } else if (shown === 'groups') {
      // The rest of the search is kept, so day and typed stock stay. The place is emptied because
      // it belongs to the list of groups.
      void navigate({ to: '.', search: { ...search, view: 'schedules', at: '' } });
    } else if (row.entryKind === 'closing_stock') {
      // The tax mode goes along so that the valuation is opened on the basis named in this answer.
      void navigate({
        to: '/reports/stock-reports/closing-stock-valuation',
        search: { as_on_date, tax_mode },
      });
    } else if (row.entryKind === 'net_result') {
      // The typed stock goes along too; without it the statement could arrive at another profit
      // than the line that was opened.
      void navigate({
        to: '/reports/financial-reports/profit-and-loss',
        search: { as_on_date, closing_stock, tax_mode },
      });
    }
  };

  // Status and paper share the same stock sentence and difference, so the screen and the print
  // can't tell different things.
  return (
    <StockVariantScreen
      title="Balance Sheet (Grouped)"
      help={HELP}
      prefix="grouped-sheet"
      search={search}
      patch={patch}
      actions={countedStock.action}
      above={countedStock.trouble}
      fields={
        <>
          <AsOnField
            prefix="grouped-sheet"
            period={day}
            autoFocus={!search.at}
            onDate={date => void patch({ as_on_date: date, closing_stock: countedStock.onDay(date) })}
          />
          <SelectField
            label="View"
            fieldWidth="17rem"
            value={shown}
            options={groupedBalanceSheetViews}
            onValueChange={value => void patch({ view: value, at: '' })}
          />
          <ClosingStockField
            id={STOCK_FIELD}
            typed={closing_stock}
            used={data?.closing_stock}
            onChange={value => patch({ closing_stock: value })}
          />
        </>
      }
      findable={false}
      markable={false}
      things={things}
      table={table}
      view={view}
      sortKeys={[]}
      hideable={groupedBalanceSheetHideable}
      {...state}
      emptyText="No balance-sheet balances up to this day."
      status={
        <>
          <span>{countedOf(view.lines.length, things)}</span>
          {difference ? (
            <DifferenceAlert>
              Credit and debit differ by {formatFixedAmount(Math.abs(difference))}
            </DifferenceAlert>
          ) : (
            <span>Credit and debit agree</span>
          )}
          <span>{closingStock}</span>
          <StockNotesStatus notes={data} />
        </>
      }
      rowClass={shown === 'groups' ? undefined : statementRowClass}
      onOpen={open}
      openLabel={shown === 'groups' ? 'Group accounts' : 'Ledger'}
      jumpLabel="Jump to line"
      jumpsToGroups
      prints={printed => [
        groupedBalanceSheetPaper(printed, search, { closingStock, difference, notes: stockNotes(data) }),
      ]}
    />
  );
}

const HELP = (
  <>
    <p>
      The balance sheet by account type or account group. A/c wise lists the accounts under their type, with
      customers and suppliers as Sundry Creditors and Debitors. Group wise lists the account groups with their
      schedule numbers; with schedules it lists each group's accounts.
    </p>
    <p>
      Closing stock comes from the stock valuation unless an amount is typed. Enter opens an account's ledger,
      a group's accounts, the stock valuation or the profit & loss statement. Account groups and schedules are
      set up under Show A/c groups in Head of Accounts (2 A).
    </p>
  </>
);
