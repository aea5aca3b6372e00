import type {
  StockAllocation,
  StockPoolEntry,
  StockSourceType,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { units } from '../figures/amounts';
import { goodsNumberInSql } from '../figures/goods-number';

/** Goods of one entry that bills took have a row in the journal for each of these bills. */
const ENTRIES = `
  SELECT source_type, source_id, min(date) AS date, sum(quantity) AS quantity, max(trade_channel) AS trade_channel,
    CASE source_type
      WHEN 'invoice_item' THEN (SELECT invoice_number FROM invoice_master WHERE id = stock_moves.invoice)
      WHEN 'inventory_movement' THEN (
        SELECT ${goodsNumberInSql('goods')} FROM inventory_movements goods WHERE goods.id = source_id)
      WHEN 'adjustment' THEN (SELECT narration FROM stock_adjustments WHERE id = source_id)
      ELSE '' END AS reference
  FROM stock_moves WHERE item = ? GROUP BY source_id, source_type HAVING sum(quantity) <> 0
  ORDER BY min(date), min(entry), min(n)`;

const ALLOCATIONS = `
  SELECT id, source_type, source_id, coalesce(location, '') AS location, trade_channel, quantity
  FROM inventory_stock_allocations
  WHERE (source_id, source_type) IN (SELECT source_id, source_type FROM stock_moves WHERE item = ?)
  ORDER BY rowid`;

/** Everything that moved an item, with the godowns and pools that its goods went to or came from. */
export function stockEntries(database: BooksDatabase, product: string): StockPoolEntry[] {
  const register_page = String(
    value(database, 'SELECT register_page FROM stock WHERE id = ?', product) ?? '',
  );
  const parts = rows<StockAllocation>(database, ALLOCATIONS, product);
  for (const part of parts) part.quantity = units(part.quantity);
  const placed = groupBy(parts, entryKey);
  const entries = rows<Omit<StockPoolEntry, 'allocations' | 'register_page'>>(database, ENTRIES, product);
  // A busy item has thousands of entries: copies of them would take as long as reading them.
  return entries.map(entry =>
    Object.assign(entry, {
      quantity: units(entry.quantity),
      allocations: placed.get(entryKey(entry)) ?? [],
      register_page,
    }),
  );
}

function entryKey(entry: { source_type: StockSourceType; source_id: string }): string {
  return `${entry.source_type} ${entry.source_id}`;
}
