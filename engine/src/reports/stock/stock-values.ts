import type { StockValueRow } from '@zarvo/native-contract/books/reports/stock/stock-values';
import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { rupees, worth } from '../../figures/amounts';
import type { Period } from '../../figures/year-bounds';
import { lastPurchaseRates } from './last-purchase-rates';
import { type StockRowChoice, stockRowsWith } from './stock-rows';

/** In paise, all with GST. */
const NOTHING_BILLED = { purchases: 0, sales_returns: 0, sales: 0, purchase_returns: 0 };

type BilledValue = typeof NOTHING_BILLED;

const FIGURES = { PIN: 'purchases', SR: 'sales_returns', SIN: 'sales', PR: 'purchase_returns' } as const;

/**
 * What the goods of each figure were worth, always with GST: were the opening before it, goods that nobody sold would
 * show a profit. Damaged goods have no value, and so lower the profit.
 */
export function stockValues(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): StockValueRow[] {
  const billed = billedValues(database, period);
  const rates = lastPurchaseRates(database, period.end);
  return stockRowsWith(database, period, choice, ({ item, stock }) => {
    const { purchases, sales_returns, sales, purchase_returns } = billed.get(item.id) ?? NOTHING_BILLED;
    const rate = rates.get(item.id);
    const opening = worth(item.opening_price, stock.opening, item.gst_rate);
    const closing =
      rate === undefined
        ? worth(item.opening_price, stock.closing, item.gst_rate)
        : worth(rate, stock.closing);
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
    };
  });
}

/** Goods at their prices on the bills; what went back, at what its notes came to. */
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
