/*
 * Replaces an item's opening lots with a typed list. It first settles which batch each lot belongs
 * to, renaming or making batches on the way, then refuses what documents rule out, and only then
 * writes the lots and moves the stock. What documents took from a batch is judged by figures read
 * once at the start. A refusal can come after batches were already written, so the caller has to
 * drop the whole change when one is thrown.
 */
import type { OpeningLotFields } from '@zarvo/native-contract/books/opening-stock/opening-lots';
import { rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { batchDatesWithoutNumberError, checkBatchDates } from '@zarvo/values/batch-dates';
import { counted } from '@zarvo/values/format';
import { findBatch, joinBatch, meantDetails, removeUnusedBatches } from '../documents/item-batch';
import { thousandths, units } from '../figures/amounts';
import { moveStock } from '../journals/move-stock';
import { fitAllocations } from '../stock-pools/allocations';
import type { Change } from '../writing/change';
import { type BatchUse, itemBatches } from './item-batches';

/**
 * Quantities are in thousandths. A null cost means that the lot has none of its own.
 */
interface StoredLot {
  id: string;
  batch: string;
  quantity: number;
  cost_exclusive: number | null;
  cost_inclusive: number | null;
}

/** Puts these lots in place of all that the item opened with; its stock changes by the difference. */
export function replaceLots(change: Change, item: string, typed: readonly OpeningLotFields[]): void {
  const batches = itemBatches(change.database, item);
  const stored = storedLots(change, item);
  // Holds the batches in which earlier lots ended up, which may differ from the ones they named.
  const taken = new Set<string>();
  const lots = typed.map((lot, index) => {
    // Lots of one batch that are corrected alike don't count as sharing it, so the first can
    // rename the batch for all of them. A lot that keeps other details, or one that has just moved
    // in, blocks the rename.
    const isShared =
      taken.has(lot.stock_batch) ||
      typed.some(other => other.stock_batch === lot.stock_batch && !isSameBatch(other, lot));
    const batch = lotBatch(change, item, lot, index, { batches, isShared });
    taken.add(batch);
    return { id: lot.id, batch, quantity: thousandths(lot.quantity) };
  });
  // Needs the final batch of every lot, as it compares sums per batch.
  refuseBelowUse(batches, stored, lots);

  const left = new Map(stored.map(lot => [lot.id, lot]));
  for (const { id = '', ...lot } of lots) {
    const before = left.get(id);
    if (before) change.update('inventory_opening_lots', id, { ...lot, ...costOf(before, lot.quantity) });
    else change.insert('inventory_opening_lots', { item, ...lot });
    // A second lot with the same id no longer finds the row and is inserted, without a cost. What
    // remains in the map at the end was not typed any more and is deleted.
    left.delete(id);
  }
  for (const id of left.keys()) change.delete('inventory_opening_lots', id);
  moveStock(change, { kind: 'opening_balance', id: item });
  fitAllocations(change, 'opening_balance', item);
  // Comes last, when no replaced lot points to its former batch any longer.
  removeUnusedBatches(change, [...batches.keys()]);
}

function isSameBatch(one: OpeningLotFields, other: OpeningLotFields): boolean {
  return (['batch', 'manufactured', 'expiry'] as const).every(field => one[field] === other[field]);
}

interface LotBatches {
  batches: ReadonlyMap<string, BatchUse>;
  /** Another lot is in the batch that this one names, and must not be renamed with it. */
  isShared: boolean;
}

/** The batch that a lot names, corrected where it may be; else the one that it describes. */
function lotBatch(
  change: Change,
  item: string,
  lot: OpeningLotFields,
  index: number,
  { batches, isShared }: LotBatches,
): string {
  const number = lot.batch.trim();
  const own = batches.get(lot.stock_batch);
  if (lot.stock_batch && !own) throw new Refusal(400, 'A batch was deleted meanwhile. Open the item again.');
  // An untouched batch returns before the checks below, so one that is on bills passes as long as
  // its number and dates come back as they were read.
  if (own && own.number === number && own.manufactured === lot.manufactured && own.expiry === lot.expiry) {
    return own.id;
  }
  const problems = [
    ...checkBatchDates(lot.manufactured, lot.expiry),
    batchDatesWithoutNumberError(number, lot.manufactured, lot.expiry),
  ].filter(Boolean);
  if (problems.length) throw new Refusal(400, `Batch ${number || index + 1}: ${problems.join(' ')}`);
  const { manufactured, expiry } = lot;
  const details = meantDetails(change.database, item, { number, manufactured, expiry }, own?.id);
  if (!own) return joinBatch(change, item, details).id;
  if (own.lines) throw new Refusal(400, `${useOf(own)}; its number and dates stay as they are.`);
  const same = findBatch(change.database, item, details);
  // Moves the lot, since a rename would give two batches the same details. The batch found can
  // also be the lot's own, as when N4 becomes n4, and then the rename below applies.
  if (same && same.id !== own.id) return same.id;
  if (isShared) return joinBatch(change, item, details).id;
  change.update('stock_batches', own.id, {
    number,
    manufacturing_date: details.manufactured,
    expiry_date: details.expiry,
  });
  return own.id;
}

/** A batch that was sold below its stock before may stay so: only its opening can't be lowered further. */
function refuseBelowUse(
  batches: ReadonlyMap<string, BatchUse>,
  stored: readonly StoredLot[],
  lots: readonly Pick<StoredLot, 'batch' | 'quantity'>[],
): void {
  for (const batch of batches.values()) {
    const own = lots.filter(lot => lot.batch === batch.id);
    // A batch on documents that had no opening lot before is missing from the typed lots too, and
    // that is no removal.
    const isRemoved = own.length === 0 && stored.some(lot => lot.batch === batch.id);
    if (batch.lines && isRemoved) {
      throw new Refusal(400, `${useOf(batch)}; it stays in the opening stock (change its quantity instead).`);
    }
    const opening = own.reduce((sum, lot) => sum + lot.quantity, 0);
    // Both conditions must hold. With an opening of 10 and 12 gone out, saving 10 again or raising
    // it to 11 passes, while 9 is refused.
    if (opening < batch.opening && opening < batch.out) {
      const out = units(batch.out);
      throw new Refusal(
        400,
        `${labelOf(batch)}: ${out} have gone out of it on bills, so it cannot open with less.`,
      );
    }
  }
}

function labelOf({ number }: BatchUse): string {
  return number ? `Batch ${number}` : 'The stock without a batch';
}

function useOf(batch: BatchUse): string {
  return `${labelOf(batch)} is on ${counted(batch.lines, 'bill or stock line')}`;
}

/** A lot's own cost is that of all its units. */
export function costOf(
  { quantity, cost_exclusive, cost_inclusive }: Omit<StoredLot, 'id' | 'batch'>,
  changed: number,
) {
  // The cost follows the quantity: 1000 for 3 units becomes 667 for 2. A null stays null, and a
  // lot of quantity 0 gets null because there is nothing to divide by.
  const share = (cost: number | null) =>
    cost === null || !quantity ? null : Math.round((cost * changed) / quantity);
  return { cost_exclusive: share(cost_exclusive), cost_inclusive: share(cost_inclusive) };
}

function storedLots(change: Change, item: string): StoredLot[] {
  return rows<StoredLot>(
    change.database,
    `SELECT id, batch, quantity, cost_exclusive, cost_inclusive FROM inventory_opening_lots WHERE item = ?`,
    item,
  );
}
