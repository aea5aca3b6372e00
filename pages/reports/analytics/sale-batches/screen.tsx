/*
 * Lists the item lines of a period's sales with their batches, so a wrong or absent one can be
 * found and its bill opened. The period comes from the address and decides which lines are
 * fetched; saleBatchLines joins them with the stock items, and buildSaleBatches applies the order,
 * batch and search text. A changed field goes back through the address, from which the screen
 * draws again.
 */
import {
  type BillLine,
  getBillLines,
  readBillLines,
} from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { batchLabel } from '@zarvo/values/batch-dates';
import { counted, formatDate } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatCount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useStockItems } from '~/reports/stock/stock-items';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { reportSearchDefaults } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { buildSaleBatches, type SaleBatchLine, saleBatchLines } from './model';
import { parseSaleBatchesSearch, AppSettingsSaleBatchesRoute as Route } from './route';
import styles from './screen.module.css';

/**
 * One fixed array stands in while there is no answer: a new [] at each render would change rows
 * and make both memos below run again.
 */
const NO_LINES: BillLine[] = [];
/**
 * Passed as the sort keys, since this address carries no sort; the order is picked in its own
 * field.
 */
const NONE: string[] = [];
const ORDERS = [
  { value: 'date', label: 'Date' },
  { value: 'item', label: 'Product' },
] as const;
/**
 * The values must stay those that parseSaleBatchesSearch accepts: another one would be read back
 * from the address as all.
 */
export const saleBatchChoices = [
  { value: 'all', label: 'All' },
  { value: 'with', label: 'With a batch' },
  { value: 'none', label: 'No batch' },
] as const;

/**
 * Serves both buildSaleBatches and the drawn list. It stands outside the component, so it never
 * changes and the view's memo can leave it out of its dependencies.
 */
const TABLE: ColumnTable<SaleBatchLine> = {
  bill: textColumn('Bill', '11rem'),
  date: textColumn('Date', '6.5rem', { text: line => formatDate(line.text.date) }),
  item: { title: 'Product', width: 'minmax(14rem, 1fr)', fill: true, text: line => line.name },
  batch: {
    title: 'Batch',
    width: '9rem',
    text: line => batchLabel(line.text.batch),
    // Coloured for a line that lacks a batch its item should have; a line of an item without
    // batches shows the same label plain.
    cellClass: line => (line.missing ? styles.missing : undefined),
  },
  qty: figureColumn('Qty', formatReportQuantity, { width: '5.5rem', phone: 'main' }),
  party: textColumn('Party', '16rem', { muted: true }),
};

/** The choices in the address, which has no sort, hidden columns or marks. */
function readListSearch(search: RawSearch) {
  // The defaults come first so that the parsed choices win over them; the screen's search prop is
  // put together in the same order.
  return { ...reportSearchDefaults, ...parseSaleBatchesSearch(search) };
}

export function Screen() {
  const search = Route.useSearch();
  // A row named by at keeps the first focus away from the period fields, so a return from a bill
  // doesn't begin in a date.
  const { order, batch, q, at } = search;
  const patch = useSearchPatch(readListSearch);
  const readOnly = isReadOnlyRuntime(useRuntime());
  // A read-only runtime opens the bill for viewing, and the label of the open action changes along
  // with it.
  const openBill = useOpenBill(readOnly ? 'view' : 'edit');
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // Items load apart from the sales. The loading prop comes after the spread state so that it can
  // cover both: the list counts as loading until the two are in.
  const { info, loading } = useStockItems();
  // The query is switched on once both dates are set; until then rows is the empty NO_LINES.
  const { answer: rows = NO_LINES, state } = useReportAnswer(
    shownQuery(
      booksQuery(getBillLines, { query: { kind: 'sales', start_date: start, end_date: end } }),
      ({ data }) => readBillLines(data),
    ),
    Boolean(start && end),
  );

  // The join with the items is kept apart from the choices, so typing in the search or changing
  // the order reuses it. The marked row, at, is no dependency of either step.
  const lines = useMemo(() => saleBatchLines(rows, info), [rows, info]);
  const view = useMemo(() => buildSaleBatches(lines, { order, batch, q }, TABLE), [lines, order, batch, q]);

  return (
    <StockVariantScreen
      title="Modify Batch Nos. (Sales)"
      help={HELP}
      prefix="sale-batches"
      choicesLabel="Batch choices"
      search={{ ...reportSearchDefaults, ...search }}
      patch={patch}
      fields={
        <>
          <PeriodFields prefix="sale-batches" period={period} patch={patch} autoFocus={!at} />
          <SelectField
            label="Order"
            fieldWidth="9rem"
            value={order}
            options={ORDERS}
            onValueChange={value => void patch({ order: value })}
          />
          <SelectField
            label="Batch"
            fieldWidth="11rem"
            value={batch}
            options={saleBatchChoices}
            onValueChange={value => void patch({ batch: value })}
          />
        </>
      }
      findPlaceholder="Product, bill, batch…"
      things="lines"
      table={TABLE}
      view={view}
      sortKeys={NONE}
      markable={false}
      pinned={1}
      {...state}
      loading={state.loading || loading}
      emptyText={rows.length ? 'No lines match these choices.' : 'No sales in this period.'}
      status={
        <>
          <span>{counted(view.lines.length, 'line')}</span>
          <span>{formatCount(view.without)} without a batch</span>
          {view.missing > 0 && (
            <span className={styles.missing}>{formatCount(view.missing)} of items that keep batches</span>
          )}
        </>
      }
      onOpen={row => {
        // A group row has no bill behind it, so opening one does nothing.
        if (!isGroupRow(row)) openBill(row.billId);
      }}
      openLabel={readOnly ? 'Open the bill' : 'Edit the bill'}
      jumpText={line => (order === 'item' ? line.name : (line.text.bill ?? ''))}
      jumpLabel={order === 'item' ? 'Jump to product' : 'Jump to bill'}
    />
  );
}

/**
 * Declared after Screen, which is fine because Screen reads it when it draws, by which time the
 * whole module has run.
 */
const HELP = (
  <>
    <p>
      The item lines of the period's sales: all of them, those with a batch, or those without. A red No batch
      marks a line of an item that keeps batches; an item without batches always sells from No batch.
    </p>
    <p>
      Enter opens the bill for editing. Correct the line's batch there and save with F3: the bill keeps its
      number, and the batch stock follows the change.
    </p>
  </>
);
