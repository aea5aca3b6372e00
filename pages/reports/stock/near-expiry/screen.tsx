/*
 * Lists the purchased batches of the financial year with their expiry dates, for one category or
 * for all. The company's year and the chosen category make the query; its rows pass through
 * buildNearExpiryLines, which applies the find text and sort order. The working date then decides
 * which batches are styled and counted as past. Opening a line leads to its item's stock ledger.
 */
import { Link } from '@tanstack/react-router';
import {
  type ExpiryRow,
  getExpiryRegister,
} from '@zarvo/native-contract/books/reports/stock/expiry-register';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { CategorySelect } from '~/kit/report/category-choice';
import { notesBelow } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { useWorkingDate } from '~/runtime/working-date';
import { useOpenStockLedger } from '../open-stock-ledger';
import { useCategories } from '../stock-items';
import { AlertStatus } from '../stock-status';
import { nearExpiryColumns } from './columns';
import { buildNearExpiryLines, isPastExpiry } from './model';
import {
  nearExpiryOptionalColumns,
  nearExpirySortKeys,
  parseNearExpirySearch,
  AppReportsSpecialReportsNearExpiryStocksRoute as Route,
} from './route';

/**
 * One shared array, so that the view's useMemo sees the same rows on each render before an answer.
 */
const NO_ROWS: ExpiryRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { category, sort, q, at } = search;
  const patch = useSearchPatch(parseNearExpirySearch);
  const openLedger = useOpenStockLedger();
  const today = useWorkingDate();
  const { data: company } = useCompanyInfo();
  // The period is the company's financial year, not a choice on the screen. Both dates are empty
  // until the company's details arrive, which keeps the condition of the query below false.
  const { fyStartDate: start = '', fyEndDate: end = '' } = company ?? {};
  const { categories, nameOf } = useCategories();
  // With no category chosen the key is left out of the query altogether, rather than sent as an
  // empty string.
  const query = { start_date: start, end_date: end, ...(category && { category }) };
  const { answer, state } = useReportAnswer(booksQuery(getExpiryRegister, { query }), Boolean(start && end));

  const rows = answer?.data.rows ?? NO_ROWS;
  const table = useMemo(() => nearExpiryColumns(today), [today]);
  const view = useMemo(() => buildNearExpiryLines(rows, { sort, q }, table), [rows, sort, q, table]);
  // Counted over the view's lines, after the find text has filtered them, so this number and the
  // batch count beside it speak of the same list.
  const past = view.lines.filter(({ text }) => isPastExpiry(text.exp ?? '', today)).length;
  // The paper uses this text as it is. The screen shows it only when the books gave no rows; if
  // there were rows, the find text has emptied the list and another text says so.
  const none = 'No purchased batches in this group.';

  // Passes on the same year that the query used, so the ledger covers the span in which the batch
  // was found.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    openLedger(row, start, end);
  };

  return (
    <StockVariantScreen
      title="Near Expiry Stocks"
      help={HELP}
      prefix="expiry"
      search={search}
      patch={patch}
      fields={
        <CategorySelect
          id="expiry-category"
          value={category}
          categories={categories}
          all
          autoFocus={!at}
          onChange={value => void patch({ category: value, sel: [], at: '' })}
        />
      }
      findPlaceholder="Item, batch, date…"
      things="batches"
      table={table}
      view={view}
      sortKeys={nearExpirySortKeys}
      hideable={nearExpiryOptionalColumns}
      {...state}
      emptyText={rows.length ? 'No batches match these choices.' : none}
      status={
        <>
          <span>{counted(view.lines.length, 'batch')}</span>
          <AlertStatus count={past}>past their expiry date</AlertStatus>
          <span>
            Stock from before this year or on no bill: see <Link to="/status">Day Status</Link> or{' '}
            <Link to="/reports/stock-reports/batch-wise-stock">Batch wise Stock St.</Link>
          </span>
        </>
      }
      onOpen={open}
      jumpLabel="Jump to item"
      prints={({ marked, find }) => [
        {
          title: 'STOCKS - NEAR EXPIRY',
          lines: [{ label: `Main Group : ${nameOf(category)}`, value: marked }],
          choices: [find],
          totals: notesBelow(['Stock from before this year or on no bill: see Batch wise Stock St.']),
          emptyText: none,
        },
      ]}
    />
  );
}

const HELP = (
  <>
    <p>
      Every purchased batch of the group's items with its batch number and its manufacturing and expiry dates
      as written on the bill, earliest expiry first. Batches whose expiry date has passed show it in red.
    </p>
    <p>
      Click a column title to sort by it; Exp. Date sorts by the date. F2 marks batches; F10 then prints only
      the marked batches, otherwise every batch listed. Enter opens the item's stock ledger.
    </p>
  </>
);
