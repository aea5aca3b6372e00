/*
 * Writes the ledger of one item: its moves in a period, with the balance before and after each.
 * `stockLedger` adds up what moved before the period, reads the moves inside it, folds a day's
 * sales together for a summary, and carries the balance from row to row through `ledgerEntry`.
 */
import type {
  StockLedgerEntry,
  StockLedgerMeta,
} from '@zarvo/native-contract/books/reports/stock/stock-ledger';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { units } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { GOODS_MOVES, type ListedMove } from './listed-moves';

/** Within a day, what comes in stands before what goes out: no balance falls below zero that never was there. */
const MOVES = `
  SELECT * FROM ${GOODS_MOVES} WHERE item = @item AND date BETWEEN @start AND @end
  ORDER BY date, CASE WHEN kind = 'leakage' THEN 2 WHEN quantity < 0 THEN 1 ELSE 0 END, entry, n`;

export function stockLedger(
  database: BooksDatabase,
  item: string,
  period: Period,
  type: 'bill_wise' | 'summary',
): { data: StockLedgerEntry[]; meta: StockLedgerMeta } {
  // Without this check an unknown item would get an empty ledger with zero stock instead of a
  // refusal.
  if (!value(database, 'SELECT 1 FROM stock WHERE id = ?', item)) {
    throw new Refusal(404, 'This item was deleted or merged meanwhile. Choose another.');
  }
  const moves = rows<ListedMove>(database, MOVES, { ...period, item });
  // Strictly before the start, because `MOVES` includes the start day and would count it twice.
  const before = 'SELECT coalesce(sum(quantity), 0) FROM stock_moves WHERE item = ? AND date < ?';
  const opening = value<number>(database, before, item, period.start) ?? 0;
  // Quantities are signed, so adding is enough: 5000, then a purchase of 2000 and a sale of -3000,
  // gives 7000 and 4000.
  let balance = opening;
  const data = (type === 'summary' ? withDaysOfSales(moves) : moves).map(move => {
    const entry = ledgerEntry(move, balance);
    balance += move.quantity;
    return entry;
  });
  return { data, meta: { opening_stock: units(opening), closing_stock: units(balance) } };
}

/** The sales of a day stand where its first one did. */
function withDaysOfSales(moves: readonly ListedMove[]): ListedMove[] {
  const days = new Map<string, ListedMove>();
  const list: ListedMove[] = [];
  for (const move of moves) {
    const day = move.kind === 'sales' ? days.get(move.date) : undefined;
    if (day) {
      // This changes the copy made for the day's first sale, not a row that was read: -4000 and
      // -3000 become -7000.
      day.quantity += move.quantity;
    } else if (move.kind === 'sales') {
      const sales = { ...move, ...NO_BILL, particulars: 'Sales of the day' };
      days.set(move.date, sales);
      list.push(sales);
    } else {
      list.push(move);
    }
  }
  return list;
}

const NO_BILL = { invoice_id: '', invoice_number: '', batch_number: '', manufactured: '', expiry: '' };

function ledgerEntry(move: ListedMove, balance: number): StockLedgerEntry {
  const { kind, quantity } = move;
  // What goes out is stored below zero, so callers negate it to show a positive figure.
  const of = (wanted: ListedMove['kind'], moved: number) => (kind === wanted ? units(moved) : 0);
  const received = kind === 'purchases' || kind === 'sales_returns' ? quantity : 0;
  return {
    date: move.date,
    particulars: move.particulars,
    invoice_number: move.invoice_number,
    invoice_id: move.invoice_id,
    batch_number: move.batch_number,
    manufactured: move.manufactured,
    expiry: move.expiry,
    opening_stock: units(balance),
    purchase_quantity: of('purchases', quantity),
    sale_return_quantity: of('sales_returns', quantity),
    sale_quantity: of('sales', -quantity),
    purchase_return_quantity: of('purchase_returns', -quantity),
    leakage: of('leakage', -quantity),
    total: units(balance + received),
    closing_stock: units(balance + quantity),
  };
}
