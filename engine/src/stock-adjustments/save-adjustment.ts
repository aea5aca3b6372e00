/*
 * Saves entries of goods found or lost and keeps the journal of goods in step with them. Creating
 * and updating share adjustmentRow, which checks the typed fields and settles the batch; the row
 * is stored first and its moves are written after it. Update and removal note the old batch
 * beforehand, so that it can be cleared away at the end if nothing uses it any more.
 */
import type { StockAdjustment } from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { row, value } from '@zarvo/service/database';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { chosenBatch, removeUnusedBatches } from '../documents/item-batch';
import { isTooLarge, thousandths } from '../figures/amounts';
import { takeEntry } from '../figures/take-number';
import { dateInYear, yearBounds } from '../figures/year-bounds';
import { moveStock, unmoveStock } from '../journals/move-stock';
import { plainBatch } from '../journals/plain-batch';
import { fitAllocations } from '../stock-pools/allocations';
import type { Change } from '../writing/change';

type TypedAdjustment = Omit<StockAdjustment, 'id' | 'item_name' | 'sku' | 'batch_number'>;

export function createAdjustment(change: Change, typed: TypedAdjustment): string {
  const entry = takeEntry(change);
  const id = change.insert('stock_adjustments', { entry, ...adjustmentRow(change, typed) });
  moveStock(change, { kind: 'adjustment', id });
  return id;
}

export function updateAdjustment(change: Change, id: string, typed: TypedAdjustment): void {
  // Once the row is updated it names the new batch, so the old one has to be read now.
  const before = batchOf(change, id);
  change.update('stock_adjustments', id, adjustmentRow(change, typed, before));
  moveStock(change, { kind: 'adjustment', id });
  fitAllocations(change, 'adjustment', id);
  // Comes last, because the row and its moves must have left the old batch before it can count as
  // unused.
  removeUnusedBatches(change, [before]);
}

/** The goods are back in stock. */
export function removeAdjustment(change: Change, id: string): void {
  const before = batchOf(change, id);
  // Moves and allocations name the entry without a reference in the schema, so deleting the row
  // alone would leave them behind.
  unmoveStock(change, { kind: 'adjustment', id });
  change.deleteWhere('inventory_stock_allocations', { source_type: 'adjustment', source_id: id });
  change.delete('stock_adjustments', id);
  removeUnusedBatches(change, [before]);
}

function batchOf(change: Change, id: string): string {
  const saved = row<{ batch: string }>(
    change.database,
    'SELECT stock_batch AS batch FROM stock_adjustments WHERE id = ?',
    id,
  );
  if (!saved) throw new Refusal(404, 'This entry was deleted meanwhile. Go back and refresh the list.');
  return saved.batch;
}

/** `before` is the batch of a saved entry, which may stay what it is. */
function adjustmentRow(change: Change, typed: TypedAdjustment, before = '') {
  if (isTooLarge(typed.quantity_change)) throw new Refusal(400, 'The quantity is too large.');
  const quantity_change = thousandths(typed.quantity_change);
  // Tested after the conversion, so whatever comes to zero thousandths is refused with a message
  // before the table's CHECK would fail.
  if (!quantity_change) throw new Refusal(400, 'Enter the quantity.');
  const chosen = chosenBatch(change, typed.product, typed.stock_batch);
  const stock_batch = chosen ?? plainBatch(change, typed.product);
  // The sign is turned, so a loss of 3 arrives as 3000. An entry that is already in the item's
  // plain batch skips the test and can still be corrected.
  if (!chosen && stock_batch !== before) refuseWithoutBatch(change, stock_batch, -quantity_change);
  return {
    product: typed.product,
    stock_batch,
    adjustment_date: dateInYear(yearBounds(change.database), typed.adjustment_date),
    quantity_change,
    reason: typed.reason.trim(),
    narration: typed.narration.trim(),
  };
}

/** Taken from no batch, goods that broke would stay in theirs for ever. */
function refuseWithoutBatch({ database }: Change, plain: string, lost: number): void {
  // Finds another batch of the item with goods in it, but only if the loss is more than the plain
  // batch holds. With 2000 there, a loss of 2000 passes and one of 3000 is refused. total gives 0
  // for a batch without moves, where sum would give NULL and the comparison would never hold.
  const stands = value(
    database,
    `SELECT 1 FROM stock_moves WHERE item = (SELECT item FROM stock_batches WHERE id = @plain) AND batch <> @plain
       AND @lost > (SELECT total(quantity) FROM stock_moves WHERE batch = @plain)
     GROUP BY batch HAVING sum(quantity) > 0 LIMIT 1`,
    { plain, lost },
  );
  if (lost > 0 && stands) throw wrongField('stock_batch', 'Choose the batch that the goods were lost from.');
}
