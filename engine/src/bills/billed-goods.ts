import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { rows, run, value } from '@zarvo/service/database';
import { takeSoldAlong } from '../documents/correct-batch';
import { moveToBatch } from '../documents/divide-goods';
import { placeUnits } from '../documents/goods-places';
import { type ItemBatch, removeUnusedBatches } from '../documents/item-batch';
import { thousandths } from '../figures/amounts';
import { yearBounds } from '../figures/year-bounds';
import { moveStock } from '../journals/move-stock';
import type { Change } from '../writing/change';

interface BilledGoods {
  id: string;
  invoice: string;
  line: string;
  item: string;
  movement: string;
  /** In thousandths. */
  quantity: number;
  reference: string;
  movement_date: string;
  /** On which they came. */
  day: string;
  /** They came last year. */
  is_opening: number;
  /** The batch that the delivery note named, or none, and the one that the bill names. */
  from: string;
  batch: string;
  number: string;
  manufactured: string;
  expiry: string;
}

/**
 * The bill says which batch the goods of a delivery note are: those that it takes go there, and what was sold of them
 * goes along. What no bill has taken yet stays as it was, in an entry of its own. An entry of last year can't be
 * divided, since that year's books go on telling of it: its goods keep their batch until one bill takes them all as one
 * batch, on one line or on several.
 */
export function nameBilledGoods(change: Change, invoice: string, saved?: SavedInvoice): void {
  const known = new Set(saved?.items.flatMap(takenKeys));
  const found = rows<BilledGoods>(
    change.database,
    `SELECT taken.id, line.invoice, line.id AS line, line.product_id AS item, taken.movement, taken.quantity,
       taken.reference, taken.movement_date, goods.movement_date AS day, goods.movement_date < @start AS is_opening,
       goods.stock_batch AS "from", line.batch_id AS batch, line.batch_number AS number, line.manufactured, line.expiry
     FROM invoice_items line
     JOIN invoice_goods_allocations taken ON taken.invoice_item = line.id
     JOIN inventory_movements goods ON goods.id = taken.movement
     WHERE line.invoice = @invoice AND goods.movement_type = 'receipt'
       AND (goods.movement_date >= @start OR goods.quantity_change = (
         SELECT total(part.quantity) FROM invoice_goods_allocations part JOIN invoice_items own ON own.id = part.invoice_item
         WHERE part.movement = goods.id AND own.invoice = line.invoice AND own.batch_id = line.batch_id))
       AND line.batch_number <> '' AND line.batch_id <> goods.stock_batch
     ORDER BY taken.id`,
    { invoice, start: yearBounds(change.database).start },
  );
  for (const goods of found) {
    const { line, batch, movement, quantity } = goods;
    if (!known.has(takenKey(line, batch, movement, quantity))) nameGoods(change, goods);
  }
  removeUnusedBatches(change, [...new Set(found.map(({ from }) => from))]);
}

function takenKeys({ id, batch_id, goods_allocations }: SavedInvoice['items'][number]): string[] {
  return goods_allocations.map(({ movement_id, quantity }) =>
    takenKey(id, batch_id, movement_id, thousandths(quantity)),
  );
}

function takenKey(...parts: (string | number)[]): string {
  return parts.join(' ');
}

function nameGoods(change: Change, goods: BilledGoods): void {
  const { from, batch: id, number, manufactured, expiry, day } = goods;
  const batch: ItemBatch = { id, number, manufactured, expiry };
  const { received, left } = unitsOf(change, goods);
  const quantity = Math.min(goods.quantity, received);
  // All others of the batch went before them.
  const sold = Math.min(quantity, Math.max(0, received - left));
  const along = takeSoldAlong(change, from, batch, { day, enough: sold, most: quantity });
  // A line of a bill has one batch: what it sold of others as well stays there, and so do as many of these goods.
  const named = quantity - Math.max(0, sold - along);
  if (goods.is_opening) {
    moveOpening(change, goods, named);
  } else if (named > 0) {
    takeFrom(change, goods, moveToBatch(change, goods.movement, named, id), named);
    moveStock(change, { kind: 'invoice', id: goods.invoice });
  }
}

