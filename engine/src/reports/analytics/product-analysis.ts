import type { ProductAnalysisRow } from '@zarvo/native-contract/books/reports/analytics/product-analysis';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees, units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { itemsByName } from '../../figures/items-by-name';
import { unbilledGoods } from '../../figures/unbilled-goods';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';

interface ProductChoice extends SaleBillChoice {
  type: 'SIN' | 'PIN';
  /** The id of a category; empty for all categories. */
  category: string;
}

/** What was traded of an item: quantities in thousandths of a unit, amounts in paise. */
interface TradedItem {
  item: string;
  units: number;
  amount: number;
  /** Goods that have neither a bill nor a price. */
  unpriced: number;
  unpricedUnits: number;
}

const NOTHING = { units: 0, amount: 0, unpriced: 0, unpricedUnits: 0 };

/**
 * What was bought and sold of each item, by name. Received goods count before their bill comes; delivered goods count
 * once they are billed.
 */
export function productAnalysis(
  database: BooksDatabase,
  period: Period,
  { type, category, ...filters }: ProductChoice,
): ProductAnalysisRow[] {
  const billed = billLines<TradedItem>(
    database,
    { types: [type], period, ...saleBills(filters) },
    'product_id AS item, sum(units) AS units, sum(net_amount) AS amount, 0 AS unpriced, 0 AS unpricedUnits',
    `AND line_type = 'ITEM' GROUP BY product_id`,
  );
  const traded = new Map(billed.map(row => [row.item, row]));
  for (const goods of type === 'PIN' ? unbilledGoods(database, 'purchases', period) : []) {
    const row = traded.get(goods.item) ?? { item: goods.item, ...NOTHING };
    row.units += goods.units;
    row.amount += goods.amount ?? 0;
    row.unpriced += Number(goods.amount === null);
    row.unpricedUnits += goods.amount === null ? goods.units : 0;
    traded.set(goods.item, row);
  }
  return itemsByName(database).flatMap(item => {
    const row = traded.get(item.id);
    if (!row || (category && item.category !== category)) return [];
    return {
      product_id: item.id,
      product: item.name,
      sku: item.sku,
      hsn: item.hsn,
      register_page: item.register_page,
      quantity: units(row.units),
      analysis_amount: rupees(row.amount),
      unpriced_lines: row.unpriced,
      unpriced_quantity: units(row.unpricedUnits),
    };
  });
}
