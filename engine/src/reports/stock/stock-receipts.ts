import type {
  MovementReceipt,
  SourceReceipt,
} from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { GOODS_MOVES } from './listed-moves';
import { type StockRowChoice, stockRows, stockRowsWith } from './stock-rows';

/**
 * Asks for columns of `ListedMove`s: of what brought stock in, in the order of its days, which is purchases and what
 * customers gave back. The text is SQL and comes from code alone.
 */
export function stockReceipts<Receipt>(
  database: BooksDatabase,
  period: Period,
  columns: string,
  category = '',
): Receipt[] {
  // The plus keeps the database to the days, which are fewer than the items of a large category.
  const ofCategory = `AND +item IN (
    SELECT stock.id FROM stock_groups product JOIN stock ON stock."group" = product.id
    WHERE product.category = @category)`;
  return rows<Receipt>(
    database,
    `SELECT ${columns} FROM ${GOODS_MOVES}
     WHERE date BETWEEN @start AND @end AND kind IN ('purchases', 'sales_returns') ${category && ofCategory}
     ORDER BY date, entry, n`,
    category ? { ...period, category } : period,
  );
}

// A year has tens of thousands of receipts: the database names their columns as pages read them, since copies of its
// rows would take longer than all the rest.
const RECEIPT = `item AS item_id, particulars AS party_name, date, invoice_number AS reference, batch_number, invoice_id`;
const unitsOf = (kind: string) => `iif(kind = '${kind}', quantity / 1000.0, 0) AS ${kind}`;
const MOVEMENT_RECEIPT = `${RECEIPT}, manufactured, expiry, ${unitsOf('purchases')}, ${unitsOf('sales_returns')}`;
const SOURCE_RECEIPT = `${RECEIPT}, '' AS item_name, quantity / 1000.0 AS quantity`;

export function dailyMovement(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): { rows: StockRow[]; receipts: MovementReceipt[] } {
  const receipts = stockReceipts<MovementReceipt>(database, period, MOVEMENT_RECEIPT);
  return { rows: stockRows(database, period, choice), receipts };
}

/** Damage is nothing that went out to anybody, and lowers the closing stock alone. */
export function sourceStatement(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): { rows: StockRow[]; receipts: SourceReceipt[] } {
  const list = stockRowsWith(database, period, choice, ({ stock }) => ({
    outward: units(stock.sales + stock.purchase_returns),
  }));
  const names = new Map(list.map(row => [row.item_id, row.item_name]));
  const receipts = stockReceipts<SourceReceipt>(database, period, SOURCE_RECEIPT);
  for (const receipt of receipts) receipt.item_name = names.get(receipt.item_id) ?? '';
  return { rows: list, receipts };
}
