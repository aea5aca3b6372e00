import type {
  MovementReceipt,
  SourceReceipt,
} from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { thousandths, units } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { GOODS_MOVES, type ListedMove } from './listed-moves';
import { type StockRowChoice, stockRows } from './stock-rows';

/** What brought stock in, in the order of its days: purchases, and what customers gave back. */
export function stockReceipts(database: BooksDatabase, period: Period): ListedMove[] {
  return rows<ListedMove>(
    database,
    `${GOODS_MOVES} WHERE move.date BETWEEN @start AND @end AND move.kind IN ('purchases', 'sales_returns')
     ORDER BY move.date, move.entry, move.n`,
    period,
  );
}

export function dailyMovement(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): { rows: StockRow[]; receipts: MovementReceipt[] } {
  const receipts = stockReceipts(database, period).map(move => ({
    ...receiptOf(move),
    manufactured: move.manufactured,
    expiry: move.expiry,
    purchases: move.kind === 'purchases' ? units(move.quantity) : 0,
    sales_returns: move.kind === 'sales_returns' ? units(move.quantity) : 0,
  }));
  return { rows: stockRows(database, period, choice), receipts };
}

/** Damage is nothing that went out to anybody, and lowers the closing stock alone. */
export function sourceStatement(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): { rows: StockRow[]; receipts: SourceReceipt[] } {
  const list = stockRows(database, period, choice);
  const names = new Map(list.map(row => [row.item_id, row.item_name]));
  return {
    rows: list.map(row => ({ ...row, outward: units(thousandths(row.sales + row.purchase_returns)) })),
    receipts: stockReceipts(database, period).map(move => ({
      ...receiptOf(move),
      item_name: names.get(move.item) ?? '',
      quantity: units(move.quantity),
    })),
  };
}

function receiptOf(move: ListedMove) {
  return {
    item_id: move.item,
    party_name: move.particulars,
    date: move.date,
    reference: move.invoice_number,
    batch_number: move.batch_number,
    invoice_id: move.invoice_id,
  };
}
