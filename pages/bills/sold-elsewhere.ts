import { isChargeItem } from '@zarvo/bill-model/item-line';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { compactCode, normalizeStockName } from '@zarvo/values/item-name';

interface SellingType {
  invoice_type: string;
  description: string;
  item_categories: readonly string[];
}

const DEALT_WITH: Record<BillType, string> = {
  SIN: 'is sold on',
  PIN: 'is bought on',
  SR: 'comes back on',
  PR: 'goes back on',
};

/** The item that has this whole name or code, of all that the books have. */
export function itemCalled(typed: string, items: Iterable<StockItem>): StockItem | undefined {
  const name = normalizeStockName(typed);
  const code = compactCode(typed);
  if (!name) return undefined;
  for (const item of items) {
    if (isChargeItem(item)) continue;
    const isNamed = [item.name, item.product_name].some(own => normalizeStockName(own) === name);
    if (isNamed || (code && compactCode(item.sku) === code)) return item;
  }
  return undefined;
}

/** Says on which bills an item stands that the present ones leave out: whoever misses it would add it once more. */
export function soldElsewhere(
  { product_name, name, category }: StockItem,
  docType: BillType,
  types: readonly SellingType[],
): string {
  const type = types.find(
    ({ invoice_type, item_categories }) =>
      invoice_type === docType && (!item_categories.length || item_categories.includes(category)),
  );
  return type ? `${product_name || name} ${DEALT_WITH[docType]} ${type.description} bills.` : '';
}
