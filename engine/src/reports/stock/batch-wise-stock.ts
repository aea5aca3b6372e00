/*
 * Lists the batches in stock item by item, narrowed by category, expiry dates and the sign of the
 * quantity. Batches are filtered first and grouped by item, then read out in the order of
 * itemsByName, so an item without a chosen batch gives no row.
 */
import type { BatchStockRow } from '@zarvo/native-contract/books/reports/stock/batch-wise-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { units } from '../../figures/amounts';
import { itemsByName } from '../../figures/items-by-name';
import { type BatchInStock, batchesInStock } from '../../figures/stock-period';

interface BatchChoice {
  category?: string | undefined;
  expiry_from?: string | undefined;
  expiry_to?: string | undefined;
  balance: 'positive' | 'negative' | 'all';
}

export function batchWiseStock(database: BooksDatabase, choice: BatchChoice): BatchStockRow[] {
  const chosen = batchesInStock(database).filter(batch => isChosen(batch, choice));
  const batches = groupBy(chosen, batch => batch.item);
  const list: BatchStockRow[] = [];
  for (const { id, name, category } of itemsByName(database)) {
    if (choice.category && category !== choice.category) continue;
    for (const { number, manufactured, expiry, quantity } of batches.get(id) ?? []) {
      const texts = { item_id: id, item_name: name, batch_number: number, manufactured, expiry };
      list.push({ ...texts, quantity: units(quantity) });
    }
  }
  return list;
}

/** With a bound, what has no expiry date stays out. */
function isChosen(
  { expiry, quantity }: BatchInStock,
  { expiry_from, expiry_to, balance }: BatchChoice,
): boolean {
  // 'positive' passes quantities above zero, 'negative' all the rest.
  if (balance !== 'all' && quantity > 0 !== (balance === 'positive')) return false;
  if (!expiry) return !expiry_from && !expiry_to;
  // Both bounds are included, and a missing one leaves its side open: from 2025-06-01 on, a batch
  // expiring that very day stays.
  return (!expiry_from || expiry >= expiry_from) && (!expiry_to || expiry <= expiry_to);
}
