import { row, rows, value, values } from '@zarvo/service/database';
import { countsOf } from '../figures/goods-counts';
import { takeEntry } from '../figures/take-number';
import { moveStock, unmoveStock } from '../journals/move-stock';
import type { Change, Row } from '../writing/change';
import { dividePlaces } from './goods-places';

interface Goods extends Row {
  id: string;
  entry: number;
  stock_batch: string;
  quantity_change: number;
  case_quantity: number;
}

/**
 * Puts so many of the units that came with a delivery note into another batch. An entry has one batch: unless all of
 * its goods go, they become an entry of their own. Returns the one that has them.
 */
export function moveToBatch(change: Change, movement: string, units: number, stock_batch: string): string {
  const entry = row<Goods>(change.database, 'SELECT * FROM inventory_movements WHERE id = ?', movement);
  if (!entry) throw new Error(`The goods entry ${movement} is not in the books.`);
  const { id: _, ...fields } = entry;
  const left = entry.quantity_change - units;
  if (!left) {
    change.update('inventory_movements', movement, { stock_batch });
    moveStock(change, { kind: 'inventory_movement', id: movement });
    return movement;
  }
  const part = { ...fields, ...countsOf(entry, units), entry: takeEntry(change), stock_batch };
  const id = change.insert('inventory_movements', part);
  change.update('inventory_movements', movement, countsOf(entry, left));
  dividePlaces(change, movement, id, units);
  return id;
}

/** The goods entries that a bill takes from. */
export function entriesOf(change: Change, invoice: string): string[] {
  return values<string>(
    change.database,
    `SELECT DISTINCT movement FROM invoice_goods_allocations taken
     JOIN invoice_items line ON line.id = taken.invoice_item WHERE line.invoice = ?`,
    invoice,
  );
}

/**
 * Joins again what was divided for a bill that is gone. Such a part was made after the bill, out of an entry from before
 * it, and has all but its batch in common with that one. Once some of the part were sold, it keeps its batch.
 */
export function rejoinGoods(change: Change, billEntry: number, movements: readonly string[]): void {
  for (const movement of movements) {
    const part = row<Goods>(
      change.database,
      `SELECT * FROM inventory_movements WHERE id = ? AND entry > ? AND movement_type = 'receipt'
         AND id NOT IN (SELECT movement FROM invoice_goods_allocations)`,
      movement,
      billEntry,
    );
    const whole = part && dividedFrom(change, part, billEntry);
    if (!whole) continue;
    const left = value(
      change.database,
      'SELECT total(quantity) FROM stock_moves WHERE batch = ?',
      part.stock_batch,
    );
    if (Number(left) < part.quantity_change) continue;
    const source = { source_type: 'inventory_movement', source_id: part.id };
    change.updateWhere('inventory_stock_allocations', source, { source_id: whole.id });
    unmoveStock(change, { kind: 'inventory_movement', id: part.id });
    change.delete('inventory_movements', part.id);
    change.update('inventory_movements', whole.id, {
      quantity_change: whole.quantity_change + part.quantity_change,
      case_quantity: whole.case_quantity + part.case_quantity,
    });
    moveStock(change, { kind: 'inventory_movement', id: whole.id });
  }
}

function dividedFrom(change: Change, part: Goods, billEntry: number): Goods | undefined {
  const { id, entry, stock_batch, quantity_change, case_quantity, ...same } = part;
  const earlier = rows<Goods>(
    change.database,
    'SELECT * FROM inventory_movements WHERE movement_date = ? AND product = ? AND entry < ? ORDER BY entry DESC',
    String(same.movement_date),
    String(same.product),
    billEntry,
  );
  return earlier.find(other => Object.entries(same).every(([column, shared]) => other[column] === shared));
}
