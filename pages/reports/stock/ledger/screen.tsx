/*
 * Shows one item's stock movements over a period, with its choices held in the page address. The
 * search gives the item and dates to the ledger query, and buildStockLedger turns the answer into
 * the lines, totals and balances that the table, the status bar and the paper share. The fields
 * write back through patch, which changes the search and so starts the same round again. Opening a
 * line leads either to its bill or to this screen narrowed to a single day.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  getStockLedger,
  type StockLedgerEntry,
} from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, plainView, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { ItemPicker } from '~/stock/item-picker';
import { ReturnsSelect } from '../stock-fields';
import { formatStockQuantity } from '../stock-figures';
import { useStockItems } from '../stock-items';
import { parseStockLedgerSearch, stockLedgerHideable, stockLedgerModes } from '../stock-ledger-search';
import { stockLedgerColumns, stockLedgerPaper } from './columns';
import { buildStockLedger, type StockLedgerLine, stockLedgerOpenTarget } from './model';
import { AppReportsStockReportsLedgerRoute as Route } from './route';
import styles from './screen.module.css';

const NO_ENTRIES: StockLedgerEntry[] = [];
const NO_STOCK = { opening_stock: 0, closing_stock: 0 };
const NOTHING = plainView<StockLedgerLine>([]);

const quantity = (units: number) => formatStockQuantity(units, 'units');

export function Screen() {
  const search = Route.useSearch();
  const { item, mode, returns, hide, at } = search;
  const patch = useSearchPatch(parseStockLedgerSearch);
  const navigate = useNavigate();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const { items, loading } = useStockItems();
  const listed = items.find(({ id }) => id === item);
  // The name comes from the item list once the item is found there. Until then the address
  // supplies it, where the picker stores it beside the id, so the title can name the item while
  // the list loads.
  const name = listed?.name ?? search.item_name;
  const page = listed?.register_page ?? '';
  // Any mode but summary is asked for as bill_wise: the mode 'bills', for one, is this screen's
  // own word and is not sent.
  const report_type = mode === 'summary' ? 'summary' : 'bill_wise';
  // The condition holds only with an item and both dates, since the query is built on every
  // render, even while these are still empty strings.
  const { answer, state } = useReportAnswer(
    booksQuery(getStockLedger, { query: { item, start_date: start, end_date: end, report_type } }),
    Boolean(item && start && end),
  );

  // The defaults fill in only for undefined, so before an answer the ledger is built from no
  // entries and zero balances.
  const { data: entries = NO_ENTRIES, meta = NO_STOCK } = answer ?? {};
  // Reduced to a boolean because the columns depend on it: a new hide array with the same contents
  // then doesn't rebuild the table, nor the ledger that depends on the table.
  const hidesParticulars = hide.includes('particulars');
  const table = useMemo(() => stockLedgerColumns({ returns, hidesParticulars }), [returns, hidesParticulars]);
  const ledger = useMemo(() => buildStockLedger(entries, meta, start, table), [entries, meta, start, table]);
  const { opening, closing, movements, totals } = ledger;

  // Group rows and lines without a target do nothing. A target that isn't an invoice carries a
  // date, and the ledger opens again for that day alone.
  const open = (row: ReportRow<StockLedgerLine>) => {
    const target = isGroupRow(row) ? undefined : stockLedgerOpenTarget(row, mode);
    if (target?.kind === 'invoice') openBill(target.id);
    else if (target) {
      // Spread after the search so that the day replaces the period: both start and end become the
      // target's date. The emptied place in the list belonged to the wider ledger.
      const day = { start_date: target.date, end_date: target.date };
      void navigate({ to: '.', search: { ...search, ...day, mode: 'bills', at: '' } });
    }
  };

  return (
    <StockVariantScreen
      title="Stock Ledger"
      pageTitle={name ? `Stock Ledger · ${name}` : 'Stock Ledger'}
      linkTo="ledger"
      help={HELP}
      prefix="ledger"
      search={search}
      patch={patch}
      fields={
        <>
          <ItemPicker
            id="ledger-item"
            items={items}
            loading={loading}
            value={item}
            name={name}
            autoFocus={!at}
            onSelect={({ value, label }) => void patch({ item: value, item_name: label, at: '' })}
          />
          <PeriodFields prefix="ledger" period={period} patch={patch} />
          <SelectField
            id="ledger-mode"
            label="Lines"
            fieldWidth="10rem"
            value={mode}
            options={stockLedgerModes}
            onValueChange={value => void patch({ mode: value, at: '' })}
          />
          <ReturnsSelect
            id="ledger-returns"
            value={returns}
            onChange={value => void patch({ returns: value })}
          />
        </>
      }
      findable={false}
      markable={false}
      foldable={false}
      printable={item !== ''}
      things="entries"
      table={table}
      view={item ? ledger : NOTHING}
      sortKeys={[]}
      hideable={stockLedgerHideable}
      pinned={3}
      totalLabel={`Total · ${counted(movements, 'entry')}`}
      {...state}
      loading={item !== '' && state.loading}
      emptyText={item ? 'No movement in this period.' : 'Choose an item.'}
      unchosen={!item && 'Choose an item to see its ledger.'}
      status={
        <>
          {page && <span>Page no {page}</span>}
          <span>Opening {quantity(opening)}</span>
          <span>Inward {quantity(totals.inward ?? 0)}</span>
          <span>Outward {quantity(totals.outward ?? 0)}</span>
          <span className={closing < 0 ? styles.belowZero : undefined}>Closing {quantity(closing)}</span>
          <span>{counted(movements, 'entry')} · quantities in units</span>
        </>
      }
      rowClass={lineClass}
      onOpen={open}
      openLabel="Open bill"
      jumpText={line => line.particulars}
      jumpLabel="Jump to party"
      legend={[['list', 'Item list']]}
      prints={printed => [stockLedgerPaper(printed, table, { search, view: ledger, name, page })]}
    />
  );
}

/**
 * The kind is tested first, so an opening line keeps its own style even when its balance is
 * negative. For other lines a closing balance of -3 gets the below-zero style, while 0 gets none.
 */
function lineClass({ kind, figures }: StockLedgerLine): string | undefined {
  if (kind === 'opening') return styles.opening;
  return figures.closing < 0 ? styles.belowZero : undefined;
}

const HELP = (
  <>
    <p>
      One item's stock for the period: the opening stock, a line per bill with the balance after it, and the
      closing stock. Type the item name (F2 lists every item).
    </p>
    <p>
      Summary puts each day's sales on one line. Returns chooses between separate purchase, sales-return,
      sales, purchase-return and damage columns and the inward / outward layout.
    </p>
    <p>
      Enter on a line opens its bill; on a summary sales line it opens that day bill-wise. Back returns to the
      line. Every choice is kept in the page address.
    </p>
  </>
);
