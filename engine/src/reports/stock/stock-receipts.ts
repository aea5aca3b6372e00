import type {
  MovementReceipt,
  SourceReceipt,
} from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { type BooksDatabase, values } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { GOODS_MOVES } from './listed-moves';
import { type StockRowChoice, stockRows, stockRowsWith } from './stock-rows';

/**
 * What brought stock in, in the order of its days: purchases and what customers gave back. `fields` are SQL over
 * `ListedMove`s by the names that they get; the texts come from code alone.
 */
export function stockReceipts<Receipt>(
  database: BooksDatabase,
  period: Period,
  fields: Readonly<Record<keyof Receipt & string, string>>,
  category = '',
): Receipt[] {
  // The plus keeps the database to the days, which are fewer than the items of a large category.
  const ofCategory = `AND +item IN (
    SELECT stock.id FROM stock_groups product JOIN stock ON stock."group" = product.id
    WHERE product.category = @category)`;
  const named = Object.entries(fields).map(([name, sql]) => `'${name}', ${sql}`);
  // A list for each day is read in two thirds of the time that a year's records take one by one.
  const days = values<string>(
    database,
    `SELECT json_group_array(json_object(${named.join()}) ORDER BY entry, n) FROM ${GOODS_MOVES}
     WHERE date BETWEEN @start AND @end AND kind IN ('purchases', 'sales_returns') ${category && ofCategory}
     GROUP BY date`,
    category ? { ...period, category } : period,
  );
  return days.flatMap((day): Receipt[] => JSON.parse(day));
}

const RECEIPT = {
  item_id: 'item',
  party_name: 'particulars',
  date: 'date',
  reference: 'invoice_number',
  batch_number: 'batch_number',
  invoice_id: 'invoice_id',
};
const unitsOf = (kind: string) => `iif(kind = '${kind}', quantity / 1000.0, 0)`;
const MOVEMENT_RECEIPT = {
  ...RECEIPT,
  manufactured: 'manufactured',
  expiry: 'expiry',
  purchases: unitsOf('purchases'),
  sales_returns: unitsOf('sales_returns'),
};
const SOURCE_RECEIPT = { ...RECEIPT, item_name: "''", quantity: 'quantity / 1000.0' };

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
