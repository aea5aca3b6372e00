import { type BooksDatabase, rows } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { unitPrice } from '../figures/amounts';
import type { TaxMode } from '../figures/line-cost';
import { type StockValue, valueStock } from '../figures/value-stock';
import { yearBounds } from '../figures/year-bounds';

/** Units of a batch, in thousandths, with what they cost together, in paise. */
export interface ClosedLot {
  batch: string;
  quantity: number;
  /**
   * The cost of all units before GST; null for units without any price, and 0 for those that were free or wait for
   * their bill.
   */
  cost_exclusive: number | null;
  cost_inclusive: number | null;
}

interface ClosedBatch {
  item: string;
  batch: string;
  number: string;
  quantity: number;
  /** The units of its goods entries that no bill has taken; below zero for what went. */
  waiting: number;
}

export interface ClosedItem {
  item: string;
  batches: readonly ClosedBatch[];
  lots: ClosedLot[];
  /** The price of a unit before GST, in rupees, over the units that have a cost; null where none has. */
  price: number | null;
}

/**
 * The batches of each item, in the order in which goods without a bill are looked for. Those with goods that wait for
 * their bill come first, also where all that there was went without one.
 */
const CLOSED_BATCHES = `
  SELECT move.item, move.batch, batch.number, sum(move.quantity) AS quantity,
    coalesce(waiting.quantity, 0) AS waiting
  FROM stock_moves move JOIN stock_batches batch ON batch.id = move.batch
  LEFT JOIN (SELECT stock_batch, sum(quantity_change - sign(quantity_change) *
      (SELECT total(quantity) FROM invoice_goods_allocations WHERE movement = goods.id)) AS quantity
    FROM inventory_movements goods GROUP BY stock_batch) waiting ON waiting.stock_batch = move.batch
  GROUP BY move.item, move.batch HAVING sum(move.quantity) <> 0 OR waiting.quantity <> 0
  ORDER BY move.item, abs(coalesce(waiting.quantity, 0)) DESC, move.batch`;

/** What the year's stock closes with, by batch: the valued units apart from those that are worth nothing yet. */
export function closedStock(old: BooksDatabase): ClosedItem[] {
  const day = yearBounds(old).end;
  const valuesIn = (taxMode: TaxMode) =>
    new Map(valueStock(old, day, taxMode).map(value => [value.item, value]));
  const [exclusive, inclusive] = [valuesIn('exclusive'), valuesIn('inclusive')];
  const closed = groupBy(rows<ClosedBatch>(old, CLOSED_BATCHES), batch => batch.item);
  return [...closed]
    .map(([item, batches]) => closedItem(item, batches, exclusive.get(item), inclusive.get(item)?.value ?? 0))
    .filter(({ lots }) => lots.length > 0);
}

const NO_COST = { cost_exclusive: 0, cost_inclusive: 0 };

/** Shares an item's value among its batches, by units. */
function closedItem(
  item: string,
  batches: readonly ClosedBatch[],
  stock: StockValue | undefined,
  inclusive: number,
): ClosedItem {
  const { value: exclusive = 0, quantity: total = 0, layers = [] } = stock ?? {};
  const valued = layers
    .filter(({ kind }) => kind !== 'unbilled')
    .reduce((sum, layer) => sum + layer.quantity, 0);
  // What was free costs as little as what waits for its bill: neither needs a lot of its own.
  if (valued > 0 && exclusive === 0 && layers.every(({ kind }) => kind !== 'unpriced')) {
    const free = batches.filter(({ quantity }) => quantity !== 0);
    const lots = free.map(({ batch, quantity }) => ({ batch, quantity, ...NO_COST }));
    return { item, batches, lots, price: null };
  }
  const unbilledUnits = shareUnbilled(batches, total > 0 || valued > 0 ? total - valued : 0);
  let before = 0;
  const lots = batches.flatMap(({ batch, quantity }, place): ClosedLot[] => {
    const unbilled = unbilledUnits[place] ?? 0;
    const from = before;
    before += quantity - unbilled;
    const share = (whole: number) =>
      exclusive > 0 ? Math.round((whole * before) / valued) - Math.round((whole * from) / valued) : null;
    return [
      {
        batch,
        quantity: quantity - unbilled,
        cost_exclusive: share(exclusive),
        cost_inclusive: share(inclusive),
      },
      { batch, quantity: unbilled, ...NO_COST },
    ].filter(lot => lot.quantity !== 0);
  });
  const price = exclusive > 0 ? unitPrice(exclusive, valued) : null;
  return { item, batches, lots, price };
}

/** What of each batch waits for its bill: the goods of its own entries, and then whatever else does. */
function shareUnbilled(batches: readonly ClosedBatch[], unbilled: number): number[] {
  // Goods that went without a bill come to the same, whichever batch they are taken off.
  if (unbilled <= 0) return [unbilled];
  let left = unbilled;
  const take = (most: number) => {
    const units = Math.min(left, Math.max(most, 0));
    left -= units;
    return units;
  };
  const own = batches.map(({ quantity, waiting }) => take(Math.min(quantity, waiting)));
  return batches.map(({ quantity }, place) => {
    const units = own[place] ?? 0;
    return units + take(quantity - units);
  });
}

/** Adds lots up. A cost is null where any of them has no price. */
export function joinLots(lots: readonly ClosedLot[]): Omit<ClosedLot, 'batch'> {
  const total = (figure: 'cost_exclusive' | 'cost_inclusive') =>
    lots.reduce<number | null>(
      (sum, { [figure]: cost }) => (sum === null || cost === null ? null : sum + cost),
      0,
    );
  return {
    quantity: lots.reduce((sum, lot) => sum + lot.quantity, 0),
    cost_exclusive: total('cost_exclusive'),
    cost_inclusive: total('cost_inclusive'),
  };
}
