/*
 * Adds up purchases and purchase returns of items by product name, converting each item's quantity
 * by its own packing factor first, since packs of different sizes can't be summed as they are. The
 * opening comes from a second reading, of the year up to the day before the period.
 */
import type { NetPurchasesRow } from '@zarvo/native-contract/books/reports/stock/net-purchases';
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { convert } from '../../figures/convert';
import { stockPeriod } from '../../figures/stock-period';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { stockOfItems } from './stock-rows';

interface NetPurchasesChoice {
  /** Ids of categories and names of companies; none for all. */
  categories: readonly string[];
  companies: readonly string[];
}

/** What was bought of each product in all its packings, in litres or kilograms. */
export function netPurchases(
  database: BooksDatabase,
  period: Period,
  { categories, companies }: NetPurchasesChoice,
): NetPurchasesRow[] {
  const before = { start: yearBounds(database).start, end: addDays(period.start, -1) };
  // An opening of 100 with 40 bought and 10 returned gives 130, however much was sold.
  const bought = new Map(
    // Sales before the period don't lower what had been bought by then.
    stockPeriod(database, before).map(stock => [
      stock.item,
      stock.opening + stock.purchases - stock.purchase_returns,
    ]),
  );
  const products = new Map<string, NetPurchasesRow>();
  for (const { item, stock } of stockOfItems(database, period)) {
    if (categories.length && !categories.includes(item.category)) continue;
    if (companies.length && !companies.includes(item.company_name)) continue;
    // The first item met gives the product its item_name; later ones only add to the sums.
    const row = products.get(item.product_name) ?? {
      group: item.product_name,
      item_name: item.name,
      opening_stock: 0,
      purchases: 0,
      purchase_returns: 0,
      without_size: [],
    };
    // Names an item without a packing factor only if it was bought or returned in the period
    // itself.
    const isMissed = !item.packing_factor && (stock.purchases !== 0 || stock.purchase_returns !== 0);
    // Rounding after each addition keeps binary fractions from piling up: 0.1 and 0.2 give 0.3.
    const add = (sum: number, quantity: number) =>
      roundSixDecimals(sum + convert(item.packing_factor, quantity));
    products.set(item.product_name, {
      ...row,
      opening_stock: add(row.opening_stock, bought.get(item.id) ?? 0),
      purchases: add(row.purchases, stock.purchases),
      purchase_returns: add(row.purchase_returns, stock.purchase_returns),
      without_size: isMissed ? [...row.without_size, item.name] : row.without_size,
    });
  }
  return [...products.values()];
}
