/*
 * Builds the rows that stock reports share: one per item, with its opening, receipts, issues and
 * closing over a period. `stockOfItems` joins the figures of the period to the list of items,
 * `stockRow` turns each pair into a row in units, and `stockRowsWith` adds a report's own figures
 * before it filters and sorts. A report without figures of its own goes through the same path with
 * an empty addition.
 */
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import type { BooksDatabase } from '@zarvo/service/database';
import { compareText } from '@zarvo/values/text-order';
import { units } from '../../figures/amounts';
import { itemsByName, type NamedItem } from '../../figures/items-by-name';
import { type StockFigures, stockPeriod } from '../../figures/stock-period';
import type { Period } from '../../figures/year-bounds';

export interface StockRowChoice {
  include_zero: boolean;
  group_by: 'product' | 'company';
}

export interface ItemStock {
  item: NamedItem;
  stock: Omit<StockFigures, 'item' | 'part'>;
}

/** Every item of the books, or of one category, by name, each with its stock over a period. */
export function stockOfItems(database: BooksDatabase, period: Period, category?: string): ItemStock[] {
  // The figures are keyed by item because the list of items leads: an item without figures still
  // gets an entry, filled with zeros.
  const figures = new Map(stockPeriod(database, period, 'item', { category }).map(row => [row.item, row]));
  const items = itemsByName(database);
  const chosen = category ? items.filter(item => item.category === category) : items;
  return chosen.map(item => ({ item, stock: figures.get(item.id) ?? NO_STOCK }));
}

/** The same for all reports that list items. */
export function stockRows(database: BooksDatabase, period: Period, choice: StockRowChoice): StockRow[] {
  return stockRowsWith(database, period, choice, () => ({}));
}

/** These rows with figures of a report's own. */
export function stockRowsWith<Own extends object>(
  database: BooksDatabase,
  period: Period,
  choice: StockRowChoice,
  own: (entry: ItemStock) => Own,
): (StockRow & Own)[] {
  // `own` runs for items that the filter then drops, too. Its figures are written onto the row
  // itself, so one that shares a name with a stock figure replaces it.
  const list = stockOfItems(database, period)
    // Copies of the rows would take as long as the rest.
    .map(entry => Object.assign(stockRow(entry), own(entry)))
    .filter(row => choice.include_zero || hasFigures(row));
  // Sorting is stable, so items of one company stay in order of name.
  return choice.group_by === 'company'
    ? list.sort((a, b) => compareText(a.company_name, b.company_name))
    : list;
}

function stockRow({ item, stock }: ItemStock): StockRow {
  const { opening, purchases, sales_returns, sales, purchase_returns, leakage, closing } = stock;
  // Sums are formed from the raw figures and converted once, at the end.
  const inward = purchases + sales_returns;
  return {
    item_id: item.id,
    item_name: item.name,
    product_name: item.product_name,
    company_name: item.company_name,
    technical_name: item.technical_name,
    packing_label: item.packing_label,
    packing_factor: item.packing_factor,
    register_page: item.register_page,
    opening_stock: units(opening),
    purchases: units(purchases),
    sales_returns: units(sales_returns),
    inward: units(inward),
    total: units(opening + inward),
    sales: units(sales),
    purchase_returns: units(purchase_returns),
    leakage: units(leakage),
    outward: units(sales + purchase_returns + leakage),
    closing_stock: units(closing),
  };
}

/**
 * One object serves all items without figures, so callers must not change it.
 */
const NO_STOCK = {
  opening: 0,
  purchases: 0,
  sales_returns: 0,
  sales: 0,
  purchase_returns: 0,
  leakage: 0,
  closing: 0,
};

/** Stock that came and left again is movement, too. */
function hasFigures({ opening_stock, inward, sales, purchase_returns, leakage }: StockRow): boolean {
  // With 5 bought and 5 sold, opening and closing are both 0, yet the row stays.
  return [opening_stock, inward, sales, purchase_returns, leakage].some(figure => figure !== 0);
}
