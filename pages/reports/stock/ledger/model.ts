/*
 * Turns the entries of a stock ledger into lines for screen and paper. An opening line is put
 * before the entries, and totals, count and filled columns are worked out from the entries alone.
 * The opening and closing stock come from the meta record instead of being summed. A line keeps
 * its invoice id, from which it is later decided what Enter opens.
 */
import type {
  StockLedgerEntry,
  StockLedgerMeta,
} from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { sumColumns } from '~/kit/report/column-sums';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ListLine, plainView, type ReportModelResult } from '~/kit/report/report-view';
import { stockFigureKeys } from '../stock-choices';
import type { StockFigures } from '../stock-figures';
import type { StockLedgerMode } from '../stock-ledger-search';

export interface StockLedgerLine extends ListLine {
  /** The line is an entry, or what was there before the first one. */
  kind: 'opening' | 'line';
  date: string;
  particulars: string;
  bill: string;
  invoiceId: string;
  batch: string;
  mfg: string;
  exp: string;
  figures: Readonly<StockFigures>;
}

export interface StockLedgerView extends ReportModelResult<StockLedgerLine> {
  opening: number;
  closing: number;
  /**
   * The number of entries, without the opening line.
   */
  movements: number;
}

const NO_FIGURES = Object.fromEntries(stockFigureKeys.map(key => [key, 0])) as StockFigures;
const NO_TEXTS = { bill: '', invoiceId: '', batch: '', mfg: '', exp: '' };

export function buildStockLedger(
  entries: readonly StockLedgerEntry[],
  meta: StockLedgerMeta,
  startDate: string,
  table: ColumnTable<StockLedgerLine>,
): StockLedgerView {
  const { opening_stock: opening, closing_stock: closing } = meta;
  const lines = entries.map(ledgerLine);
  const sums = sumColumns(table, lines);
  // The named values must come after the spread, since they replace column sums: stock at hand
  // can't be added up over entries. With opening 10 and 5 inward, total is 15. Rounding drops
  // binary remainders, such as those of 0.1 + 0.2.
  const totals = { ...sums, opening, total: roundSixDecimals(opening + (sums.inward ?? 0)), closing };
  const first: StockLedgerLine = {
    kind: 'opening',
    id: 'opening',
    date: startDate,
    particulars: 'Opening stock',
    ...NO_TEXTS,
    figures: { ...NO_FIGURES, opening, total: opening, closing: opening },
  };
  // The three columns count as one: a single entry with just an expiry date marks batch and mfg as
  // filled as well.
  const batches = filledBy(lines, lines, ({ batch, mfg, exp }) => Boolean(batch || mfg || exp));
  return {
    ...plainView([first, ...lines], totals),
    opening,
    closing,
    movements: lines.length,
    filled: {
      damage: filledBy(lines, lines, ({ figures }) => figures.damage !== 0),
      batch: batches,
      mfg: batches,
      exp: batches,
    },
  };
}

/**
 * The id comes from the place in the list, r1 for the first entry, so it is unique within one
 * ledger but may belong to another entry once the list changes.
 */
function ledgerLine(entry: StockLedgerEntry, place: number): StockLedgerLine {
  const [purchases, salesReturns] = [entry.purchase_quantity, entry.sale_return_quantity];
  const [sales, purchaseReturns] = [entry.sale_quantity, entry.purchase_return_quantity];
  return {
    kind: 'line',
    id: `r${place + 1}`,
    date: entry.date,
    particulars: entry.particulars.trim(),
    bill: entry.invoice_number.trim(),
    invoiceId: entry.invoice_id,
    batch: batchText(entry.batch_number),
    mfg: formatBatchDate(batchText(entry.manufactured)),
    exp: formatBatchDate(batchText(entry.expiry)),
    figures: {
      opening: entry.opening_stock,
      purchases,
      salesReturns,
      inward: roundSixDecimals(purchases + salesReturns),
      total: entry.total,
      sales,
      purchaseReturns,
      damage: entry.leakage,
      outward: roundSixDecimals(sales + purchaseReturns + entry.leakage),
      closing: entry.closing_stock,
    },
  };
}

/** The text of a batch. Dashes and slashes alone are how people write that there is none. */
function batchText(text: string): string {
  // The pattern must match the whole text, so ' - ' and '' become empty while 'B-12' is kept.
  // Dates pass through here before they are formatted, so a lone '/' never reaches the formatter.
  return /^[\s/-]*$/.test(text) ? '' : text.trim();
}

type OpenTarget = { kind: 'invoice'; id: string } | { kind: 'day'; date: string } | undefined;

/** What Enter opens on a line: its bill, or for the sales of a day in a summary, that day bill by bill. */
export function stockLedgerOpenTarget(line: StockLedgerLine, mode: StockLedgerMode): OpenTarget {
  if (line.kind === 'opening') return undefined;
  // An invoice id wins in both modes, so a summary line that has one leads to its bill and not to
  // the day.
  if (line.invoiceId) return { kind: 'invoice', id: line.invoiceId };
  const isDayOfSales = mode === 'summary' && line.figures.sales !== 0 && !line.bill;
  // An entry without an invoice id opens its day just when the mode is summary, its sales aren't 0
  // and it has no bill number; otherwise Enter has no target.
  return isDayOfSales ? { kind: 'day', date: line.date } : undefined;
}
