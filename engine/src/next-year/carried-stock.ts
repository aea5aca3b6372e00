import { row, rows, value, values } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import type { BatchDetails } from '../documents/item-batch';
import { moveStock } from '../journals/move-stock';
import { costOf } from '../opening-stock/save-lots';
import type { Change } from '../writing/change';
import { itemOfNewYear } from './carried-items';
import { type Carried, type CarryingOver, carriedKind } from './carried-kind';
import { carryBatch, deletedRecords } from './carry-records';
import { type ClosedLot, joinLots } from './closed-stock';
import { batchDetails, followBatches } from './corrected-batches';

/** Units of a batch, with their item, and what the batch is called. */
interface Lot extends ClosedLot, Partial<BatchDetails> {
  item: string;
}

const KINDS = ['valued', 'unpriced', 'unbilled'] as const;

/** Every batch opens with the units that it closed with, at the value that the old year gives to them. */
export const carriedStock = carriedKind<Lot>({
  name: 'stock',
  closed({ database, stock }) {
    const details = batchDetails(database);
    return byBatch(
      stock.flatMap(({ item, lots }) => lots.map(lot => ({ item, ...lot, ...details.get(lot.batch) }))),
    );
  },
  /** Leaves out lots of items that only the new year knows: these stay. */
  opened(database, old) {
    const known = new Set([...values<string>(old, 'SELECT id FROM stock'), ...deletedRecords(old, 'stock')]);
    const lots = rows<Lot>(
      database,
      `SELECT item, batch, sum(quantity) AS quantity, sum(cost_exclusive) AS cost_exclusive,
         sum(cost_inclusive) AS cost_inclusive
       FROM inventory_opening_lots GROUP BY item, batch, cost_exclusive IS NULL, cost_exclusive = 0`,
    );
    return byBatch(lots.filter(({ item }) => known.has(item)));
  },
  carry(carried, context) {
    const { change, restocked, emptied } = context;
    const corrected = followBatches(carried, context);
    for (const lot of carried) if (lot.isChanged && !lot.batch) findBatchOf(lot, context);
    for (const [batch, lots] of groupBy(carried, lot => lot.batch)) {
      if (!batch || !(corrected.has(batch) || lots.some(hasOtherStock))) continue;
      const item = value<string>(change.database, 'SELECT item FROM stock_batches WHERE id = ?', batch);
      if (!item) continue;
      openBatch(change, { item, batch }, lots);
      restocked.add(item);
      emptied.add(batch);
    }
    for (const id of restocked) moveStock(change, { kind: 'opening_balance', id });
  },
});

/** Whether the units or their cost have changed: another number alone is no reason to write the opening stock anew. */
function hasOtherStock({ isChanged, before, now }: Carried<Lot>): boolean {
  const figures = ['quantity', 'cost_exclusive', 'cost_inclusive'] as const;
  return isChanged && (!before || !now || figures.some(figure => before[figure] !== now[figure]));
}

function byBatch(lots: readonly Lot[]): ReadonlyMap<string, Lot> {
  return new Map(lots.map(lot => [`${lot.item} ${lot.batch} ${kindOf(lot)}`, lot]));
}

function kindOf({ cost_exclusive }: ClosedLot): (typeof KINDS)[number] {
  if (cost_exclusive === null) return 'unpriced';
  return cost_exclusive === 0 ? 'unbilled' : 'valued';
}

/**
 * Finds the batch that gets a lot. Where the old year has none of it any more, and the new one has deleted it, there is
 * nothing left to change.
 */
function findBatchOf(lot: Carried<Lot>, { change, old, notices }: CarryingOver): void {
  const { now, before } = lot;
  if (now) {
    lot.item ??= itemOfNewYear(change, old, now.item, notices);
    lot.batch = carryBatch(change, old, now.batch, lot.item);
  } else {
    const id = before?.batch ?? '';
    lot.batch = value<string>(change.database, 'SELECT id FROM stock_batches WHERE id = ?', id) ?? null;
  }
}

/**
 * Goods of last year that a bill here has found to be of this batch, or of another one. The units then differ from what
 * came over though nobody has corrected them, and may come to what the old year closes with only by chance.
 */
const MOVED_BY_BILL = `SELECT 1 FROM carried_records came JOIN inventory_movements goods ON goods.id = came.record
  WHERE came.kind = 'goods' AND goods.product = @item AND goods.stock_batch <> came.closed ->> '$.stock_batch'
    AND @batch IN (goods.stock_batch, came.closed ->> '$.stock_batch')`;

/**
 * Writes the opening stock of a batch. What was added or taken off by hand stays so, at the cost that the batch has by
 * now.
 */
function openBatch(
  change: Change,
  of: { item: string; batch: string },
  carried: readonly Carried<Lot>[],
): void {
  const before = carried.flatMap(lot => lot.before ?? []);
  const now = carried.flatMap(lot => lot.now ?? []);
  const cameUnpriced = before.some(lot => kindOf(lot) === 'unpriced');
  const stored = rows<ClosedLot & { id: string }>(
    change.database,
    `SELECT id, batch, quantity, cost_exclusive, cost_inclusive FROM inventory_opening_lots
     WHERE item = @item AND batch = @batch ORDER BY id`,
    of,
  );
  // A lot that came without a price may have been kept at a price of the new year.
  const own = stored.map(lot =>
    cameUnpriced && kindOf(lot) === 'valued' ? { ...lot, cost_exclusive: null, cost_inclusive: null } : lot,
  );
  const isRight =
    joinLots(own).quantity === joinLots(now).quantity && !row(change.database, MOVED_BY_BILL, of);
  for (const kind of KINDS) {
    const ofKind = <Kept extends ClosedLot>(lots: readonly Kept[]) =>
      lots.filter(lot => kindOf(lot) === kind);
    const [first, ...others] = ofKind(own);
    const [had, came, comes] = [joinLots(ofKind(own)), joinLots(ofKind(before)), joinLots(ofKind(now))];
    const quantity = isRight ? comes.quantity : had.quantity + comes.quantity - came.quantity;
    const like = [comes, had].find(units => units.quantity) ?? came;
    const lot = { quantity, ...costOf(like, quantity) };
    for (const { id } of others) change.delete('inventory_opening_lots', id);
    if (!first && quantity) change.insert('inventory_opening_lots', { ...of, ...lot });
    else if (first && quantity) change.update('inventory_opening_lots', first.id, lot);
    else if (first) change.delete('inventory_opening_lots', first.id);
  }
}
