import type { InventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { checkBatchDates } from '@zarvo/values/batch-dates';
import { correctBatch, isReceivedElsewhere, takeLackAlong } from '../documents/correct-batch';
import { moveToBatch } from '../documents/divide-goods';
import {
  type BatchDetails,
  chosenBatch,
  joinBatch,
  meantDetails,
  readBatch,
  removeUnusedBatches,
} from '../documents/item-batch';
import { isTooLarge, rupees, thousandths, worth } from '../figures/amounts';
import { takeEntry } from '../figures/take-number';
import { dateInYear, yearBounds } from '../figures/year-bounds';
import { moveStock, unmoveStock } from '../journals/move-stock';
import { fitAllocations } from '../stock-pools/allocations';
import type { Change, Row } from '../writing/change';

export function createMovement(change: Change, goods: InventoryMovement): string {
  const id = change.insert('inventory_movements', {
    entry: takeEntry(change),
    ...movementRow(change, goods),
    movement_date: dateInYear(yearBounds(change.database), goods.movement_date),
  });
  moveStock(change, { kind: 'inventory_movement', id });
  return id;
}

/** Goods that a bill has taken stay the same goods, and at least as many. */
export function updateMovement(change: Change, id: string, goods: InventoryMovement): void {
  correctReceivedBatch(change, id, goods);
  const saved = readSaved(change, id);
  const row = movementRow(change, goods);
  const isSame = (['product', 'stock_batch', 'movement_type'] as const).every(
    name => saved[name] === row[name],
  );
  if (saved.taken > 0) {
    if (!isSame) {
      throw new Refusal(400, 'A bill has taken these goods: their item, batch and kind stay as they are.');
    }
    if (Math.abs(row.quantity_change) < saved.taken) {
      throw new Refusal(
        400,
        `Bills have taken ${saved.taken / 1000} of these goods: enter at least as many.`,
      );
    }
  }
  const year = yearBounds(change.database);
  const isMoved = saved.movement_date !== goods.movement_date;
  if (saved.movement_date < year.start) {
    const isMore = Math.abs(row.quantity_change) > Math.abs(saved.quantity_change);
    if (isMoved || isMore || !isSame) {
      const moved = saved.movement_type === 'receipt' ? 'came' : 'went';
      throw new Refusal(
        400,
        `These goods ${moved} last year. You can only lower the quantity that is still to be billed.`,
      );
    }
  } else if (isMoved) {
    dateInYear(year, goods.movement_date);
  }
  change.update('inventory_movements', id, { ...row, movement_date: goods.movement_date });
  moveStock(change, { kind: 'inventory_movement', id });
  fitAllocations(change, 'inventory_movement', id);
  if (saved.movement_type === 'receipt' && saved.product === row.product) leaveBatch(change, id, saved, row);
  removeUnusedBatches(change, [saved.stock_batch]);
}

/**
 * Others brought goods of the batch, too, and more was sold of it than they did. Where one line of a bill sold them
 * together with these, as many of these stay in the batch, unless that were all: then the typed one counts.
 */
function leaveBatch(
  change: Change,
  id: string,
  { stock_batch: left, movement_date: day }: SavedMovement,
  { stock_batch, quantity_change: most }: { stock_batch: string; quantity_change: number },
): void {
  if (left === stock_batch) return;
  const lack = takeLackAlong(change, left, stock_batch, { day, most });
  if (!lack || lack === most) return;
  const part = moveToBatch(change, id, lack, left);
  for (const entry of [id, part]) moveStock(change, { kind: 'inventory_movement', id: entry });
}

/** A batch that came with these goods alone was mistyped: what was taken from it since goes along. */
function correctReceivedBatch(change: Change, id: string, goods: InventoryMovement): void {
  const { product, stock_batch, movement_type, movement_date, taken } = readSaved(change, id);
  const isSame = product === goods.product && movement_type === goods.movement_type;
  const isOpen = taken === 0 && movement_date >= yearBounds(change.database).start;
  if (!isSame || !isOpen || movement_type !== 'receipt') return;
  if (isReceivedElsewhere(change, stock_batch, { movement: id })) return;
  correctBatch(change, stock_batch, product, namedBatch(change, goods));
}

export function removeMovement(change: Change, id: string): void {
  const saved = readSaved(change, id);
  if (saved.taken > 0) {
    throw new Refusal(400, 'A bill has taken these goods. Remove them from the bill first.');
  }
  unmoveStock(change, { kind: 'inventory_movement', id });
  const placed = { source_type: 'inventory_movement', source_id: id };
  change.deleteWhere('inventory_stock_allocations', placed);
  change.delete('inventory_movements', id);
  removeUnusedBatches(change, [saved.stock_batch]);
}

interface SavedMovement {
  product: string;
  stock_batch: string;
  movement_type: string;
  movement_date: string;
  quantity_change: number;
  /** What bills took, in thousandths. */
  taken: number;
}

function readSaved(change: Change, id: string): SavedMovement {
  const saved = row<SavedMovement>(
    change.database,
    `SELECT product, stock_batch, movement_type, movement_date, quantity_change,
       (SELECT total(quantity) FROM invoice_goods_allocations WHERE movement = goods.id) AS taken
     FROM inventory_movements goods WHERE id = ?`,
    id,
  );
  if (!saved) throw new Refusal(404, 'This entry was deleted meanwhile. Go back and refresh the list.');
  return saved;
}

function movementRow(change: Change, goods: InventoryMovement) {
  const figures = [goods.quantity_change, goods.case_quantity, goods.unit_cost, goods.quoted_unit_price];
  if (figures.some(isTooLarge)) {
    throw new Refusal(400, 'A quantity or price of this entry is too large.');
  }
  const sign = goods.movement_type === 'receipt' ? 1 : -1;
  const quantity = Math.abs(thousandths(goods.quantity_change));
  if (!quantity) throw new Refusal(400, 'Enter the quantity.');
  const cases = Math.abs(thousandths(goods.case_quantity));
  const price = Math.max(1, goods.unit_cost, goods.quoted_unit_price);
  if (isTooLarge(rupees(worth(price, Math.max(quantity, cases))))) {
    throw new Refusal(400, 'A quantity or price of this entry is too large.');
  }
  return {
    product: goods.product,
    stock_batch: joinBatch(change, goods.product, namedBatch(change, goods)).id,
    party_account: goods.party_account || null,
    party_name: goods.party_name.trim(),
    movement_type: goods.movement_type,
    business_purpose: goods.business_purpose,
    quantity_change: sign * quantity,
    case_quantity: sign * cases + 0,
    pieces_per_case: goods.pieces_per_case,
    conversion_basis: cases > 0 && goods.pieces_per_case > 0 ? 'cases' : 'units',
    quantity_conversion_factor: goods.quantity_conversion_factor,
    converted_unit: goods.converted_unit,
    conversion_precision: goods.conversion_precision,
    reference: goods.reference.trim(),
    document_reference: goods.document_reference.trim(),
    narration: goods.narration.trim(),
    unit_cost: goods.unit_cost,
    quoted_unit_price: goods.quoted_unit_price,
    price_tax_basis: goods.price_tax_basis,
  } satisfies Row;
}

/** Number and dates of the chosen batch, else of the one that the typed ones mean. */
function namedBatch(change: Change, goods: InventoryMovement): BatchDetails {
  const chosen = chosenBatch(change, goods.product, goods.stock_batch);
  if (chosen) return readBatch(change.database, chosen);
  const { batch_number: number, manufactured, expiry } = goods;
  const problems = checkBatchDates(manufactured, expiry);
  if (problems.length) throw new Refusal(400, `Batch: ${problems.join(' ')}`);
  return meantDetails(change.database, goods.product, { number, manufactured, expiry });
}
