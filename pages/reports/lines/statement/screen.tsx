/*
 * Shows five statements through one component that differs only by the kind handed to it. The
 * search in the address holds the choices: it shapes the query, the answer becomes statement
 * lines, and the view is built from those in steps. The table, the grouping and the label column
 * are then taken from what comes back with the view. Opening a group writes a narrower search to
 * the address, which runs the same path again.
 */
import { useNavigate } from '@tanstack/react-router';
import { useMemo } from 'react';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { useFirstDays, useLongReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useViewInSteps } from '~/kit/report/view-in-steps';
import { useAccountOptions } from '~/masters/account-picker';
import { useOpenStockLedger } from '~/reports/stock/open-stock-ledger';
import { stateWithItems, useBareItems, useCategories } from '~/reports/stock/stock-items';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { billLinesQuery } from './bill-lines-query';
import { billLineColumns, labelColumnOf } from './columns';
import { statementHelp } from './help';
import {
  type BillLineStatementKind,
  movementKind,
  purchaseReturnsStatementKind,
  purchaseStatementKind,
  salesReturnsStatementKind,
  salesStatementKind,
} from './kinds';
import {
  type BillStatementLine,
  billLineNames,
  billLineParties,
  billStatementLines,
  buildBillLineStatement,
  type KindLines,
  NO_MANUFACTURER,
} from './model';
import { billLineStatementPaper } from './paper';
import {
  AppReportsStockReportsAccountWiseStockMovementRoute,
  AppReportsStockReportsPurchaseReturnsStatementRoute,
  AppReportsStockReportsPurchaseStatementRoute,
  AppReportsStockReportsSalesReturnsStatementRoute,
  AppReportsStockReportsSalesStatementRoute,
} from './route';
import {
  type BillLineStatementSearch,
  billLineFigureKeys,
  billLineHideable,
  billLineSortKeys,
  parseBillLineStatementSearch,
} from './search';
import { StatementChoices } from './statement-choices';
import { StatementStatus } from './statement-status';

/**
 * One object for the life of the module: `rows` is a dependency of the memo that makes the lines,
 * and a new empty object on each render would run it again each time.
 */
const NO_LINES: KindLines = { lines: [], kindAt: () => 'sales' };
/** No types of accounts are asked for: their list is long, and only one report is about an account. */
const NO_TYPES: readonly string[] = [];
/**
 * The same keys as GROUP_SORT_KEYS in the model, which drops other keys when it orders groups.
 * Change both together, or a summary offers a sort that does nothing.
 */
const SUMMARY_SORT_KEYS = [...billLineFigureKeys, 'rate', 'price'];
/**
 * From a grouping to the search field that narrows the list to one of its groups.
 */
const FILTERS = { item: 'item', party: 'party', manufacturer: 'mfr' } as const;

interface BillLineStatementProps {
  report: BillLineStatementKind;
  search: BillLineStatementSearch;
}

