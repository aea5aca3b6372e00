import { row } from '@zarvo/service/database';
import { countsOf } from '../figures/goods-counts';
import { takeEntry } from '../figures/take-number';
import { moveStock } from '../journals/move-stock';
import type { Change, Row } from '../writing/change';
import { dividePlaces } from './goods-places';

interface Goods extends Row {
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
