import type { MonthlyRow } from '@zarvo/native-contract/books/reports/analytics/monthly';
import type { BooksDatabase } from '@zarvo/service/database';
import { financialYearMonth, noMonths } from '@zarvo/values/months';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { units } from '../../figures/amounts';
import { convert } from '../../figures/convert';
import { itemsById, type NamedItem } from '../../figures/items-by-name';
import { type StockFigures, stockPeriod } from '../../figures/stock-period';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';

// Goods count on the day they came or went, as in the stock ledgers that open from these reports.

interface SalesChoice extends SaleBillChoice {
  by: 'product_name' | 'technical_name';
  /** Whether each month's returns are taken off its sales. */
  include_returns: boolean;
  /** The id of a category; empty for all categories. */
  category?: string;
  /** Names of item companies; empty for all companies. */
  companies?: readonly string[];
}

/** The monthly sales of product groups or technical names, in litres or kilograms. */
export function monthlySales(
  database: BooksDatabase,
  period: Period,
  { by, include_returns, category = '', companies = [], ...filters }: SalesChoice,
): MonthlyRow[] {
  const moved = stockPeriod(database, period, 'month', saleBills(filters));
  return itemRows(database, moved, {
    by,
    quantity: ({ sales, sales_returns }) => sales - (include_returns ? sales_returns : 0),
    isWanted: item => (!category || item.category === category) && isOfCompanies(item, companies),
  });
}

interface PurchasesChoice {
  group_by: 'product' | 'product-group';
  companies: readonly string[];
  /** Ids of suppliers' accounts; empty for all suppliers. */
  accounts: readonly string[];
}

/** The monthly purchases less returns: of products in units, of their groups in litres or kilograms. */
export function monthlyPurchases(
  database: BooksDatabase,
  period: Period,
  { group_by, companies, accounts }: PurchasesChoice,
): MonthlyRow[] {
  return itemRows(database, stockPeriod(database, period, 'month', { accounts }), {
    by: group_by === 'product' ? 'id' : 'product_name',
    quantity: ({ purchases, purchase_returns }) => purchases - purchase_returns,
    isWanted: item => isOfCompanies(item, companies),
  });
}

function isOfCompanies(item: NamedItem, companies: readonly string[]): boolean {
  return !companies.length || companies.includes(item.company_name.trim());
}

interface ItemMonths {
  /** What a row stands for. An item's row counts units, a grouping's row litres or kilograms. */
  by: 'id' | SalesChoice['by'];
  /** How much of the moved goods the report counts, in thousandths of a unit. */
  quantity: (moved: StockFigures) => number;
  isWanted: (item: NamedItem) => boolean;
}

/**
 * The rows by name. An item that is counted in pieces has no litres or kilograms, and so no part in a grouping's row.
 */
function itemRows(
  database: BooksDatabase,
  moved: readonly StockFigures[],
  { by, quantity, isWanted }: ItemMonths,
): MonthlyRow[] {
  const items = itemsById(database);
  const found = new Map<string, MonthlyRow>();
  for (const part of moved) {
    const item = items.get(part.item);
    const moves = quantity(part);
    const figure = item && (by === 'id' ? units(moves) : convert(item.packing_factor, moves));
    if (!figure || !isWanted(item)) continue;
    const id = item[by];
    const name = by === 'id' ? item.name : item[by];
    const group_name = by === 'technical_name' ? '' : item.product_name;
    const row = found.get(id) ?? { ...noMonths(), id, name, group_name };
    const month = financialYearMonth(part.part);
    row[month] = roundSixDecimals(row[month] + figure);
    found.set(id, row);
  }
  return [...found.values()].sort((a, b) => compareText(a.name, b.name));
}
