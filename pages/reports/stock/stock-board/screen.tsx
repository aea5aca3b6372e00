/*
 * Shows the stock board: the address gives the choices, the books answer for a day and an order,
 * and the model narrows that answer to the view on screen. Changing a choice patches the address,
 * from which everything is worked out again. Only the day and the order go into the query; the
 * other choices work on rows already here.
 */
import { useNavigate } from '@tanstack/react-router';
import { getStockBoard, type StockBoardRow } from '@zarvo/native-contract/books/reports/stock/stock-board';
import { addDays } from '@zarvo/values/calendar-date';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenStockLedger } from '../open-stock-ledger';
import { stockLineClass } from '../stock-columns';
import { belowZeroView } from '../stock-fields';
import { useCategories, useCompanyParticulars } from '../stock-items';
import { BelowZeroStatus } from '../stock-status';
import { BoardChoices } from './board-choices';
import { boardTotalLabel, stockBoardColumns, stockBoardPaper } from './columns';
import { buildStockBoard } from './model';
import {
  parseStockBoardSearch,
  AppReportsStockReportsStockBoardRoute as Route,
  stockBoardHideable,
  stockBoardSortKeys,
} from './route';

/**
 * One constant array, so that the view isn't built again on each render while there is no answer.
 * A literal in its place would be a new dependency every time.
 */
const NO_ROWS: StockBoardRow[] = [];
const NOT_SORTED: readonly string[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { order, categories, mfr, tech, summary, zero, negative, sort, q } = search;
  const patch = useSearchPatch(parseStockBoardSearch);
  const navigate = useNavigate();
  const openLedger = useOpenStockLedger();
  const day = useReportDate(search.as_on, date => void patch({ as_on: date }));
  const known = useCategories();
  const company = useCompanyParticulars();
  // Rows with zero stock are always asked for, so that the zero choice can be applied in the model
  // without another request. The last argument is false as long as the day has no end.
  const { answer, state } = useReportAnswer(
    booksQuery(getStockBoard, { query: { as_of: day.end, variant: order, include_zero: 'true' } }),
    Boolean(day.end),
  );

  const rows = answer?.data ?? NO_ROWS;
  const table = useMemo(() => stockBoardColumns({ order, summary }), [order, summary]);
  // The fields are listed one by one, so a change elsewhere in the search, such as in at, doesn't
  // build the view again. A choice that the model starts to read must be added to both lists.
  const view = useMemo(
    () => buildStockBoard(rows, { order, categories, mfr, tech, summary, zero, negative, sort, q }, table),
    [rows, order, categories, mfr, tech, summary, zero, negative, sort, q, table],
  );
  // Zero in the alphabetical order, which has no grouping; the status line leaves the groups out
  // there.
  const groups = view.rows.filter(isGroupRow).length;

  // A line opens its stock ledger, and a group does something only in a summary. The end moves
  // back a day only if the start lies before it, so the period can't end before it begins: 1 to 10
  // June opens 1 to 9 June, while 1 to 1 June stays. Without a start, the end serves for both.
  const open = (row: ReportRow) => {
    if (!isGroupRow(row)) {
      // The board tells what the day before closed with, so its items open their ledgers up to that day.
      const end = day.start && day.start < day.end ? addDays(day.end, -1) : day.end;
      openLedger(row, day.start || end, end);
    } else if (summary && row.value) {
      // Leaves the summary for the items of this one technical name. The order stays technical and
      // the other choices are kept, but an earlier choice of technical names is replaced. A group
      // with an empty value opens nothing.
      void navigate({ to: '.', search: { ...search, tech: [row.value], summary: false, at: '' } });
    }
  };

  return (
    <StockVariantScreen
      title="Stock Board"
      linkTo="board"
      help={HELP}
      prefix="board"
      search={search}
      patch={patch}
      fields={<BoardChoices {...{ search, patch, day, known }} />}
      findPlaceholder="Item, company, technical…"
      things="items"
      table={table}
      view={view}
      summary={summary}
      foldable={false}
      hasHeadings={!summary}
      sortKeys={summary ? NOT_SORTED : stockBoardSortKeys}
      firstSort="item"
      hideable={stockBoardHideable}
      {...state}
      emptyText={rows.length ? 'No items match these choices.' : 'No stock recorded.'}
      {...(summary && { totalLabel: boardTotalLabel(groups) })}
      status={
        <>
          <span>
            {counted(view.lines.length, 'item')}
            {order !== 'alphabetical' &&
              ` in ${counted(groups, order === 'company' ? 'manufacturer' : 'technical name')}`}
          </span>
          <BelowZeroStatus count={view.negatives} negative={negative} />
          <span>Stock at the start of the day · quantities in {summary ? 'litres / kg' : 'units'}</span>
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      openLabel={summary ? 'Open technical name' : 'Stock ledger'}
      jumpLabel="Jump to item"
      {...belowZeroView({ value: negative, onChange: value => void patch({ negative: value }) })}
      prints={printed => [
        stockBoardPaper(printed, { search, categories: categories.map(known.nameOf), company, groups }),
      ]}
    />
  );
}

/**
 * Stands below the component that uses it, which works because Screen reads it only when it
 * renders, after the module has run.
 */
const HELP = (
  <>
    <p>
      Stock of every item as on the date, before that day's bills. Company wise lists the items under their
      manufacturer; technical wise under their technical name, and Summary gives one line per technical name
      in litres / kg.
    </p>
    <p>
      Click a column title to sort by it. F2 marks items and F10 then prints only the marked items. F5 shows
      only the items below zero. Enter opens an item's stock ledger.
    </p>
  </>
);
