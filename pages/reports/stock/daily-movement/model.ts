/*
 * Builds the rows of the daily movement: items that moved, each followed by the receipts that
 * brought its goods. Rows without movement are dropped first, then the stock statement view
 * groups, sorts and sums the rest. The receipts are put in last, below the finished lines, so they
 * affect neither the sums nor the order of items. They are converted to the same unit as the
 * items.
 */
import type { MovementReceipt } from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { stockUnitFactor } from '../stock-figures';
import {
  buildStockStatementView,
  type StockItemInfo,
  type StockStatementView,
} from '../stock-statement-view';
import type { DailyMovementSearch } from './route';

/**
 * The choices left out don't shape the rows; returns matters only to the columns, which come in as
 * the table.
 */
type MovementChoices = Omit<
  DailyMovementSearch,
  'start_date' | 'end_date' | 'returns' | 'hide' | 'sel' | 'fold' | 'at'
>;

/** The stock statement of the items that moved, with the receipts under each item that brought it. */
export function buildDailyMovementView(
  rows: readonly StockRow[],
  receipts: readonly MovementReceipt[],
  items: ReadonlyMap<string, StockItemInfo>,
  search: MovementChoices,
  table: ColumnTable<ReportLine>,
): StockStatementView {
  const moved = rows.filter(hasMoved);
  // Choices of the stock statement that this page doesn't offer. They are spread after the search
  // and so win over it.
  const all = { gst: '', mfr: [], tech: [], summary: false, zero: false };
  const view = buildStockStatementView(moved, items, { ...search, ...all }, table);
  const filled = {
    ...view.filled,
    technical: filledBy(view.lines, view.lines, ({ text }) => Boolean(text.technical)),
  };
  // Technical names are checked either way, but without sources no receipt needs to be converted
  // or placed.
  if (!search.sources) return { ...view, filled };
  // Only items that moved get a factor. A receipt of another item falls back to 0 below, and finds
  // no line to stand under.
  const factors = new Map(moved.map(row => [row.item_id, stockUnitFactor(search.unit, row.packing_factor)]));
  const sources = sourcesByItem(receipts, factors);
  return {
    ...view,
    filled,
    rows: view.rows.flatMap((row): ReportRow[] =>
      isGroupRow(row) ? [row] : [row, ...(sources.get(row.item) ?? [])],
    ),
  };
}

function hasMoved({ purchases, sales_returns, sales, purchase_returns, leakage }: StockRow): boolean {
  // Each quantity is tested by itself, since a sum could cancel out: 5 bought and 5 sold is
  // movement, though the stock is the same.
  return [purchases, sales_returns, sales, purchase_returns, leakage].some(quantity => quantity !== 0);
}

/** The receipts by item. Purchases stand before what customers gave back; each in the order of its days. */
function sourcesByItem(
  receipts: readonly MovementReceipt[],
  factors: ReadonlyMap<string, number>,
): ReadonlyMap<string, ReportLine[]> {
  const sources = new Map<string, ReportLine[]>();
  const add = (kind: 'purchases' | 'sales_returns', mark: string, figure: string) => {
    // Nothing is sorted here, so the receipts must arrive in the order of their days. The place in
    // the list makes the id unique when an item has several receipts.
    for (const [place, receipt] of receipts.entries()) {
      if (!receipt[kind]) continue;
      // In tonnes, 500 units at a packing factor of 1 become 0.5.
      const quantity = roundSixDecimals(receipt[kind] * (factors.get(receipt.item_id) ?? 0));
      const line: ReportLine = {
        kind: 'line',
        id: `source:${receipt.item_id}:${place}:${figure}`,
        partOf: receipt.item_id,
        item: receipt.item_id,
        name: `${mark} ${receiptSourceText(receipt)}`,
        text: { invoice: receipt.invoice_id },
        // The quantity stands in whichever of these columns the choices show.
        figures: { inward: quantity, [figure]: quantity },
      };
      const known = sources.get(receipt.item_id);
      if (known) known.push(line);
      else sources.set(receipt.item_id, [line]);
    }
  };
  // The order of these two calls puts purchases first. A receipt with both quantities gives two
  // lines, whose ids differ in the figure at their end.
  add('purchases', '[P] ->', 'purchases');
  add('sales_returns', '[SR]->', 'salesReturns');
  return sources;
}

function receiptSourceText(receipt: MovementReceipt): string {
  const { party_name, reference, batch_number, manufactured, expiry } = receipt;
  // The parts are trimmed before the blanks are dropped, so a name of spaces leaves no gap: " Ravi
  // ", "P-1" and an expiry give "Ravi  P-1  31/01/2027".
  return [party_name, reference, batch_number, formatBatchDate(manufactured), formatBatchDate(expiry)]
    .map(text => text.trim())
    .filter(Boolean)
    .join('  ');
}
