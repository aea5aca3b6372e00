import type { StockValueRow } from '@zarvo/native-contract/books/reports/stock/stock-values';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, worth } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import type { Period } from '../../figures/year-bounds';
import { lastPurchaseRates } from './last-purchase-rates';
import { type StockRowChoice, stockRowsWith } from './stock-rows';

/** In paise, all with GST. */
interface BilledValue {
  item: string;
  purchases: number;
  sales_returns: number;
  sales: number;
  purchase_returns: number;
}

const NOTHING_BILLED = { purchases: 0, sales_returns: 0, sales: 0, purchase_returns: 0 };

/**
 * What the goods of each figure were worth, always with GST: were the opening before it, goods that nobody sold would
 * show a profit. Damaged goods have no value, and so lower the profit.
 */
export function stockValues(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
): StockValueRow[] {
  const billed = new Map(billedValues(database, period).map(value => [value.item, value]));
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
function billedValues(database: BooksDatabase, period: Period): BilledValue[] {
  const atPrice = 'CAST(round(units * included_unit_price / 10) AS INTEGER)';
  const sum = (type: string, amount: string) =>
    `coalesce(sum(${amount}) FILTER (WHERE invoice_type = '${type}'), 0)`;
  return billLines<BilledValue>(
    database,
    { types: ['SIN', 'PIN', 'SR', 'PR'], period },
    `product_id AS item, ${sum('PIN', atPrice)} AS purchases, ${sum('SR', 'net_amount')} AS sales_returns,
     ${sum('SIN', atPrice)} AS sales, ${sum('PR', 'net_amount')} AS purchase_returns`,
    'AND units <> 0 GROUP BY product_id',
  );
}
