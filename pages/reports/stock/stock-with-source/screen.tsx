/*
 * Shows the source statement and its receipts as two views of one answer from the books. The
 * choices live in the address: each field patches them, and the lists are rebuilt from the patched
 * search. Data runs one way, from rows to the statement, from there to its marked lines, and from
 * those to the receipts, so marking items narrows the receipts on the screen and on paper alike.
 * Both lists are built whichever view is showing, because the status line counts both and printing
 * takes both.
 */
import { type ColumnsByDay, recordsOfDays } from '@zarvo/native-contract/books/columns';
import {
  getSourceStatement,
  type SourceReceipt,
} from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, markedView, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { damageNote } from '../damage-note';
import { useOpenStockLedger } from '../open-stock-ledger';
import { stockLineClass } from '../stock-columns';
import { CategoryPeriodFields } from '../stock-fields';
import { stateWithItems, useBareItems, useRequiredCategory } from '../stock-items';
import { sourceReceiptColumns, sourceStatementColumns, sourceStatementPapers } from './columns';
import { buildSourceReceipts, buildSourceStatement } from './model';
import {
  parseSourceStatementSearch,
  AppReportsStockReportsStockWithSourceRoute as Route,
  sourceStatementHideable,
  sourceStatementSortKeys,
  sourceStatementViews,
} from './route';

/**
 * These empty lists are made once, outside the component. A new [] on each render would change the
 * dependencies of the memos below and rebuild the lists every time there is no answer.
 */
const NO_ROWS: StockRow[] = [];
const NO_RECEIPTS: ColumnsByDay<SourceReceipt> = [];
const NONE: readonly string[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { sort, q, sel } = search;
  const isReceipts = search.view === 'receipts';
  const patch = useSearchPatch(parseSourceStatementSearch);
  const openLedger = useOpenStockLedger();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const items = useBareItems();
  // This category, not the one in the search, goes to the fields, the statement and the print, so
  // that all three agree.
  const { category, categories, nameOf, gate } = useRequiredCategory(search.category, patch);
  const query = { start_date: start, end_date: end, include_zero: 'true' } as const;
  // The books are asked only once both ends of the period are known; with either one empty the
  // query stays off.
  const { answer, state } = useReportAnswer(booksQuery(getSourceStatement, { query }), Boolean(start && end));

  // Before an answer arrives both lists are empty, so the builders below run without a check of
  // their own. The receipts are renamed because the built view takes that name.
  const { rows = NO_ROWS, receipts: received = NO_RECEIPTS } = answer?.data ?? {};
  // The dependencies are single values rather than the whole search, so a change of the addressee,
  // for example, doesn't build the statement again.
  const statement = useMemo(
    () => buildSourceStatement(rows, items.info, { category, sort, q }, sourceStatementColumns),
    [rows, items.info, category, sort, q],
  );
  // Follows the marks in sel. The statement itself stays whole for the screen, and only what is
  // derived from this view is narrowed.
  const printed = useMemo(() => markedView(statement, new Set(sel), () => ({})), [statement, sel]);
  // The receipts arrive as columns by day and are turned into single records first. They are
  // matched against the marked view's lines and so change with the category, the search text and
  // the sorting, too.
  const receipts = useMemo(
    () => buildSourceReceipts(recordsOfDays(received), printed.lines, sourceReceiptColumns),
    [received, printed],
  );

  const damage = damageNote(statement.lines);
  // Clears at together with the change of view, so that nothing it held for one list is carried
  // into the other.
  const show = (view: typeof search.view) => void patch({ view, at: '' });
  const other = isReceipts ? 'statement' : 'receipts';
  // Opening depends on the view: a statement line leads to the item's stock ledger for the same
  // period, a receipt to its bill. Headings of groups do nothing, and neither does a receipt
  // without an invoice id.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    if (!isReceipts) {
      openLedger(row, start, end);
    } else if (row.text.invoice) openBill(row.text.invoice);
  };

  // The view decides the table, the rows, the wording and the key for the widths, so each list has
  // widths of its own. Marking, sorting and hiding columns belong to the statement alone; the
  // receipts get empty key lists, as their order is fixed by item and date. What gate brings is
  // spread after the loading state and wins where both set the same property. Changing the
  // category also empties the marks, since they name items of the old one.
  return (
    <StockVariantScreen
      title="Stock Statement with Source"
      help={HELP}
      prefix="source"
      search={search}
      patch={patch}
      fields={
        <>
          <CategoryPeriodFields
            prefix="source"
            {...{ patch, period, categories }}
            search={{ ...search, category }}
            onCategory={value => void patch({ category: value, sel: [] })}
          />
          <TextField
            id="source-to"
            label="Addressed"
            fieldWidth="19rem"
            placeholder="To whom the statement goes"
            data-enter-advance=""
            value={search.to}
            onChange={({ target }) => void patch({ to: target.value })}
          />
          <SelectField
            id="source-view"
            label="Show"
            fieldWidth="10rem"
            value={search.view}
            options={sourceStatementViews}
            onValueChange={show}
          />
          <Checkbox
            id="source-receipts"
            label="Receipts in print"
            checked={search.receipts}
            onCheckedChange={checked => void patch({ receipts: checked })}
          />
        </>
      }
      widthKey={`Stock Statement with Source, ${search.view}`}
      things={isReceipts ? 'receipts' : 'items'}
      table={isReceipts ? sourceReceiptColumns : sourceStatementColumns}
      view={isReceipts ? receipts : statement}
      markable={!isReceipts}
      sortKeys={isReceipts ? NONE : sourceStatementSortKeys}
      hideable={isReceipts ? NONE : sourceStatementHideable}
      {...stateWithItems(state, items, statement)}
      {...gate}
      emptyText={emptyText(isReceipts, rows.length > 0)}
      status={
        <>
          <span>{counted(statement.lines.length, 'item')}</span>
          <span>
            {counted(receipts.lines.length, 'receipt')}
            {printed.marked && ' of the marked items'}
          </span>
          {damage && <span>{damage}</span>}
          <span>Quantities in units</span>
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      openLabel={isReceipts ? 'Open bill' : 'Stock ledger'}
      jumpLabel="Jump to item"
      keys={{ view: () => show(other) }}
      legend={[['view', isReceipts ? 'Statement' : 'Receipts']]}
      prints={() => sourceStatementPapers({ statement, receipts, search, category: nameOf(category) })}
    />
  );
}

/**
 * hasRows is taken from the answer before any filtering. An empty statement can thus tell a period
 * without stock from choices that leave nothing: 40 rows with none matching gives 'No items match
 * these choices.'
 */
function emptyText(isReceipts: boolean, hasRows: boolean): string {
  if (isReceipts) return 'No receipts for these items in this period.';
  return hasRows ? 'No items match these choices.' : 'No stock recorded for this period.';
}

/**
 * The text describes behaviour set elsewhere: the marks that narrow the receipts and the flag for
 * receipts in print. It has to change along with them.
 */
const HELP = (
  <>
    <p>
      Opening, receipts, outward and closing stock of a category's items, addressed to whoever asked for it,
      with the receipts (purchases and sales returns) behind the stock. Outward is sales and purchase returns;
      damage lowers the closing stock alone, and a line below the list tells how much there was.
    </p>
    <p>
      F5 switches between the statement and its receipts; Enter on a receipt opens its bill. Receipts in print
      adds the Details of Stock Receipts after the statement.
    </p>
    <p>
      F2 marks items; F10 then prints only the marked items and their receipts. Click a column title to sort.
    </p>
  </>
);
