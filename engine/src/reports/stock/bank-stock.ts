import type { BankStockRow } from '@zarvo/native-contract/books/reports/stock/bank-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, units, worth } from '../../figures/amounts';
import { lastPurchaseRates } from './last-purchase-rates';
import { type ItemStock, stockOfItems } from './stock-rows';

/** In thousandths. */
const ONE_UNIT = 1000;

interface BankStockChoice {
  end_date: string;
  include_zero: boolean;
}

/** What is in stock at the close of a day, at the items' purchase prices. */
export function bankStock(database: BooksDatabase, choice: BankStockChoice): BankStockRow[] {
  return bankRows(database, choice, ({ purchase_price }) => purchase_price);
}

/** The same at what each item last cost with GST, which its purchase price is kept without. */
export function bankStockAtCost(database: BooksDatabase, choice: BankStockChoice): BankStockRow[] {
  const rates = lastPurchaseRates(database, choice.end_date);
  return bankRows(
    database,
    choice,
    ({ id, purchase_price, gst_rate }) => rates.get(id) ?? rupees(worth(purchase_price, ONE_UNIT, gst_rate)),
  );
}

function bankRows(
  database: BooksDatabase,
  { end_date, include_zero }: BankStockChoice,
  rateOf: (item: ItemStock['item']) => number,
): BankStockRow[] {
  return stockOfItems(database, { start: end_date, end: end_date })
    .filter(({ stock }) => include_zero || stock.closing !== 0)
    .map(({ item, stock }) => ({
      item_id: item.id,
      item_name: item.name,
      group: item.category_name,
      closing_stock: units(stock.closing),
      rate: rateOf(item),
    }));
}
