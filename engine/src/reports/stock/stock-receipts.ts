import type {
  MovementReceipt,
  SourceReceipt,
} from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { type BooksDatabase, values } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import { OF_CATEGORY } from '../../figures/stock-period';
import { dayColumns, type JsonPart, joinLists } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { GOODS_MOVES, type ListedMove } from './listed-moves';
import { type StockRowChoice, stockRows, stockRowsWith } from './stock-rows';

/**
 * What brought stock in, in the order of its days: purchases and what customers gave back. `fields` are SQL over
 * `ListedMove`s by the names that they get; the texts come from code alone. `ColumnsByDay` in JSON.
 */
export function stockReceipts(
  database: BooksDatabase,
  period: Period,
  fields: Readonly<Record<string, string>>,
  category = '',
): JsonPart[] {
  const days = values<Uint8Array>(
    database,
    `SELECT ${dayColumns(fields)} FROM (${receiptsOf(category && `AND ${OF_CATEGORY}`)}) GROUP BY date`,
    category ? { ...period, category } : period,
  );
  return joinLists(days);
}

/**
 * As `GOODS_MOVES`, but without reading the records of all sales between the receipts: the index has everything except
 * the bill. A bill's own goods carry its entry; only goods that came before their bill, or have none, are looked up.
 */
const receiptsOf = (condition: string) => {
  const asListed = (field: keyof ListedMove) => `(SELECT ${field} FROM ${GOODS_MOVES} WHERE n = move.n)`;
  return `
    SELECT move.item, move.date, move.kind, move.quantity, batch.number AS batch_number,
      batch.manufacturing_date AS manufactured, batch.expiry_date AS expiry,
      coalesce(bill.id, ${asListed('invoice_id')}) AS invoice_id,
      coalesce(bill.invoice_number, ${asListed('invoice_number')}) AS invoice_number,
      coalesce(nullif(party.name, ''), ${asListed('particulars')}) AS particulars
    FROM (
      SELECT n, entry, item, batch, date, kind, quantity FROM stock_moves INDEXED BY stock_moves_by_item
      WHERE date BETWEEN @start AND @end AND kind IN ('purchases', 'sales_returns') ${condition}
      ORDER BY date, entry, n LIMIT -1) move
    CROSS JOIN stock_batches batch ON batch.id = move.batch
    LEFT JOIN invoice_master bill ON bill.entry = move.entry
    LEFT JOIN invoice_party_details party ON party.id = bill.party`;
};

const RECEIPT = {
  item_id: 'item',
  party_name: 'particulars',
  date: 'date',
  reference: 'invoice_number',
  batch_number: 'batch_number',
  invoice_id: 'invoice_id',
};
const unitsOf = (kind: string) => `iif(kind = '${kind}', quantity / 1000.0, 0)`;
const MOVEMENT_RECEIPT: Record<keyof MovementReceipt, string> = {
  ...RECEIPT,
  manufactured: 'manufactured',
  expiry: 'expiry',
  purchases: unitsOf('purchases'),
  sales_returns: unitsOf('sales_returns'),
};
const SOURCE_RECEIPT: Record<keyof SourceReceipt, string> = { ...RECEIPT, quantity: 'quantity / 1000.0' };

export interface StockWithReceipts {
  rows: StockRow[];
  /** `ColumnsByDay`, written already. */
  receipts: JsonPart[];
}

export function dailyMovement(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): StockWithReceipts {
  const receipts = stockReceipts(database, period, MOVEMENT_RECEIPT);
  return { rows: stockRows(database, period, choice), receipts };
}

/** Damage is nothing that went out to anybody, and lowers the closing stock alone. */
export function sourceStatement(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): StockWithReceipts {
  const rows = stockRowsWith(database, period, choice, ({ stock }) => ({
    outward: units(stock.sales + stock.purchase_returns),
  }));
  return { rows, receipts: stockReceipts(database, period, SOURCE_RECEIPT) };
}
