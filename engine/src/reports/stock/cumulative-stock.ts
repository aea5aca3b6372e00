import type { CumulativeStockRow } from '@zarvo/native-contract/books/reports/stock/cumulative-stock';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { units } from '../../figures/amounts';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { type StockRowChoice, stockRowsWith } from './stock-rows';

const SOLD = `
  SELECT item, -sum(quantity) FROM stock_moves INDEXED BY stock_moves_by_item
  WHERE kind = 'sales' AND date BETWEEN @start AND @end GROUP BY item`;

const ON_CREDIT = "SELECT entry FROM invoice_master WHERE invoice_type = 'SIN' AND payment_mode = 'credit'";

/** Goods that left before their bill have an entry of their own. */
const SOLD_ON_CREDIT = `
  SELECT item, -sum(quantity) FROM (
    SELECT item, quantity FROM stock_moves INDEXED BY stock_moves_by_item
    WHERE kind = 'sales' AND date BETWEEN @start AND @end AND entry IN (${ON_CREDIT})
    UNION ALL
    SELECT item, move.quantity FROM stock_moves move JOIN invoice_master bill ON bill.id = move.invoice
    WHERE source_type = 'inventory_movement' AND source_id IN (SELECT movement FROM invoice_goods_allocations)
      AND kind = 'sales' AND move.date BETWEEN @start AND @end AND payment_mode = 'credit')
  GROUP BY item`;

/** The stock of a period, with its sales by how they were paid and all those of the year so far. */
export function cumulativeStock(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): CumulativeStockRow[] {
  const before = { start: yearBounds(database).start, end: addDays(period.start, -1) };
  const soldBefore = soldByItem(database, SOLD, before);
  const onCredit = soldByItem(database, SOLD_ON_CREDIT, period);
  return stockRowsWith(database, period, choice, ({ item, stock }) => {
    const dealers = onCredit.get(item.id) ?? 0;
    return {
      dealer_sales: units(dealers),
      cash_sales: units(stock.sales - dealers),
      cumulative_sales: units((soldBefore.get(item.id) ?? 0) + stock.sales),
    };
  });
}

/** In thousandths of a unit. */
function soldByItem(database: BooksDatabase, sql: string, period: Period): ReadonlyMap<string, number> {
  // Nothing comes before the year's first day, which the database would look for in every move.
  if (period.start > period.end) return new Map();
  return new Map(tuples<[item: string, quantity: number]>(database, sql, period));
}
