import type { CumulativeStockRow } from '@zarvo/native-contract/books/reports/stock/cumulative-stock';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { units } from '../../figures/amounts';
import { stockPeriod } from '../../figures/stock-period';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { type StockRowChoice, stockRowsWith } from './stock-rows';

/** The stock of a period, with its sales by how they were paid and all those of the year so far. */
export function cumulativeStock(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): CumulativeStockRow[] {
  const yearSoFar = { start: yearBounds(database).start, end: period.end };
  const sold = new Map(stockPeriod(database, yearSoFar).map(({ item, sales }) => [item, sales]));
  const onCredit = new Map(
    rows<{ item: string; quantity: number }>(
      database,
      `SELECT item, -sum(quantity) AS quantity
       FROM stock_moves move JOIN invoice_master bill ON bill.entry = move.entry
       WHERE move.kind = 'sales' AND move.invoice IS NOT NULL
         AND move.date BETWEEN @start AND @end AND payment_mode = 'credit'
       GROUP BY item`,
      period,
    ).map(({ item, quantity }) => [item, quantity]),
  );
  return stockRowsWith(database, period, choice, ({ item, stock }) => {
    const dealers = onCredit.get(item.id) ?? 0;
    return {
      dealer_sales: units(dealers),
      cash_sales: units(stock.sales - dealers),
      cumulative_sales: units(sold.get(item.id) ?? 0),
    };
  });
}
