import { value } from '@zarvo/service/database';
import type { Change } from '../writing/change';

/** Stock without a batch is the item's one batch with an empty number, made when it is first needed. */
export function plainBatch(change: Change, item: string): string {
  const known = value(change.database, "SELECT id FROM stock_batches WHERE item = ? AND number = ''", item);
  return typeof known === 'string' ? known : change.insert('stock_batches', { item });
}
