import type { StockAdjustment } from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import { row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import type { Change } from '../change';
import { chosenBatch, removeUnusedBatches } from '../documents/item-batch';
import { isTooLarge, thousandths } from '../figures/amounts';
import { takeEntry } from '../figures/take-number';
import { dateInYear, yearBounds } from '../figures/year-bounds';
import { moveStock, unmoveStock } from '../journals/move-stock';
import { plainBatch } from '../journals/plain-batch';
import { fitAllocations } from '../stock-pools/allocations';

type TypedAdjustment = Omit<StockAdjustment, 'id' | 'item_name' | 'sku' | 'batch_number'>;

export function createAdjustment(change: Change, typed: TypedAdjustment): string {
  const entry = takeEntry(change);
  const id = change.insert('stock_adjustments', { entry, ...adjustmentRow(change, typed) });
  moveStock(change, { kind: 'adjustment', id });
  return id;
}

export function updateAdjustment(change: Change, id: string, typed: TypedAdjustment): void {
  const before = batchOf(change, id);
  change.update('stock_adjustments', id, adjustmentRow(change, typed));
  moveStock(change, { kind: 'adjustment', id });
  fitAllocations(change, 'adjustment', id);
  removeUnusedBatches(change, [before]);
}

/** The goods are back in stock. */
export function removeAdjustment(change: Change, id: string): void {
  const before = batchOf(change, id);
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
  if (!saved) throw new Refusal(404, 'This entry is no longer there.');
  return saved.batch;
}

function adjustmentRow(change: Change, typed: TypedAdjustment) {
  if (isTooLarge(typed.quantity_change)) throw new Refusal(400, 'The quantity is too large.');
  const quantity_change = thousandths(typed.quantity_change);
  if (!quantity_change) throw new Refusal(400, 'Enter the quantity.');
  return {
    product: typed.product,
    stock_batch: chosenBatch(change, typed.product, typed.stock_batch) ?? plainBatch(change, typed.product),
    adjustment_date: dateInYear(yearBounds(change.database), typed.adjustment_date),
    quantity_change,
    reason: typed.reason.trim(),
    narration: typed.narration.trim(),
  };
}
