import type { StockValueRow } from '@zarvo/native-contract/books/reports/stock/stock-values';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { rupees, units } from '../../figures/amounts';
import { valueStock } from '../../figures/value-stock';
import type { Period } from '../../figures/year-bounds';
import { type StockRowChoice, stockRowsWith } from './stock-rows';

/** In paise, all with GST. */
const NOTHING_BILLED = { purchases: 0, sales_returns: 0, sales: 0, purchase_returns: 0 };

const NO_STOCK = { value: 0, soldUnbilled: 0 };

type BilledValue = typeof NOTHING_BILLED;

const FIGURES = { PIN: 'purchases', SR: 'sales_returns', SIN: 'sales', PR: 'purchase_returns' } as const;

/**
 * What the goods of each figure were worth, always with GST. What is in stock and what was bought count at the same
 * costs, so goods that nobody sold show no profit. Damaged goods have no value, and so lower the profit.
 */
export function stockValues(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): StockValueRow[] {
  const billed = billedValues(database, period);
  const stockOn = (day: string) =>
    new Map(valueStock(database, day, 'inclusive').map(stock => [stock.item, stock]));
  const opened = stockOn(addDays(period.start, -1));
  const closed = stockOn(period.end);
  return stockRowsWith(database, period, choice, ({ item }) => {
    const { purchases, sales_returns, sales, purchase_returns } = billed.get(item.id) ?? NOTHING_BILLED;
    const opening = opened.get(item.id)?.value ?? 0;
    const { value: closing, soldUnbilled } = closed.get(item.id) ?? NO_STOCK;
    const total = opening + purchases + sales_returns;
    const outward = sales + purchase_returns;
    return {
      opening_value: rupees(opening),
      purchase_value: rupees(purchases),
      sale_return_value: rupees(sales_returns),
      inward_value: rupees(purchases + sales_returns),
      total_value: rupees(total),
      sale_value: rupees(sales),
      purchase_return_value: rupees(purchase_returns),
      outward_value: rupees(outward),
      closing_value: rupees(closing),
      gross_profit: rupees(outward + closing - total),
      sold_unbilled: units(soldUnbilled),
    };
  });
}

/** What the bills came to for these goods. */
function billedValues(database: BooksDatabase, period: Period): ReadonlyMap<string, BilledValue> {
  const billed = new Map<string, BilledValue>();
  const sums = tuples<[item: string, type: keyof typeof FIGURES, value: number]>(
    database,
    `SELECT item, invoice_type, sum(value) FROM item_lines
     WHERE invoice_type IN ('PIN', 'SR', 'SIN', 'PR') AND date BETWEEN @start AND @end GROUP BY item, invoice_type`,
    period,
  );
  for (const [item, type, value] of sums) {
    const known = billed.get(item) ?? { ...NOTHING_BILLED };
    known[FIGURES[type]] = value;
    billed.set(item, known);
  }
  return billed;
}
