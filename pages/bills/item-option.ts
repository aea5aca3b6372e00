/*
 * Turns a stock item into a lookup option that carries the item itself along for whoever takes the
 * choice.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { onceEach } from '@zarvo/values/once-each';
import type { PickOption } from '~/kit/choose/fuzzy-search';

/** An item or a charge as a lookup offers it. */
export interface ItemOption extends PickOption {
  readonly item: StockItem;
}

export const itemOption = onceEach((item: StockItem): ItemOption => {
  const { id, name, sku, hsn, product_name, technical_name, company_name } = item;
  // Empty fields are dropped first, so no stray spaces get between the words.
  const keywords = [sku, hsn, product_name, technical_name, company_name].filter(Boolean).join(' ');
  return { value: id, label: name, description: sku, keywords, item };
});