/** What came of the batch with delivery notes, this year or as opening stock without a bill, and what is left of it. */
function unitsOf(change: Change, { from, is_opening }: BilledGoods): { received: number; left: number } {
  const received = is_opening
    ? 'SELECT total(quantity) FROM inventory_opening_lots WHERE batch = @from AND cost_exclusive = 0'
    : `SELECT total(quantity) FROM stock_moves
       WHERE batch = @from AND quantity > 0 AND source_type = 'inventory_movement'`;
  const left = 'SELECT total(quantity) FROM stock_moves WHERE batch = @from';
  const unitsIn = (sql: string) => Math.max(0, Number(value(change.database, sql, { from })));
  return { received: unitsIn(received), left: unitsIn(left) };
}

/**
 * Goods that came last year are opening stock, which has no cost before their bill. Their lots follow the bill, and so
 * need no admin PIN.
 */
function moveOpening(change: Change, { movement, item, from, batch }: BilledGoods, units: number): void {
  change.update('inventory_movements', movement, { stock_batch: batch });
  if (units <= 0) return;
  // Below zero is what went without its bill.
  const lots = rows<{ id: string; quantity: number }>(
    change.database,
    `SELECT id, quantity FROM inventory_opening_lots
     WHERE batch = ? AND cost_exclusive = 0 AND quantity > 0 ORDER BY id`,
    from,
  );
  let left = units;
  for (const { id, quantity } of lots) {
    const moved = Math.min(quantity, left);
    if (!moved) break;
    left -= moved;
    if (moved === quantity) {
      change.updateWhere('inventory_opening_lots', { id }, { batch });
      continue;
    }
    change.updateWhere('inventory_opening_lots', { id }, { quantity: quantity - moved });
    const lot = { item, batch, quantity: moved, cost_exclusive: 0, cost_inclusive: 0 };
    change.insert('inventory_opening_lots', lot);
  }
  moveStock(change, { kind: 'opening_balance', id: item });
  const whole = lots.reduce((sum, { quantity }) => sum + quantity, 0);
  run(change.database, FOLLOWS_GOODS, { from, batch, isWhole: Number(whole === units) });
}

/**
 * What last year still changes of these goods is changed where they are now. Goods that get the batch back with which they
 * came may leave others behind that had joined them.
 */
const FOLLOWS_GOODS = `
  UPDATE carried_records SET batch = @batch
  WHERE kind = 'stock' AND batch = @from AND closed ->> '$.cost_exclusive' = 0
    AND (@isWhole OR closed ->> '$.batch' = @batch)`;

/** The line takes these units from the entry that has them now. */
function takeFrom(change: Change, goods: BilledGoods, movement: string, quantity: number): void {
  if (movement === goods.movement) return;
  const { id, line: invoice_item, reference, movement_date } = goods;
  if (quantity === goods.quantity) {
    change.update('invoice_goods_allocations', id, { movement });
    return;
  }
  change.update('invoice_goods_allocations', id, { quantity: goods.quantity - quantity });
  change.insert('invoice_goods_allocations', { invoice_item, movement, quantity, reference, movement_date });
}

/** Whoever chooses a godown for a line himself says where its goods lie, also those that came before their bill. */
export function placeBilledGoods(change: Change, line: string, location: string): void {
  const taken = rows<{ movement: string; quantity: number }>(
    change.database,
    `SELECT taken.movement, taken.quantity FROM invoice_goods_allocations taken
     JOIN inventory_movements goods ON goods.id = taken.movement
     WHERE taken.invoice_item = ? AND goods.movement_date >= ?`,
    line,
    yearBounds(change.database).start,
  );
  for (const { movement, quantity } of taken) placeUnits(change, movement, quantity, location);
}
