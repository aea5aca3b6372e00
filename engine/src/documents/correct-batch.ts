import { rows, value } from '@zarvo/service/database';
import type { Change } from '../writing/change';
import { moveReferences } from '../writing/references';
import { type BatchDetails, findBatch, type ItemBatch, readBatch } from './item-batch';

/**
 * Whether goods of the batch came otherwise than by this purchase, with the delivery notes that it has billed, or by
 * this delivery note.
 */
export function isReceivedElsewhere(
  { database }: Change,
  batch: string,
  { invoice = '', movement = '' }: { invoice?: string; movement?: string },
): boolean {
  const found = value(
    database,
    `SELECT EXISTS (SELECT 1 FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
         WHERE line.batch_id = @batch AND bill.invoice_type = 'PIN' AND bill.id <> @invoice)
       OR EXISTS (SELECT 1 FROM inventory_opening_lots WHERE batch = @batch)
       OR EXISTS (SELECT 1 FROM inventory_movements goods
         WHERE stock_batch = @batch AND movement_type = 'receipt' AND id <> @movement AND quantity_change > (
           SELECT total(taken.quantity) FROM invoice_goods_allocations taken
           JOIN invoice_items line ON line.id = taken.invoice_item
           WHERE taken.movement = goods.id AND line.invoice = @invoice))`,
    { batch, invoice, movement },
  );
  return found === 1;
}

/** Gives a batch other details, with all that was taken from it. Tells whether there was anything to correct. */
export function correctBatch(change: Change, batch: string, item: string, details: BatchDetails): boolean {
  const same = findBatch(change.database, item, details);
  if (same?.id === batch) return false;
  const { number, manufactured, expiry } = details;
  change.updateWhere('invoice_items', { batch_id: batch }, { batch_number: number, manufactured, expiry });
  if (same) {
    moveReferences(change, 'stock_batches', batch, same.id);
    change.delete('stock_batches', batch);
  } else {
    const dates = { manufacturing_date: manufactured, expiry_date: expiry };
    change.update('stock_batches', batch, { number, ...dates });
  }
  return true;
}

interface SoldUnits {
  /** The day from which the goods were there: what went out earlier is the last to be theirs. */
  day: string;
  /** In thousandths: enough, and the most that may go along. */
  enough: number;
  most: number;
}

/**
 * Some goods of a batch turn out to be of another: so does what was sold of them, as far as whole lines of bills and
 * damages do. Returns how many units these have.
 */
export function takeSoldAlong(change: Change, from: string, to: ItemBatch, { day, enough, most }: SoldUnits) {
  const sold = rows<{ source_type: string; source_id: string; quantity: number }>(
    change.database,
    `SELECT source_type, source_id, -sum(quantity) AS quantity FROM stock_moves
     WHERE batch = @from AND quantity < 0 AND source_type IN ('invoice_item', 'adjustment')
       AND source_id NOT IN (SELECT invoice_item FROM invoice_goods_allocations)
     GROUP BY source_type, source_id ORDER BY min(date) < @day, min(date), min(entry)`,
    { from, day },
  );
  let along = 0;
  for (const { source_type, source_id, quantity } of sold) {
    if (along >= enough) break;
    if (along + quantity > most) continue;
    along += quantity;
    if (source_type === 'adjustment') change.update('stock_adjustments', source_id, { stock_batch: to.id });
    else {
      const { id: batch_id, number: batch_number, manufactured, expiry } = to;
      change.update('invoice_items', source_id, { batch_id, batch_number, manufactured, expiry });
    }
    change.updateWhere('stock_moves', { source_id, source_type }, { batch: to.id });
  }
  return along;
}

/**
 * Goods have left a batch for another, and more was sold of it than it still got: the other one sold that. Returns how
 * many units it lacks all the same. One that lacked goods before tells nothing of these.
 */
export function takeLackAlong(
  change: Change,
  from: string,
  to: string,
  { day, most }: Pick<SoldUnits, 'day' | 'most'>,
): number {
  const held = value(change.database, 'SELECT total(quantity) FROM stock_moves WHERE batch = ?', from);
  const enough = -Number(held);
  if (enough <= 0 || enough > most) return 0;
  const along = takeSoldAlong(change, from, readBatch(change.database, to), { day, enough, most });
  return Math.max(0, enough - along);
}
