/*
 * Lists the items with their stock on a chosen day. `stockBoard` has `stockOfItems` reckon from
 * the start of the year up to that day, drops items at zero unless they are wanted, and shapes the
 * rest with `boardRow` before it sorts them.
 */
import type { StockBoardRow } from '@zarvo/native-contract/books/reports/stock/stock-board';
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import { compareText } from '@zarvo/values/text-order';
import { units } from '../../figures/amounts';
import { convert } from '../../figures/convert';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { type ItemStock, stockOfItems } from './stock-rows';

interface BoardChoice {
  as_of: string;
  variant: 'alphabetical' | 'company' | 'technical';
  include_zero: boolean;
  balance_at: 'start' | 'end';
}

/** What is on the shelf on one day: before its bills, or after them. */
export function stockBoard(database: BooksDatabase, choice: BoardChoice): StockBoardRow[] {
  const { start } = yearBounds(database);
  // For `as_of` 2025-06-10, 'start' ends the period on 2025-06-09, which leaves out the day's own
  // moves; 'end' counts them.
  const period: Period = {
    start,
    end: choice.balance_at === 'end' ? choice.as_of : addDays(choice.as_of, -1),
  };
  const list = stockOfItems(database, period)
    .filter(({ stock }) => choice.include_zero || stock.closing !== 0)
    .map(boardRow);
  if (choice.variant === 'alphabetical') return list;
  const key = choice.variant === 'company' ? 'company_name' : 'technical_name';
  // An empty name gives 1 and a filled one 0, so items without a name go last. The sort is stable:
  // equal names keep the order of `stockOfItems`.
  return list.sort((a, b) => Number(!a[key]) - Number(!b[key]) || compareText(a[key], b[key]));
}

function boardRow({ item, stock }: ItemStock): StockBoardRow {
  return {
    item_id: item.id,
    item_name: item.name,
    category_id: item.category,
    company_name: item.company_name,
    technical_name: item.technical_name,
    packing_label: item.packing_label,
    board_quantity: units(stock.closing),
    bulk_quantity: convert(item.packing_factor, stock.closing),
    mrp: item.mrp,
    opening_stock: units(stock.opening),
    inward_qty: units(stock.purchases + stock.sales_returns),
    outward_qty: units(stock.sales + stock.purchase_returns + stock.leakage),
    quantity_on_hand: units(stock.closing),
  };
}
