import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { ItemBatch } from '../documents/item-batch';

/** What an item's batch has seen this year; quantities in thousandths. */
export interface BatchUse extends ItemBatch {
  /** Lines of bills and stock documents. */
  lines: number;
  opening: number;
  /** What has gone out and no other receipt covers. */
  out: number;
  onHand: number;
}

const BATCHES = `
  SELECT *, max(opening - onHand, 0) AS out FROM (
    SELECT id, number, manufacturing_date AS manufactured, expiry_date AS expiry,
      (SELECT count(*) FROM invoice_items WHERE batch_id = kept.id)
        + (SELECT count(*) FROM inventory_movements WHERE stock_batch = kept.id)
        + (SELECT count(*) FROM stock_adjustments WHERE stock_batch = kept.id) AS lines,
      (SELECT coalesce(sum(quantity), 0) FROM stock_moves WHERE batch = kept.id AND kind = 'opening') AS opening,
      (SELECT coalesce(sum(quantity), 0) FROM stock_moves WHERE batch = kept.id) AS onHand
    FROM stock_batches kept WHERE item = ?)`;

/** The batches of an item, by id. */
export function itemBatches(database: BooksDatabase, item: string): Map<string, BatchUse> {
  const type = value(database, 'SELECT entry_type FROM stock WHERE id = ?', item);
  if (type !== 'ITEM') throw new Refusal(404, 'This item was deleted or merged meanwhile. Choose another.');
  const batches = rows<BatchUse>(database, BATCHES, item);
  return new Map(batches.map(batch => [batch.id, batch]));
}
