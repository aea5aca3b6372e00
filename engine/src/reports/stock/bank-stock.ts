import type { BankStockRow } from '@zarvo/native-contract/books/reports/stock/bank-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { rupees, units, worth } from '../../figures/amounts';
import type { TaxMode } from '../../figures/line-cost';
import { valueStock } from '../../figures/value-stock';
import { yearBounds } from '../../figures/year-bounds';
import { costRate } from './closing-stock-valuation';
import { lastPurchaseRates } from './last-purchase-rates';
import { type ItemStock, stockOfItems } from './stock-rows';

/** In thousandths. */
const ONE_UNIT = 1000;

interface BankStockChoice {
  end_date: string;
  include_zero: boolean;
}

/** What is in stock at the close of a day, at the items' purchase prices; without one, at what an item last cost. */
export function bankStock(database: BooksDatabase, choice: BankStockChoice): BankStockRow[] {
  const bought = lastPurchaseRates(database, choice.end_date);
  const opened = openingRates(database, 'exclusive');
  return bankRows(
    database,
    choice,
    ({ id, purchase_price }) => purchase_price || bought.get(id)?.exclusive || opened.get(id) || 0,
  );
}

/** The same at what each item last cost with GST, which its purchase price is kept without. */
export function bankStockAtCost(database: BooksDatabase, choice: BankStockChoice): BankStockRow[] {
  const bought = lastPurchaseRates(database, choice.end_date);
  const opened = openingRates(database, 'inclusive');
  return bankRows(
    database,
    choice,
    ({ id, purchase_price, gst_rate }) =>
      bought.get(id)?.inclusive || rupees(worth(purchase_price, ONE_UNIT, gst_rate)) || opened.get(id) || 0,
  );
}

/** What a unit of the opening stock costs. */
function openingRates(database: BooksDatabase, taxMode: TaxMode): ReadonlyMap<string, number> {
  const opened = valueStock(database, addDays(yearBounds(database).start, -1), taxMode);
  return new Map(
    opened.map(({ item, value, layers }) => {
      const valued = layers.filter(({ kind }) => kind !== 'unbilled');
      const quantity = valued.reduce((sum, layer) => sum + layer.quantity, 0);
      return [item, costRate({ quantity, value })];
    }),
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
