/*
 * Reshapes the rows of the general stock report, one for each item, into those of a register,
 * taking the quantities over as they are and looking up only the category.
 */
import type { FertilizerRegisterRow } from '@zarvo/native-contract/books/reports/stock/fertilizer-register';
import type { BooksDatabase } from '@zarvo/service/database';
import { itemsById } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';
import { stockRows } from './stock-rows';

export function fertilizerRegister(
  database: BooksDatabase,
  period: Period,
  category: string | undefined,
): FertilizerRegisterRow[] {
  const items = itemsById(database);
  // An empty or absent category keeps every row. With one chosen, a row whose item isn't in the
  // map is dropped, because undefined doesn't equal it.
  return stockRows(database, period, { include_zero: false, group_by: 'product' })
    .filter(row => !category || items.get(row.item_id)?.category === category)
    .map(row => ({
      item_id: row.item_id,
      item_name: row.item_name,
      product_name: row.product_name,
      packing_label: row.packing_label,
      pack_weight_kg: row.packing_factor,
      opening_stock: row.opening_stock,
      purchase_quantity: row.purchases,
      sale_quantity: row.sales,
      sale_return_quantity: row.sales_returns,
      purchase_return_quantity: row.purchase_returns,
      leakage: row.leakage,
      closing_stock: row.closing_stock,
    }));
}