function BillLineStatement({ report, search }: BillLineStatementProps) {
  const { account, category, item, party, place, mfr, billed, unit, match, sort, q, hide, at } = search;
  const isMovement = report.key === 'movement';
  const patch = useSearchPatch(raw => parseBillLineStatementSearch(report, raw));
  const navigate = useNavigate();
  const openLedger = useOpenStockLedger();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useBareItems();
  const { categories, nameOf } = useCategories();
  const accounts = useAccountOptions(isMovement ? undefined : NO_TYPES);
  // Without an account the movement statement is not ready, and `rows` falls back to NO_LINES even
  // if an answer is at hand.
  const needsAccount = isMovement && !account;
  const isReady = Boolean(start && end) && !needsAccount;
  // The end date is a parameter because the query is built for the whole period and also for its
  // first days; the other terms must be the same in both. Spreading false or an empty string adds
  // nothing, so `party` and `match` are left out when they don't apply.
  const asked = (end_date: string) =>
    billLinesQuery(report, {
      start_date: start,
      end_date,
      ...saleBillFilterParams(search),
      ...(isMovement && { party: account }),
      ...(match && { match }),
    });
  const firstDays = useFirstDays(at, period);
  // The first days may stand in for the whole answer only where they are the top of the finished
  // list. Under a grouping or another sort, a line from the last day could belong in the first
  // row.
  const comesByDate = search.group === '' && (sort === '' || sort === 'date');
  const { answer, state } = useLongReportAnswer(
    asked(end),
    isReady,
    firstDays && comesByDate ? asked(firstDays) : undefined,
  );

  const rows = isReady && answer ? answer : NO_LINES;
  const { info, loading } = items;
  // Lines wait for the items, since names, manufacturers and sizes come from them; made earlier,
  // they would show ids for names. Filters and sorts are left out of the dependencies on purpose:
  // they pick among these lines and need no new ones.
  const lines = useMemo(
    () => (loading ? [] : billStatementLines(rows, info, unit)),
    [rows, info, loading, unit],
  );
  // The table is one of the choices given to the view below, so it stays the same object until
  // something that shapes the columns changes.
  const columns = useMemo(
    () => billLineColumns(report, { group: search.group, summary: search.summary, unit, match }),
    [report, search.group, search.summary, unit, match],
  );
  const { view, shown, isLate } = useViewInSteps(
    lines,
    {
      ...{ category, item, party, place, mfr, billed, sort, q },
      ...{ group: search.group, summary: search.summary, table: columns },
    },
    buildBillLineStatement,
  );
  // Taken from `shown` and not from `search`, so that the columns and what opening a row does fit
  // the rows in `view` when the address has already moved on.
  const { group, summary, table } = shown;
  /** The column of the groups' labels stays, whatever was hidden under another grouping. */
  const label = labelColumnOf(report, group, summary);
  // A filtered copy: `search.hide` still names the column, which can then be hidden under a
  // grouping where it isn't the label.
  const hidden = hide.filter(key => key !== label);

  // A line without a bill, such as goods still waiting for one, opens the stock ledger for the
  // same period instead.
  const open = (row: ReportRow<BillStatementLine>) => {
    if (!isGroupRow(row)) {
      if (row.billId) openBill(row.billId);
      else openLedger(row, start, end);
    } else if (group) {
      // The opened group replaces what was chosen in its own field, while the other filters stay.
      // A group with an empty manufacturer gives mfr: ['(No manufacturer)'], the text that
      // choiceOf compares with; an empty string there would match no line. Turning summary off
      // lists the bills.
      const only = { [FILTERS[group]]: [row.value || NO_MANUFACTURER] };
      void navigate({ to: '.', search: { ...search, ...only, summary: false, at: '' } });
    }
  };

  return (
    <StockVariantScreen
      title={report.title}
      help={statementHelp(report)}
      prefix="lines"
      search={{ ...search, hide: hidden }}
      patch={patch}
      fields={<StatementChoices {...{ kind: report, search, patch, period, lines, categories, accounts }} />}
      findPlaceholder="Item, party, bill, batch…"
      things="lines"
      table={table}
      view={view}
      summary={summary}
      foldable={false}
      hasHeadings={!summary}
      sortKeys={summary ? SUMMARY_SORT_KEYS : billLineSortKeys}
      firstSort="date"
      hideable={billLineHideable.filter(key => key !== label)}
      pinned={summary ? 1 : ['serial', 'date', 'bill'].filter(key => !hidden.includes(key)).length}
      {...stateWithItems(state, items, view)}
      loading={!needsAccount && (state.loading || loading || (isLate && 'soon'))}
      sought={shown.q}
      unchosen={needsAccount && 'No account chosen'}
      emptyText={emptyText(needsAccount, rows.lines.length > 0)}
      printable={!needsAccount}
      status={<StatementStatus kind={report} view={view} search={{ group, unit }} />}
      unvalued={
        report.key === 'movement'
          ? undefined
          : {
              count: view.unknown,
              // The same test by which the model counts `unknown`; the two must agree, or the
              // count for single lines would not add up to the one for the view.
              countOf: line => Number(!line.amountKnown),
              line: 'line',
              lacks: 'recorded cost',
              sums: 'values',
            }
      }
      onOpen={open}
      openLabel={summary ? 'List bills' : 'Open bill'}
      jumpText={line => (group === 'item' ? (line.text.party ?? '') : line.name)}
      namesOf={billLineNames}
      prints={printed => [
        billLineStatementPaper(printed, {
          kind: report,
          search,
          category: nameOf(category),
          account: accounts.options.find(({ value }) => value === account)?.label ?? '',
          names: new Map([...billLineParties(lines), ...lines.map(line => [line.item, line.name] as const)]),
        }),
      ]}
    />
  );
}

/**
 * The missing account is told first, because there are no rows then either. `hasRows` is about the
 * answer before the filters: 40 lines with none kept reads 'No bills match these choices.', an
 * empty answer 'No bills recorded for this period.'
 */
function emptyText(needsAccount: boolean, hasRows: boolean): string {
  if (needsAccount) return 'Choose an account to see its stock movement.';
  return hasRows ? 'No bills match these choices.' : 'No bills recorded for this period.';
}

/**
 * The kind here must be the one its route parses with, as the search is read from that route. The
 * four components below keep the same pairing.
 */
export function SalesStatement() {
  return (
    <BillLineStatement
      report={salesStatementKind}
      search={AppReportsStockReportsSalesStatementRoute.useSearch()}
    />
  );
}

export function PurchaseStatement() {
  return (
    <BillLineStatement
      report={purchaseStatementKind}
      search={AppReportsStockReportsPurchaseStatementRoute.useSearch()}
    />
  );
}

export function SalesReturnsStatement() {
  return (
    <BillLineStatement
      report={salesReturnsStatementKind}
      search={AppReportsStockReportsSalesReturnsStatementRoute.useSearch()}
    />
  );
}

export function PurchaseReturnsStatement() {
  return (
    <BillLineStatement
      report={purchaseReturnsStatementKind}
      search={AppReportsStockReportsPurchaseReturnsStatementRoute.useSearch()}
    />
  );
}

/**
 * The kind's key 'movement' is what makes BillLineStatement ask for an account, send it as the
 * party and leave out the note on unvalued lines.
 */
export function AccountWiseStockMovement() {
  return (
    <BillLineStatement
      report={movementKind}
      search={AppReportsStockReportsAccountWiseStockMovementRoute.useSearch()}
    />
  );
}
